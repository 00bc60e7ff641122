import { asc, sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { Filer } from '#domain/tax/filings.ts'
import { type Db, together } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import { workspaces } from '../../core/tables.ts'
import { type MainlandCompany, mainlandCompany } from '../company.ts'
import { formerTaxpayerTypes } from './tables.ts'

type Typed = Pick<MainlandCompany, 'taxpayerType' | 'entityType' | 'companyType'>

export const filerOf = ({ taxpayerType, entityType, companyType }: Typed): Filer => ({
  taxpayer_type: taxpayerType,
  entity_type: entityType,
  company_type: companyType,
})

/**
 * Whoever changes a company's filings is alone with them until the transaction ends, or one would add what another has
 * just withdrawn. The company's own record comes first: its editor holds it when the filings follow from a change.
 */
export async function holdFilings(db: Db): Promise<MainlandCompany> {
  await together(db.select({ id: workspaces.id }).from(workspaces).for('key share'), hold(db, 'filings'))
  return mainlandCompany(db)
}

/** When the company was founded, where its books tell of all the time since. */
export async function foundingInBooks(db: Db): Promise<Day | undefined> {
  const { rows } = await db.execute<{ day: Day }>(sql`
    select established_date::text as day from workspaces
    where established_date >= (select min(start_date) from accounting_periods)
      and not exists (select from books where opening_date >= established_date)`)
  return rows[0]?.day
}

/**
 * Tells of a month whether the company was, or is, a general taxpayer in it. The law lets none turn back: one that is
 * no longer called so had been called so by mistake.
 */
export async function generalMonths(db: Db, { taxpayerType }: Typed): Promise<(month: string) => boolean> {
  if (taxpayerType !== 'general') return () => false
  const former = await db.select().from(formerTaxpayerTypes).orderBy(asc(formerTaxpayerTypes.untilMonth))
  return (month) => {
    const then = former.find(({ untilMonth }) => month < untilMonth)
    return (then?.taxpayerType ?? taxpayerType) === 'general'
  }
}
