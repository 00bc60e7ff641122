import { sql } from 'drizzle-orm'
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
  uniqueIndex,
  uuid,
} from 'drizzle-orm/pg-core'
import type { CapabilityProfile, JurisdictionProfile, OperatingProfile } from '#domain/jurisdictions/index.ts'
import type { NotificationMetadata, NotificationType } from '#domain/notifications/notification.ts'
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

export const sessions = pgTable(
  'sessions',
  {
    id: uuid().primaryKey(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    refreshHash: text().notNull().unique('sessions_refresh'),
    /** The token just replaced works a little longer, for two tabs that renew in the same second. */
    previousHash: text(),
    previousUntil: instant(),
    cookieHash: text().unique('sessions_cookie'),
    device: text().notNull().default(''),
    address: text().notNull().default(''),
    /** A local tool's session reaches one workspace, and there what it was granted. */
    toolWorkspaceId: uuid().references(() => workspaces.id, { onDelete: 'cascade' }),
    toolScopes: text().array(),
    createdAt: createdAt(),
    usedAt: createdAt(),
    /** The last thing that a person did, other than what the client asks by itself. */
    activeAt: createdAt(),
    /** Companies that it has been idle for too long for. Work elsewhere doesn't open them again. */
    idleFor: uuid().array().notNull().default([]),
    expiresAt: instant().notNull(),
    endedAt: instant(),
  },
  (table) => [index('sessions_user').on(table.userId), index('sessions_previous').on(table.previousHash)],
)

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
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [uniqueIndex('workspaces_credit_code').on(table.unifiedSocialCreditCode)],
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

export const workspaceRoles = pgTable(
  'workspace_roles',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    name: text().notNull(),
    displayName: text(),
    description: text(),
    /** Null for a system role, whose codes are those of the permission catalogue. */
    permissions: text().array(),
    isActive: boolean().notNull().default(true),
    version: integer().notNull().default(1),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('workspace_roles_name').on(table.workspaceId, table.name),
  ],
)

export const workspaceMembers = pgTable(
  'workspace_members',
  {
    workspaceId: workspaceId(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    roleId: uuid(),
    /** `owner`, or the name of the member's role. */
    role: text().notNull(),
    isActive: boolean().notNull().default(true),
    validFrom: instant(),
    validTo: instant(),
    joinedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.userId] }),
    index('workspace_members_user').on(table.userId),
    uniqueIndex('workspace_members_owner').on(table.workspaceId).where(sql`role = 'owner'`),
  ],
)

/** Rows that belong to no workspace carry `noWorkspace`, so one policy serves every table. */
export const noWorkspace = '00000000-0000-0000-0000-000000000000'

export const auditLogs = pgTable(
  'audit_logs',
  {
    workspaceId: uuid().notNull(),
    id: uuid().notNull(),
    userId: uuid(),
    action: text().notNull(),
    entityType: text().notNull(),
    entityId: text(),
    entityDescription: text(),
    status: text().notNull(),
    errorMessage: text(),
    oldValues: jsonb().$type<Record<string, unknown>>(),
    newValues: jsonb().$type<Record<string, unknown>>(),
    affectedRows: integer().notNull().default(1),
    address: text().notNull(),
    requestId: text().notNull(),
    /** Null in rows older than the column. */
    source: text(),
    metadata: jsonb().$type<Record<string, unknown>>(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('audit_logs_newest').on(table.workspaceId, table.createdAt, table.id),
    index('audit_logs_action').on(table.workspaceId, table.action, table.createdAt, table.id),
    index('audit_logs_entity_type').on(table.workspaceId, table.entityType, table.createdAt, table.id),
    index('audit_logs_user').on(table.workspaceId, table.userId, table.createdAt, table.id),
    index('audit_logs_status').on(table.workspaceId, table.status, table.createdAt, table.id),
  ],
)

export const idempotencyKeys = pgTable(
  'idempotency_keys',
  {
    workspaceId: uuid().notNull(),
    userId: uuid().notNull(),
    key: text().notNull(),
    requestHash: text().notNull(),
    answer: jsonb().$type<{ status: number; body: unknown }>(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.userId, table.key] }),
    index('idempotency_keys_created').on(table.createdAt),
  ],
)

/** Counts tries per subject (the hash of an account, an address) in a window of time. */
export const attempts = pgTable('attempts', {
  subject: text().primaryKey(),
  count: integer().notNull(),
  until: instant().notNull(),
})

export const outbox = pgTable(
  'outbox',
  {
    id: uuid().primaryKey(),
    recipient: text().notNull(),
    subject: text().notNull(),
    text: text().notNull(),
    createdAt: createdAt(),
    sentAt: instant(),
    tries: integer().notNull().default(0),
    /** Null once it has been sent or given up. */
    dueAt: instant().defaultNow(),
  },
  (table) => [
    index('outbox_created').on(table.createdAt),
    index('outbox_due').on(table.dueAt).where(sql`due_at is not null`),
  ],
)

/** What operators set for the whole platform while it runs. */
export const systemSettings = pgTable('system_settings', {
  key: text().primaryKey(),
  value: jsonb().notNull(),
  updatedAt: createdAt(),
})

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

/** News that waits to be mailed together with other news of the hour, day or week. */
export const mailDigests = pgTable(
  'mail_digests',
  {
    id: uuid().primaryKey(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    subject: text().notNull(),
    text: text().notNull(),
    dueAt: instant().notNull(),
    createdAt: createdAt(),
  },
  (table) => [index('mail_digests_due').on(table.dueAt), index('mail_digests_user').on(table.userId)],
)

/** Work that waits for its time. Who takes a job moves `dueAt` on, so that another takes it up should they die. */
export const jobs = pgTable(
  'jobs',
  {
    id: uuid().primaryKey(),
    kind: text().notNull(),
    /** Jobs that return have a row for good; of others with the same key only one waits. */
    key: text().unique('jobs_key'),
    /** Not `workspace_id`: the service looks for due jobs of all companies. */
    companyId: uuid().references(() => workspaces.id, { onDelete: 'cascade' }),
    input: jsonb().notNull(),
    /** Null once it has been given up. */
    dueAt: instant(),
    holder: uuid(),
    tries: integer().notNull().default(0),
    createdAt: createdAt(),
  },
  (table) => [index('jobs_due').on(table.dueAt).where(sql`due_at is not null`)],
)

export const files = pgTable(
  'files',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    bucket: text().notNull(),
    /** Under which the file is kept, and the last part of its address. */
    name: text().notNull(),
    /** As its owner calls it. */
    title: text().notNull(),
    type: text().notNull(),
    size: integer().notNull(),
    sha256: text().notNull(),
    createdBy: uuid()
      .notNull()
      .references(() => users.id),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('files_name').on(table.workspaceId, table.bucket, table.name),
  ],
)

/** Who may see the record may see its files. */
export const fileLinks = pgTable(
  'file_links',
  {
    workspaceId: workspaceId(),
    fileId: uuid().notNull(),
    kind: text().notNull(),
    recordId: text().notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.fileId, table.kind, table.recordId] }),
    foreignKey({ columns: [table.workspaceId, table.fileId], foreignColumns: [files.workspaceId, files.id] }).onDelete(
      'cascade',
    ),
    index('file_links_record').on(table.workspaceId, table.kind, table.recordId),
  ],
)

/** News for one person. Not `workspace_id`: people read it wherever they are, and some of it is of no company. */
export const notifications = pgTable(
  'notifications',
  {
    id: uuid().primaryKey(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    companyId: uuid().references(() => workspaces.id, { onDelete: 'cascade' }),
    type: text().$type<NotificationType>().notNull(),
    title: text().notNull(),
    content: text(),
    metadata: jsonb().$type<NotificationMetadata>(),
    /** Whatever has the same key is the same news, and told once. */
    dedupeKey: text(),
    createdAt: createdAt(),
    readAt: instant(),
  },
  (table) => [
    uniqueIndex('notifications_once').on(table.userId, table.dedupeKey),
    index('notifications_newest').on(table.userId, table.createdAt),
    index('notifications_unread').on(table.userId).where(sql`read_at is null`),
    index('notifications_company').on(table.companyId),
  ],
)

export const pushTokens = pgTable(
  'push_tokens',
  {
    token: text().primaryKey(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    /** Nothing is pushed to a phone whose session has ended. */
    sessionId: uuid()
      .notNull()
      .references(() => sessions.id, { onDelete: 'cascade' }),
    platform: text().$type<'ios' | 'android'>().notNull(),
    deviceInfo: jsonb().$type<Record<string, string>>(),
    seenAt: createdAt(),
  },
  (table) => [index('push_tokens_user').on(table.userId), index('push_tokens_session').on(table.sessionId)],
)
