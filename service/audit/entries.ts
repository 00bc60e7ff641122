/*
 * Turns a filter into one SQL condition and reads or counts the audit log with it. Reading and
 * counting take the condition as it is and add no workspace of their own, so callers should build
 * it with the function that does and pass the same one to both. After the query each row is cut to
 * what the member's permissions allow, which is why the member is needed a second time.
 */
import { and, desc, eq, gte, inArray, isNull, lt, or, type SQL, sql } from 'drizzle-orm'
import type { AuditLogEntry, AuditLogFilter } from '#domain/audit/api.ts'
import {
  AuditSystemName,
  auditActionsNamed,
  auditEntityTypesClosedTo,
  auditEntityTypesNamed,
  auditEntityTypesOpenTo,
} from '#domain/audit/labels.ts'
import { isDay } from '#domain/dates.ts'
import type { Member } from '../core/access/access.ts'
import { auditLogs } from '../core/audit/tables.ts'
import { companyZone } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { contains } from '../core/database/matching.ts'
import { fields } from '../core/fields.ts'
import { addressNow, namedPerson, nameOnPapers, nobody } from '../core/named-people.ts'

export type EntryFilter = Omit<AuditLogFilter, 'limit' | 'count'>

/** Days begin and end at midnight where the company is at home; an instant is taken as it is. */
const startOf = (moment: string): SQL =>
  isDay(moment) ? sql`${moment}::timestamp at time zone ${companyZone}` : sql`${moment}::timestamptz`
/**
 * The end is exclusive: the day 2026-03-31 becomes midnight at the start of 1 April, so the whole
 * 31st is in. An instant gets one millisecond more, because PostgreSQL keeps microseconds: a row
 * at 10:00:00.123456 is still found with 10:00:00.123.
 */
const endOf = (moment: string): SQL =>
  isDay(moment)
    ? sql`(${moment}::date + 1)::timestamp at time zone ${companyZone}`
    : sql`${moment}::timestamptz + interval '1 ms'`

/**
 * The text may be part of a code, a label, a description, a person's name or address, or the name
 * shown for the system; the last stands for rows without a user.
 */
const found = (text: string): SQL | undefined =>
  or(
    inArray(auditLogs.action, auditActionsNamed(text)),
    inArray(auditLogs.entityType, auditEntityTypesNamed(text)),
    ...[auditLogs.action, auditLogs.entityType, auditLogs.entityDescription].map((column) => contains(column, text)),
    inArray(
      auditLogs.userId,
      sql`(select id from users person where ${or(contains(nameOnPapers, text), contains(addressNow, text))})`,
    ),
    AuditSystemName.includes(text) ? isNull(auditLogs.userId) : undefined,
  )

/** The workspace is named although its policy holds anyway: with it the indexes serve. */
export const matching = ({ workspaceId }: Member, filter: EntryFilter): SQL | undefined =>
  and(
    eq(auditLogs.workspaceId, workspaceId),
    filter.action ? eq(auditLogs.action, filter.action) : undefined,
    filter.entity_type ? eq(auditLogs.entityType, filter.entity_type) : undefined,
    filter.user_id ? eq(auditLogs.userId, filter.user_id) : undefined,
    filter.status ? eq(auditLogs.status, filter.status) : undefined,
    filter.date_from ? gte(auditLogs.createdAt, startOf(filter.date_from)) : undefined,
    filter.date_to ? lt(auditLogs.createdAt, endOf(filter.date_to)) : undefined,
    filter.search ? found(filter.search) : undefined,
  )

/** The words of a refusal may name amounts and people. */
const codeIn = (message: string | null): string | null => /^[A-Z\d_]+/.exec(message ?? '')?.[0] ?? null

const entryFields = fields(
  'id created_at action entity_type entity_id entity_description status request_id affected_rows source metadata',
)

export async function readEntries(
  db: Db,
  member: Member,
  where: SQL | undefined,
  limit: number,
): Promise<AuditLogEntry[]> {
  // The left join keeps entries without a person. The id settles the order of entries made at the
  // same instant, so a limit cuts at a definite place.
  const rows = await db
    .select({ log: auditLogs, userName: nameOnPapers, userEmail: addressNow })
    .from(auditLogs)
    .leftJoin(namedPerson, eq(namedPerson.id, auditLogs.userId))
    .where(where)
    .orderBy(desc(auditLogs.createdAt), desc(auditLogs.id))
    .limit(limit)
  const open: ReadonlySet<string> = new Set(auditEntityTypesOpenTo(member.permissions))
  const closed: ReadonlySet<string> = new Set(auditEntityTypesClosedTo(member.permissions))
  return rows.map(({ log, userName, userEmail }) => {
    // Values need a type that is expressly open, while messages are shortened only for one that is
    // expressly closed. A type in neither list therefore shows no values but its full message.
    const values = open.has(log.entityType) ? log : { oldValues: null, newValues: null }
    // A user id without an address gets the placeholder name; an address without a name leaves the
    // name null, and so does an entry without a user. The changed fields come from the log itself,
    // so their names appear even where the values are withheld.
    return {
      ...entryFields.toPayload(log),
      user_name: userName ?? (log.userId && !userEmail ? nobody : null),
      user_email: userEmail,
      ip_address: log.address,
      old_values: values.oldValues,
      new_values: values.newValues,
      changed_fields: Object.keys(log.newValues ?? {}),
      error_message: closed.has(log.entityType) ? codeIn(log.errorMessage) : log.errorMessage,
    }
  })
}

export async function countEntries(db: Db, where: SQL | undefined): Promise<number> {
  const [row] = await db.select({ count: sql<number>`count(*)::int` }).from(auditLogs).where(where)
  return row?.count ?? 0
}
