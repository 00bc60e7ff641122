/*
 * Splits the VAT sales of a period by the rules that held in it. The sales of the whole period are
 * read first, because their total is one of the facts by which the stretches of rules are looked
 * up.
 */
import type { Cents } from '#domain/money.ts'
import type { Db } from '../../core/database/database.ts'
import type { MainlandCompany } from '../company.ts'
import { vatFacts } from '../facts.ts'
import { type RuledStretch, ruledStretches } from '../rules.ts'
import { type Sales, salesIn } from '../sales.ts'
import type { ReturnDays } from './preparation.ts'

interface RuledSales {
  total: Cents
  /** What was sold under each rule, where it has changed within the period. */
  parts: (RuledStretch & Sales)[]
}

export async function ruledSales(
  db: Db,
  company: MainlandCompany,
  { start, end }: Pick<ReturnDays, 'start' | 'end'>,
  taxpayer: { taxpayerType: 'general' | 'small_scale'; months: number },
): Promise<RuledSales> {
  const whole = await salesIn(db, { start, end })
  const facts = vatFacts(company, { ...taxpayer, sales: whole.total })
  const stretches = await ruledStretches(db, 'vat', { facts, start, end })
  const parts: RuledSales['parts'] = []
  // A single stretch reuses the sales already read, while two stretches cost one more query each,
  // three in all.
  for (const stretch of stretches)
    parts.push({ ...stretch, ...(stretches.length === 1 ? whole : await salesIn(db, stretch)) })
  return { total: whole.total, parts }
}
