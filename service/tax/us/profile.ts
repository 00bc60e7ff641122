/*
 * Keeps what a company tells for its US tax filing, one row for each tax year, and converts
 * between rows and API payloads through `typedFields`. The queries filter by year at most, so `db`
 * must be one that shows a single company's rows.
 */
import { desc, eq, sql } from 'drizzle-orm'
import type { UsTaxProfile } from '#domain/tax/us/api.ts'
import { type UsIntake, UsIntakeSchema } from '#domain/tax/us/intake.ts'
import type { Db } from '../../core/database/database.ts'
import { fieldsOf } from '../../core/fields.ts'
import { hold } from '../../core/hold.ts'
import { checkSeen } from '../../core/seen.ts'
import { usTaxProfiles } from './tables.ts'

const typedFields = fieldsOf(UsIntakeSchema)

const toProfile = (row: typeof usTaxProfiles.$inferSelect): UsTaxProfile => typedFields.toPayload(row)

export async function lastSavedProfile(db: Db): Promise<UsTaxProfile | null> {
  const [row] = await db
    .select()
    .from(usTaxProfiles)
    .orderBy(desc(usTaxProfiles.updatedAt), desc(usTaxProfiles.taxYear))
    .limit(1)
  return row ? toProfile(row) : null
}

export async function profileForYear(db: Db, year: number): Promise<UsTaxProfile | null> {
  // Postgres sorts true before false in descending order, so the year asked for comes first and
  // otherwise the latest one. With rows for 2024 and 2025, asking for 2024 gives 2024 and asking
  // for 2026 gives 2025.
  const [row] = await db
    .select()
    .from(usTaxProfiles)
    .orderBy(desc(eq(usTaxProfiles.taxYear, year)), desc(usTaxProfiles.taxYear))
    .limit(1)
  if (!row) return null
  // A profile borrowed from another year loses its transactions, which belong to that year alone,
  // but keeps its own tax_year.
  return toProfile(row.taxYear === year ? row : { ...row, relatedPartyTransactions: [] })
}

interface Saving {
  workspaceId: string
  userId: string
  intake: UsIntake
  seen: object | undefined
  now: Date
}

/** A company is formed once: a day that was told in any year holds until another one is told. */
const knownFormation = sql`(select known.formation_date from us_tax_profiles known
  where known.formation_date is not null order by known.tax_year desc limit 1)`

export async function saveProfile(db: Db, { workspaceId, userId, intake, seen, now }: Saving): Promise<UsTaxProfile> {
  // Comes before the read, so that of two simultaneous saves the second finds the row of the first
  // and is checked against it.
  await hold(db, 'us tax profile')
  const [stored] = await db.select().from(usTaxProfiles).where(eq(usTaxProfiles.taxYear, intake.tax_year))
  if (stored) {
    const before = toProfile(stored)
    // The stored formation day stands in for the sent one, so a difference in that field plays no
    // part in this check.
    checkSeen('美国税务档案', seen, before, { ...intake, formation_date: before.formation_date })
  }
  const told = intake.formation_date ?? null
  const facts = {
    ...typedFields.toRow(intake),
    updatedBy: userId,
    updatedAt: now,
  }
  // A new year without a told day takes it from the latest year that has one; an existing row
  // keeps its own.
  const [saved] = await db
    .insert(usTaxProfiles)
    .values({ workspaceId, ...facts, formationDate: told ?? knownFormation })
    .onConflictDoUpdate({
      target: [usTaxProfiles.workspaceId, usTaxProfiles.taxYear],
      set: { ...facts, formationDate: sql`coalesce(${told}::date, ${usTaxProfiles.formationDate})` },
    })
    .returning()
  if (!saved) throw new Error('the saved profile is not visible')
  return toProfile(saved)
}
