/*
 * Answers requests for the audit record: a listing that can give a bare count instead, an export
 * as CSV, and notes that clients send in. List, count and export turn their query into a condition
 * through `matching`, so the same filter finds the same entries in all three. The export logs
 * itself first and then yields its lines page by page, with one short transaction per page.
 */
import { and, sql } from 'drizzle-orm'
import { type AuditLogEntry, auditLogsApi } from '#domain/audit/api.ts'
import { auditActionLabel, auditEntityTypeLabel, auditStatusLabel, auditUserName } from '#domain/audit/labels.ts'
import { csvLine, csvMark } from '#domain/table-files/csv.ts'
import type { Member } from '../core/access/access.ts'
import { logAct } from '../core/audit/audit.ts'
import { auditLogs } from '../core/audit/tables.ts'
import { companyClock } from '../core/companies/company-day.ts'
import { apart, serve, type Transact } from '../core/http/serve.ts'
import { downloadOf } from './download.ts'
import { countEntries, type EntryFilter, matching, readEntries } from './entries.ts'
import { noteByClient } from './note-by-client.ts'

type Told = (entry: AuditLogEntry) => string | number | null
/**
 * Title and value sit in one pair, so a heading can't drift away from its column. `timeOf` is
 * handed in because times are written by the company's clock, which takes a transaction to find
 * out.
 */
const columnsWith = (timeOf: (instant: string) => string): readonly (readonly [title: string, value: Told])[] => [
  ['时间', ({ created_at }) => timeOf(created_at)],
  ['操作', ({ action }) => auditActionLabel(action)],
  ['实体类型', ({ entity_type }) => auditEntityTypeLabel(entity_type)],
  ['实体ID', ({ entity_id }) => entity_id],
  ['描述', ({ entity_description }) => entity_description],
  ['用户', auditUserName],
  ['邮箱', ({ user_email }) => user_email],
  ['状态', ({ status }) => auditStatusLabel(status)],
  ['错误信息', ({ error_message }) => error_message],
  ['IP地址', ({ ip_address }) => ip_address],
  ['请求ID', ({ request_id }) => request_id],
]

const rowsAtATime = 2000

/**
 * Pages by the last entry seen and not by an offset, so entries logged meanwhile don't shift the
 * pages. This counts on `readEntries` giving the newest first, by time and then by id.
 */
async function* exportedLines(transact: Transact, member: Member, filter: EntryFilter): AsyncGenerator<string> {
  const columns = columnsWith(await transact(companyClock))
  yield csvMark + csvLine(columns.map(([title]) => title))
  for (let last: AuditLogEntry | undefined; ; ) {
    // The id settles ties: by time alone, entries of the same instant that didn't fit on a full
    // page would be skipped. In the first round there is no condition, and `and` passes over
    // `undefined`.
    const older =
      last && sql`(${auditLogs.createdAt}, ${auditLogs.id}) < (${last.created_at}::timestamptz, ${last.id}::uuid)`
    const where = and(matching(member, filter), older)
    const entries = await transact((db) => readEntries(db, member, where, rowsAtATime))
    yield entries.map((entry) => csvLine(columns.map(([, value]) => value(entry)))).join('')
    // A short page is the last: 4500 matches come as 2000, 2000 and 500. Exactly 4000 take a third
    // page, which is empty.
    if (entries.length < rowsAtATime) return
    last = entries.at(-1)
  }
}

export const auditLogRoutes = serve(auditLogsApi, {
  list: async ({ db, member, query: { limit, count, ...filter } }) => {
    const where = matching(member, filter)
    return count === 'true' ? { count: await countEntries(db, where) } : readEntries(db, member, where, limit)
  },
  exported: apart(async ({ member, query: { format: _, workspace_id: __, ...filter }, transact }) => {
    const act = { action: 'audit_export', entityType: 'audit_log', metadata: { filters: filter } } as const
    // Committed before the first line is read, so a download that breaks off has left its trace
    // too.
    await transact((db) => logAct(db, act))
    return downloadOf('audit-logs.csv', 'text/csv', exportedLines(transact, member, filter))
  }),
  note: noteByClient,
})
