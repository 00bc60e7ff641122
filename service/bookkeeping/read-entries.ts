import { aliasedTable, and, asc, desc, eq, gte, inArray, lte, type SQL, sql } from 'drizzle-orm'
import type { z } from 'zod'
import type {
  JournalEntry,
  JournalEntryFilter,
  JournalEntryLine,
  JournalEntryList,
  Person,
  VoucherStatusCounts,
} from '#domain/bookkeeping/api.ts'
import type { VoucherStatus } from '#domain/bookkeeping/vouchers.ts'
import { toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database.ts'
import { isId } from '../core/ids.ts'
import { notFound } from '../core/refusal.ts'
import { users } from '../core/tables.ts'
import { accounts, journalEntries, journalEntryCounts, journalEntryLines } from './tables.ts'

type Filter = z.output<typeof JournalEntryFilter>

const creator = aliasedTable(users, 'creator')
const approver = aliasedTable(users, 'approver')

export async function readEntry(db: Db, id: string): Promise<JournalEntry> {
  const [entry] = isId(id) ? await entriesWhere(db, eq(journalEntries.id, id)) : []
  if (!entry) throw notFound('凭证')
  return entry
}

const statusesOf: Record<NonNullable<Filter['status']>, VoucherStatus[]> = {
  draft: ['draft'],
  pending_review: ['pending_review'],
  rejected: ['rejected'],
  approved: ['approved', 'posted'],
  pending: ['draft', 'pending_review'],
  posted: ['posted'],
  voided: ['voided'],
}

export async function listEntries(db: Db, filter: Filter): Promise<JournalEntryList> {
  const counts = await countByStatus(db, filter)
  const statuses = filter.status && statusesOf[filter.status]
  const total = [...counts].reduce(
    (sum, [status, count]) => (!statuses || statuses.includes(status) ? sum + count : sum),
    0,
  )
  const pageSize = filter.page_size ?? total
  const entries = pageSize === 0 ? [] : await entriesWhere(db, matching(filter), { limit: pageSize, page: filter.page })
  return {
    entries,
    total,
    status_counts: summary(counts),
    pagination: {
      page: filter.page,
      page_size: pageSize,
      total_pages: pageSize === 0 ? 0 : Math.ceil(total / pageSize),
    },
  }
}

const within = (column: typeof journalEntries.entryDate | typeof journalEntryCounts.entryDate, filter: Filter) =>
  and(
    filter.start_date ? gte(column, filter.start_date) : undefined,
    filter.end_date ? lte(column, filter.end_date) : undefined,
  )

const touching = (accountId: string): SQL =>
  sql`exists (select 1 from journal_entry_lines line where line.workspace_id = ${journalEntries.workspaceId}
    and line.entry_id = ${journalEntries.id} and line.account_id = ${accountId})`

const matching = (filter: Filter) =>
  and(
    within(journalEntries.entryDate, filter),
    filter.status ? inArray(journalEntries.status, statusesOf[filter.status]) : undefined,
    filter.account_id ? touching(filter.account_id) : undefined,
  )

/** From the kept counts; only a filter by account has to look at the vouchers themselves. */
async function countByStatus(db: Db, filter: Filter): Promise<Map<VoucherStatus, number>> {
  const rows = filter.account_id
    ? await db
        .select({ status: journalEntries.status, count: sql<number>`count(*)::int` })
        .from(journalEntries)
        .where(matching({ ...filter, status: undefined }))
        .groupBy(journalEntries.status)
    : await db
        .select({ status: journalEntryCounts.status, count: sql<number>`sum(${journalEntryCounts.count})::int` })
        .from(journalEntryCounts)
        .where(within(journalEntryCounts.entryDate, filter))
        .groupBy(journalEntryCounts.status)
  return new Map(rows.map(({ status, count }) => [status, count]))
}

function summary(counts: Map<VoucherStatus, number>): VoucherStatusCounts {
  const of = (status: VoucherStatus) => counts.get(status) ?? 0
  return {
    all: [...counts.values()].reduce((sum, count) => sum + count, 0),
    draft: of('draft'),
    pending_review: of('pending_review'),
    approved: of('approved') + of('posted'),
    rejected: of('rejected'),
  }
}

async function entriesWhere(
  db: Db,
  where: SQL | undefined,
  part?: { limit: number; page: number },
): Promise<JournalEntry[]> {
  const query = db
    .select({
      entry: journalEntries,
      creator: { full_name: creator.name, email: creator.email },
      approver: { full_name: approver.name, email: approver.email },
    })
    .from(journalEntries)
    .leftJoin(creator, eq(creator.id, journalEntries.createdBy))
    .leftJoin(approver, eq(approver.id, journalEntries.approvedBy))
    .where(where)
    .orderBy(desc(journalEntries.entryDate), desc(journalEntries.entryNumber))
  const rows = await (part ? query.limit(part.limit).offset((part.page - 1) * part.limit) : query)
  const lines = await linesOf(
    db,
    rows.map(({ entry }) => entry.id),
  )
  return rows.map((row) => toEntry(row, lines.get(row.entry.id) ?? []))
}

async function linesOf(db: Db, entryIds: string[]): Promise<Map<string, JournalEntryLine[]>> {
  const rows =
    entryIds.length === 0
      ? []
      : await db
          .select({ line: journalEntryLines, code: accounts.code, name: accounts.name })
          .from(journalEntryLines)
          .innerJoin(
            accounts,
            and(eq(accounts.workspaceId, journalEntryLines.workspaceId), eq(accounts.id, journalEntryLines.accountId)),
          )
          .where(sql`${journalEntryLines.entryId} = any(${sql.param(entryIds)}::uuid[])`)
          .orderBy(asc(journalEntryLines.entryId), asc(journalEntryLines.lineOrder))
  const lines = new Map<string, JournalEntryLine[]>()
  for (const { line, code, name } of rows) {
    const own = lines.get(line.entryId) ?? []
    lines.set(line.entryId, own)
    own.push({
      id: `${line.entryId}:${line.lineOrder}`,
      account_id: line.accountId,
      account: { code, name },
      debit_amount: toDecimal(line.debit),
      credit_amount: toDecimal(line.credit),
      description: line.description,
      line_order: line.lineOrder,
    })
  }
  return lines
}

interface Row {
  entry: typeof journalEntries.$inferSelect
  creator: Person | null
  approver: Person | null
}

const toEntry = ({ entry, creator, approver }: Row, lines: JournalEntryLine[]): JournalEntry => ({
  id: entry.id,
  entry_number: entry.entryNumber,
  entry_date: entry.entryDate,
  description: entry.description,
  status: entry.status,
  source_type: entry.sourceType,
  voucher_type: entry.voucherType,
  attachment_count: entry.attachmentCount,
  total_debit: toDecimal(entry.totalDebit),
  total_credit: toDecimal(entry.totalCredit),
  lines,
  creator,
  approver,
  created_at: entry.createdAt.toISOString(),
  approved_at: entry.approvedAt?.toISOString() ?? null,
  updated_at: entry.updatedAt.toISOString(),
})
