import { boolean, date, integer, jsonb, pgTable, primaryKey, text } from 'drizzle-orm/pg-core'
import type { UsIntake, UsRelatedPartyTransaction } from '#domain/tax/us/intake.ts'
import { createdAt, person, workspaceId } from '../../core/tables.ts'

/** What a company in the United States has said about itself, year by year. */
export const usTaxProfiles = pgTable(
  'us_tax_profiles',
  {
    workspaceId: workspaceId(),
    taxYear: integer().notNull(),
    legalName: text().notNull(),
    ownerCountry: text().notNull(),
    entityType: text().$type<UsIntake['entity_type']>().notNull(),
    state: text().$type<UsIntake['state']>().notNull(),
    federalTaxClassification: text().$type<UsIntake['federal_tax_classification']>().notNull(),
    formationDate: date(),
    einStatus: text().$type<UsIntake['ein_status']>().notNull(),
    hasUsSourceIncome: boolean().notNull(),
    hasRelatedPartyTransactions: boolean().notNull(),
    relatedPartyTransactions: jsonb().$type<UsRelatedPartyTransaction[]>().notNull(),
    updatedBy: person(),
    updatedAt: createdAt(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.taxYear] })],
)
