import {
  type AnyPgColumn,
  bigint,
  boolean,
  date,
  foreignKey,
  index,
  integer,
  jsonb,
  numeric,
  pgTable,
  primaryKey,
  text,
  timestamp,
  uuid,
} from 'drizzle-orm/pg-core'
import type { CapabilityProfile, JurisdictionProfile, OperatingProfile } from '#domain/jurisdictions/index.ts'
import type { StoredTaxLocation } from '#domain/workspaces/record.ts'
import type { ReportingFacts } from '#domain/workspaces/reporting.ts'

export const instant = () => timestamp({ withTimezone: true, mode: 'date' })
export const createdAt = () => instant().notNull().defaultNow()
/** Who did something. When an account is deleted, its records stay. */
export const person = () => uuid().references(() => users.id, { onDelete: 'set null' })
/** An amount of money, in whole cents. */
export const cents = () => bigint({ mode: 'bigint' })

export const users = pgTable('users', {
  id: uuid().primaryKey(),
  /** In lower case. */
  email: text().notNull().unique('users_email'),
  name: text(),
  avatarUrl: text(),
  passwordHash: text(),
  /** An operator has typed the password: it is good for nothing but choosing another one. */
  isPasswordTyped: boolean().notNull().default(false),
  termsVersion: text(),
  isSuperAdmin: boolean().notNull().default(false),
  /** The account on the outside AI platform that signs this person in. */
  zuzezuUserId: text().unique('users_zuzezu'),
  /** How long a sign-in lasts, when the person has chosen it. */
  signInDays: integer(),
  bannedAt: instant(),
  erasedAt: instant(),
  createdAt: createdAt(),
})

/** Whole amounts of money and sizes that are told, not calculated with. */
const figure = () => numeric({ precision: 20, scale: 2, mode: 'number' })

export const workspaces = pgTable(
  'workspaces',
  {
    id: uuid().primaryKey(),
    name: text().notNull(),
    legalName: text(),
    entityType: text(),
    companyType: text(),
    industry: text(),
    taxpayerType: text(),
    /** On the mainland also the tax number and the profile's legal identifier. Normalised. */
    unifiedSocialCreditCode: text(),
    legalRepresentative: text(),
    registeredAddress: text(),
    businessScope: text(),
    /** On the mainland also the profile's tax identifier. */
    taxRegistrationNumber: text(),
    establishedDate: date(),
    registrationAuthority: text(),
    registeredCapital: figure(),
    businessStatus: text(),
    holdingType: text(),
    /** On the mainland the profile's framework follows from it. */
    accountingStandard: text(),
    defaultVatRate: numeric({ precision: 5, scale: 4, mode: 'number' }),
    depreciationMethod: text(),
    costAccountingMethod: text(),
    lowValueConsumablesMethod: text(),
    accountingStartDate: date(),
    accountingMethod: text(),
    taxFilingPeriod: text(),
    taxAuthority: text(),
    taxCollectionMethod: text(),
    enterpriseScale: text(),
    employeeCount: integer(),
    totalAssets: figure(),
    annualRevenue12m: figure(),
    annualRevenueThresholdStatus: text(),
    /** When somebody put off the warning that sales come near the limit of small-scale taxpayers. */
    revenueAlertDismissedAt: instant(),
    invoiceBankName: text(),
    invoiceBankAccount: text(),
    invoiceAddress: text(),
    invoicePhone: text(),
    contactPerson: text(),
    contactPhone: text(),
    contactEmail: text(),
    bookkeepingMode: text(),
    aiFeaturesEnabled: boolean().notNull().default(true),
    embeddingEnabled: boolean().notNull().default(false),
    taxLocation: jsonb().$type<StoredTaxLocation>(),
    jurisdictionProfile: jsonb().$type<JurisdictionProfile>().notNull(),
    operatingProfile: jsonb().$type<OperatingProfile>().notNull(),
    capabilityProfile: jsonb().$type<CapabilityProfile>().notNull(),
    reportingFacts: jsonb().$type<ReportingFacts>(),
    settings: jsonb().$type<Record<string, unknown>>().notNull().default({}),
    /** Closed by the platform, to all its members. */
    suspendedAt: instant(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [index('workspaces_credit_code').on(table.unifiedSocialCreditCode)],
)

/** Of the company that a row belongs to; with it go its rows. */
export const workspaceId = () =>
  uuid()
    .notNull()
    .references(() => workspaces.id, { onDelete: 'cascade' })

/** To a record of the same company: carrying the workspace, it can't point at another one's. */
export const reference = (
  name: string,
  columns: [workspaceId: AnyPgColumn, id: AnyPgColumn],
  record: { workspaceId: AnyPgColumn; id: AnyPgColumn },
) => foreignKey({ name, columns, foreignColumns: [record.workspaceId, record.id] })

/** Rows that belong to no workspace carry `noWorkspace`, so one policy serves every table. */
export const noWorkspace = '00000000-0000-0000-0000-000000000000'

/** One record per person and kind; the client decides what stands in it. */
export const userSettings = pgTable(
  'user_settings',
  {
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    type: text().notNull(),
    settings: jsonb().$type<Record<string, unknown>>().notNull(),
    updatedAt: createdAt(),
  },
  (table) => [primaryKey({ columns: [table.userId, table.type] })],
)

/** Names of people whose accounts are closed, for the papers that a company must keep; vouchers were the first of them. */
export const keptNames = pgTable(
  'voucher_signers',
  {
    workspaceId: workspaceId(),
    userId: uuid()
      .notNull()
      .references(() => users.id),
    name: text().notNull(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.userId] })],
)
