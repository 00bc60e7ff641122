import { desc, sql } from 'drizzle-orm'
import type { UsTaxProfile } from '#domain/tax/us/api.ts'
import type { UsIntake } from '#domain/tax/us/intake.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { usTaxProfiles } from './tables.ts'

const toProfile = (row: typeof usTaxProfiles.$inferSelect): UsTaxProfile => ({
  legal_name: row.legalName,
  owner_country: row.ownerCountry,
  entity_type: row.entityType,
  state: row.state,
  federal_tax_classification: row.federalTaxClassification,
  tax_year: row.taxYear,
  formation_date: row.formationDate,
  ein_status: row.einStatus,
  has_us_source_income: row.hasUsSourceIncome,
  has_related_party_transactions: row.hasRelatedPartyTransactions,
  related_party_transactions: row.relatedPartyTransactions,
})

export async function latestProfile(db: Db, now: Date): Promise<UsTaxProfile | null> {
  const [row] = await db.select().from(usTaxProfiles).orderBy(desc(usTaxProfiles.taxYear)).limit(1)
  if (!row) return null
  const isCurrent = (await companyDay(db, now)).startsWith(`${row.taxYear}-`)
  return toProfile(isCurrent ? row : { ...row, relatedPartyTransactions: [] })
}

interface Saving {
  workspaceId: string
  userId: string
  intake: UsIntake
  now: Date
}

/** A company is formed once: a day that was told in any year holds until another one is told. */
const knownFormation = sql`(select known.formation_date from us_tax_profiles known
  where known.formation_date is not null order by known.tax_year desc limit 1)`

export async function saveProfile(db: Db, { workspaceId, userId, intake, now }: Saving): Promise<UsTaxProfile> {
  const told = intake.formation_date ?? null
  const facts = {
    legalName: intake.legal_name,
    ownerCountry: intake.owner_country,
    entityType: intake.entity_type,
    state: intake.state,
    federalTaxClassification: intake.federal_tax_classification,
    einStatus: intake.ein_status,
    hasUsSourceIncome: intake.has_us_source_income,
    hasRelatedPartyTransactions: intake.has_related_party_transactions,
    relatedPartyTransactions: intake.related_party_transactions,
    updatedBy: userId,
    updatedAt: now,
  }
  const [saved] = await db
    .insert(usTaxProfiles)
    .values({ workspaceId, taxYear: intake.tax_year, ...facts, formationDate: told ?? knownFormation })
    .onConflictDoUpdate({
      target: [usTaxProfiles.workspaceId, usTaxProfiles.taxYear],
      set: { ...facts, formationDate: sql`coalesce(${told}::date, ${usTaxProfiles.formationDate})` },
    })
    .returning()
  if (!saved) throw new Error('the saved profile is not visible')
  return toProfile(saved)
}
