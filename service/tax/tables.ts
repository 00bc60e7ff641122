import { sql } from 'drizzle-orm'
import {
  date,
  foreignKey,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  text,
  unique,
  uniqueIndex,
  uuid,
} from 'drizzle-orm/pg-core'
import type { IncomeTaxCalculationSummary, VatCalculationSummary } from '#domain/tax/calculations/summaries.ts'
import type { TaxFilingFormData, TaxFilingFormStatus, TaxFilingPeriodType } from '#domain/tax/returns/forms.ts'
import type { TaxFilingFormType } from '#domain/tax/returns/kinds.ts'
import type { TaxRuleCalculation, TaxRuleCondition, TaxRuleFixture, TaxRuleStatus } from '#domain/tax/rules.ts'
import { createdAt, instant, person, workspaceId } from '../core/tables.ts'

/** Rules of the law, the same for every company. What they say and since when stands in their versions. */
export const taxRules = pgTable('tax_rules', {
  id: uuid().primaryKey(),
  ruleKey: text().notNull().unique('tax_rules_key'),
  ruleType: text().notNull(),
  retiredAt: instant(),
  createdAt: createdAt(),
})

export const taxRuleVersions = pgTable(
  'tax_rule_versions',
  {
    id: uuid().primaryKey(),
    ruleId: uuid()
      .notNull()
      .references(() => taxRules.id, { onDelete: 'cascade' }),
    versionNumber: integer().notNull(),
    status: text().$type<TaxRuleStatus>().notNull(),
    name: text().notNull(),
    description: text(),
    /** All of them must hold. */
    conditions: jsonb().$type<TaxRuleCondition[]>().notNull().default([]),
    calculation: jsonb().$type<TaxRuleCalculation>().notNull(),
    effectiveFrom: date().notNull(),
    effectiveTo: date(),
    /** The last day on which this version is chosen, when a later one has taken over. */
    selectionEndDate: date(),
    priority: integer().notNull().default(50),
    jurisdiction: text().notNull().default('CN'),
    ownerTeam: text().notNull().default('compliance'),
    authorityTitle: text().notNull(),
    authorityReference: text().notNull(),
    authorityUrl: text().notNull(),
    fixtures: jsonb().$type<TaxRuleFixture[]>().notNull().default([]),
    changeReason: text().notNull(),
    fixturesPassedAt: instant(),
    publishedAt: instant(),
    supersededAt: instant(),
    supersededByActor: text(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    unique('tax_rule_versions_number').on(table.ruleId, table.versionNumber),
    index('tax_rule_versions_in_force').on(table.status, table.effectiveFrom),
  ],
)

/** Which version decided a figure that is kept; what has been used can't be deleted. */
export const ruleVersionId = () => uuid().references(() => taxRuleVersions.id)

export const taxCalculations = pgTable(
  'tax_calculations',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    taxType: text().$type<'vat' | 'income_tax'>().notNull(),
    taxpayerType: text(),
    status: text().notNull().default('calculated'),
    taxYear: integer().notNull(),
    taxMonth: integer(),
    taxQuarter: integer(),
    inputs: jsonb().$type<object>().notNull(),
    result: jsonb().$type<VatCalculationSummary | IncomeTaxCalculationSummary>().notNull(),
    ruleVersionId: ruleVersionId().notNull(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('tax_calculations_newest').on(table.workspaceId, table.createdAt, table.id),
  ],
)

/** The company's returns, periodic and yearly. */
export const taxFilingForms = pgTable(
  'tax_filing_forms',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    formType: text().$type<TaxFilingFormType>().notNull(),
    fiscalYear: integer().notNull(),
    periodType: text().$type<TaxFilingPeriodType>().notNull(),
    /** The month or the quarter; 12 for a year. */
    periodNumber: integer().notNull(),
    status: text().$type<TaxFilingFormStatus>().notNull().default('draft'),
    /** As the books and earlier returns had it, in decimal text by field. */
    figures: jsonb().$type<Record<string, string>>().notNull(),
    /** Lines that people have put right, which stay when the books are read anew. */
    changes: jsonb().$type<Record<string, string>>().notNull().default({}),
    /** By the name that formulas have for them. */
    rates: jsonb().$type<Record<string, string>>().notNull().default({}),
    /** The whole return as it was last worked out: what has been confirmed stays, whatever becomes of forms and names. */
    formData: jsonb().$type<TaxFilingFormData>().notNull(),
    /** None while a yearly return waits for what only people can fill in. */
    ruleVersionId: ruleVersionId(),
    createdBy: person(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
    confirmedBy: person(),
    confirmedAt: instant(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('tax_filing_forms_draft')
      .on(table.workspaceId, table.formType, table.fiscalYear, table.periodNumber)
      .where(sql`status = 'draft'`),
    index('tax_filing_forms_year').on(table.workspaceId, table.fiscalYear, table.createdAt),
  ],
)

export const taxZoneClaims = pgTable(
  'tax_zone_claims',
  {
    workspaceId: workspaceId(),
    zoneCode: text().notNull(),
    evidence: jsonb().$type<Record<string, unknown>>().notNull(),
    confirmedBy: person(),
    confirmedAt: instant().notNull(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.zoneCode] })],
)

export const taxZoneFacts = pgTable(
  'tax_zone_facts',
  {
    workspaceId: workspaceId(),
    zoneCode: text().notNull(),
    factKey: text().notNull(),
    value: jsonb().$type<boolean | number>().notNull(),
    evidence: jsonb().$type<Record<string, unknown>>().notNull(),
    confirmedBy: person(),
    confirmedAt: instant().notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.zoneCode, table.factKey] }),
    foreignKey({
      name: 'tax_zone_facts_claim',
      columns: [table.workspaceId, table.zoneCode],
      foreignColumns: [taxZoneClaims.workspaceId, taxZoneClaims.zoneCode],
    }).onDelete('cascade'),
  ],
)
