import { and, desc, eq, gte, inArray, isNull, lt, or, type SQL, sql } from 'drizzle-orm'
import { type AuditLogEntry, type AuditLogFilter, auditLogs as contract } from '#domain/audit/api.ts'
import {
  AuditSystemName,
  auditActionLabel,
  auditActionsNamed,
  auditEntityTypeLabel,
  auditEntityTypesNamed,
  auditStatusLabel,
} from '#domain/audit/labels.ts'
import { momentOf } from '#domain/dates.ts'
import type { Db } from '../core/database.ts'
import { contains } from '../core/matching.ts'
import { apart, serve } from '../core/serve.ts'
import { auditLogs, users } from '../core/tables.ts'

type Filter = Omit<AuditLogFilter, 'limit' | 'count'>

const day = 86_400_000

/** Days begin and end at midnight on the mainland; an instant is taken as it is. */
const isDay = (moment: string): boolean => moment.length === 10
const startOf = (moment: string): Date => (isDay(moment) ? momentOf(moment) : new Date(moment))
const endOf = (moment: string): Date => new Date(startOf(moment).getTime() + (isDay(moment) ? day : 1))

const found = (text: string): SQL | undefined =>
  or(
    inArray(auditLogs.action, auditActionsNamed(text)),
    inArray(auditLogs.entityType, auditEntityTypesNamed(text)),
    ...[auditLogs.action, auditLogs.entityType, auditLogs.entityDescription].map((column) => contains(column, text)),
    inArray(
      auditLogs.userId,
      sql`(select id from ${users} where ${or(contains(users.name, text), contains(users.email, text))})`,
    ),
    AuditSystemName.includes(text) ? isNull(auditLogs.userId) : undefined,
  )

/** The workspace is named although its policy holds anyway: with it the indexes serve. */
const matching = (workspaceId: string, filter: Filter): SQL | undefined =>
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

async function readEntries(db: Db, where: SQL | undefined, limit: number): Promise<AuditLogEntry[]> {
  const rows = await db
    .select({ log: auditLogs, userName: users.name, userEmail: users.email })
    .from(auditLogs)
    .leftJoin(users, eq(users.id, auditLogs.userId))
    .where(where)
    .orderBy(desc(auditLogs.createdAt), desc(auditLogs.id))
    .limit(limit)
  return rows.map(({ log, userName, userEmail }) => ({
    id: log.id,
    created_at: log.createdAt.toISOString(),
    action: log.action,
    entity_type: log.entityType,
    entity_id: log.entityId,
    entity_description: log.entityDescription,
    user_name: userName,
    user_email: userEmail,
    status: log.status,
    ip_address: log.address,
    old_values: log.oldValues,
    new_values: log.newValues,
    changed_fields: Object.keys(log.newValues ?? {}),
    request_id: log.requestId,
    affected_rows: log.affectedRows,
    source: null,
    error_message: log.errorMessage,
  }))
}

async function countEntries(db: Db, where: SQL | undefined): Promise<number> {
  const [row] = await db.select({ count: sql<number>`count(*)::int` }).from(auditLogs).where(where)
  return row?.count ?? 0
}

const columns: readonly (readonly [title: string, value: (entry: AuditLogEntry) => string | number | null])[] = [
  ['时间', ({ created_at }) => new Date(created_at).toLocaleString('sv-SE', { timeZone: 'Asia/Shanghai' })],
  ['操作', ({ action }) => auditActionLabel(action)],
  ['实体类型', ({ entity_type }) => auditEntityTypeLabel(entity_type)],
  ['实体ID', ({ entity_id }) => entity_id],
  ['描述', ({ entity_description }) => entity_description],
  ['用户', ({ user_name, user_email }) => user_name || user_email || AuditSystemName],
  ['邮箱', ({ user_email }) => user_email],
  ['状态', ({ status }) => auditStatusLabel(status)],
  ['错误信息', ({ error_message }) => error_message],
  ['IP地址', ({ ip_address }) => ip_address],
  ['请求ID', ({ request_id }) => request_id],
]

/** A text that a spreadsheet would take for a formula is marked as text. */
function cell(value: string | number | null): string {
  const text = String(value ?? '')
  const harmless = /^[=+\-@\t\r]/.test(text) ? `'${text}` : text
  return /[",\n\r]/.test(harmless) ? `"${harmless.replaceAll('"', '""')}"` : harmless
}

const line = (cells: (string | number | null)[]): string => `${cells.map(cell).join(',')}\r\n`

const rowsAtATime = 2000

export const auditLogRoutes = serve(contract, {
  list: async ({ db, member, query: { limit, count, ...filter } }) => {
    const where = matching(member.workspaceId, filter)
    return count === 'true' ? { count: await countEntries(db, where) } : readEntries(db, where, limit)
  },
  /** Written piece by piece, so that neither the file nor a transaction grows with the log. */
  exported: apart(({ member, query: { format: _, ...filter }, transact }) => {
    const encoder = new TextEncoder()
    let last: AuditLogEntry | undefined
    let isFirst = true
    const older = () =>
      last && sql`(${auditLogs.createdAt}, ${auditLogs.id}) < (${last.created_at}::timestamptz, ${last.id}::uuid)`
    const body = new ReadableStream<Uint8Array>({
      pull: async (stream) => {
        if (isFirst) stream.enqueue(encoder.encode(`\uFEFF${line(columns.map(([title]) => title))}`))
        isFirst = false
        const where = and(matching(member.workspaceId, filter), older())
        const entries = await transact((db) => readEntries(db, where, rowsAtATime))
        if (entries.length > 0) {
          stream.enqueue(
            encoder.encode(entries.map((entry) => line(columns.map(([, value]) => value(entry)))).join('')),
          )
        }
        last = entries.at(-1)
        if (entries.length < rowsAtATime) stream.close()
      },
    })
    return new Response(body, {
      headers: {
        'content-type': 'text/csv; charset=utf-8',
        'content-disposition': 'attachment; filename="audit-logs.csv"',
      },
    })
  }),
})
