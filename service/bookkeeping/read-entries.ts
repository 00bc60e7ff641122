/*
 * Reads vouchers for the API, one by its id or a filtered list, with their lines and the people
 * who handled them. A list first gets count and amount per status, derives its totals from these,
 * and only then fetches the page asked for. Both steps have to filter by the same conditions, or
 * the totals would not fit the vouchers shown. Vouchers and lines are fetched in two queries and
 * joined in memory; amounts are whole cents inside and decimal text in the answer.
 */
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
import { type Cents, sumOf, toCents, toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database.ts'
import { isId } from '../core/ids.ts'
import { notFound } from '../core/refusal.ts'
import { users } from '../core/tables.ts'
import { accounts, journalEntries, journalEntryCounts, journalEntryLines } from './tables.ts'

type Filter = z.output<typeof JournalEntryFilter>

/**
 * One voucher can point to three different users, so the same table is joined three times, each
 * under its own alias.
 */
const creator = aliasedTable(users, 'creator')
const approver = aliasedTable(users, 'approver')
const reviewer = aliasedTable(users, 'reviewer')

/**
 * Text that is no id is never compared with the id column; it gets the same refusal as an id that
 * no voucher has.
 */
export async function readEntry(db: Db, id: string): Promise<JournalEntry> {
  const [entry] = isId(id) ? await entriesWhere(db, eq(journalEntries.id, id)) : []
  if (!entry) throw notFound('凭证')
  return entry
}

/**
 * What a filter asks for is wider than a stored status: "approved" also finds posted vouchers, and
 * "pending" covers drafts and those under review. The groups overlap, so their totals can't be
 * added up.
 */
const statusesOf: Record<NonNullable<Filter['status']>, VoucherStatus[]> = {
  draft: ['draft'],
  pending_review: ['pending_review'],
  rejected: ['rejected'],
  approved: ['approved', 'posted'],
  pending: ['draft', 'pending_review'],
  posted: ['posted'],
  voided: ['voided'],
}

/**
 * `total` and `sums` follow the status asked for, `status_counts` does not. With 3 drafts, 1
 * approved and 2 posted, the filter "approved" gives a total of 3, while `all` stays 6; a page
 * size of 2 then makes 2 pages.
 */
export async function listEntries(db: Db, filter: Filter): Promise<JournalEntryList> {
  const standings = await standingsOf(db, filter)
  const statuses = filter.status && statusesOf[filter.status]
  const matches = standings.filter(({ status }) => !statuses || statuses.includes(status))
  const total = matches.reduce((sum, { count }) => sum + count, 0)
  // Only debits are summed, and the result stands for both sides; that is right as long as every
  // voucher balances.
  const amount = toDecimal(sumOf(matches.map(({ amount }) => BigInt(amount))))
  // Without a page size the whole list is one page. If nothing matches, the size becomes 0, so the
  // query is skipped and the division below avoided.
  const pageSize = filter.page_size ?? total
  const entries = pageSize === 0 ? [] : await entriesWhere(db, matching(filter), { limit: pageSize, page: filter.page })
  return {
    entries,
    total,
    sums: { total_debit: amount, total_credit: amount },
    status_counts: summary(standings),
    pagination: {
      page: filter.page,
      page_size: pageSize,
      total_pages: pageSize === 0 ? 0 : Math.ceil(total / pageSize),
    },
  }
}

/**
 * Both ends are included. A missing end adds no condition, and with neither the days are
 * unlimited. It takes the column as an argument because vouchers and kept counts must be cut at
 * the same days.
 */
const within = (column: typeof journalEntries.entryDate | typeof journalEntryCounts.entryDate, filter: Filter) =>
  and(
    filter.start_date ? gte(column, filter.start_date) : undefined,
    filter.end_date ? lte(column, filter.end_date) : undefined,
  )

/**
 * A join would return a voucher once for each of its lines on the account, and count it as often;
 * `exists` keeps it single.
 */
const touching = (accountId: string): SQL =>
  sql`exists (select 1 from journal_entry_lines line where line.workspace_id = ${journalEntries.workspaceId}
    and line.entry_id = ${journalEntries.id} and line.account_id = ${accountId})`

/**
 * Backslash, percent and underscore are escaped so that they stand for themselves: "100%" becomes
 * the pattern "%100\%%". Upper and lower case are treated alike.
 */
const contains = (text: string): SQL => {
  const pattern = `%${text.replace(/[\\%_]/g, '\\$&')}%`
  return sql`(${journalEntries.entryNumber} ilike ${pattern} or ${journalEntries.description} ilike ${pattern})`
}

const matching = (filter: Filter) =>
  and(
    within(journalEntries.entryDate, filter),
    filter.status ? inArray(journalEntries.status, statusesOf[filter.status]) : undefined,
    filter.account_id ? touching(filter.account_id) : undefined,
    filter.search ? contains(filter.search) : undefined,
  )

/**
 * The amount is the sum of debits in cents, kept as text so that no digits are lost before it
 * becomes a bigint.
 */
interface Standing {
  status: VoucherStatus
  count: number
  amount: string
}

/** Per status, whatever status is asked for. Mostly from the kept counts; other filters look at the vouchers. */
async function standingsOf(db: Db, filter: Filter): Promise<Standing[]> {
  // The kept counts are read by day and status only, so an account or a search text requires
  // counting the vouchers themselves. The status is taken out of the filter here because
  // `listEntries` applies it later and `summary` needs them all.
  return filter.account_id || filter.search
    ? db
        .select({
          status: journalEntries.status,
          count: sql<number>`count(*)::int`,
          amount: sql<string>`sum(${journalEntries.totalDebit})::text`,
        })
        .from(journalEntries)
        .where(matching({ ...filter, status: undefined }))
        .groupBy(journalEntries.status)
    : db
        .select({
          status: journalEntryCounts.status,
          count: sql<number>`sum(${journalEntryCounts.count})::int`,
          amount: sql<string>`sum(${journalEntryCounts.total})::text`,
        })
        .from(journalEntryCounts)
        .where(within(journalEntryCounts.entryDate, filter))
        .groupBy(journalEntryCounts.status)
}

/**
 * A status without a row counts as 0. Posted vouchers are counted as approved, in line with
 * `statusesOf`. Voided ones appear only in `all`, so the other figures may add up to less.
 */
function summary(standings: Standing[]): VoucherStatusCounts {
  const of = (wanted: VoucherStatus) => standings.find(({ status }) => status === wanted)?.count ?? 0
  return {
    all: standings.reduce((sum, { count }) => sum + count, 0),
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
  // Left joins keep vouchers that nobody has approved or rejected yet. The number settles the
  // order within a day; without it, a voucher could turn up on two pages or on none.
  const query = db
    .select({
      entry: journalEntries,
      creator: { full_name: creator.name, email: creator.email },
      approver: { full_name: approver.name, email: approver.email },
      reviewer: { full_name: reviewer.name, email: reviewer.email },
    })
    .from(journalEntries)
    .leftJoin(creator, eq(creator.id, journalEntries.createdBy))
    .leftJoin(approver, eq(approver.id, journalEntries.approvedBy))
    .leftJoin(reviewer, eq(reviewer.id, journalEntries.rejectedBy))
    .where(where)
    .orderBy(desc(journalEntries.entryDate), desc(journalEntries.entryNumber))
  // Pages count from 1: page 3 with a limit of 20 skips 40 vouchers. The limit counts vouchers
  // because their lines are not joined here.
  const rows = await (part ? query.limit(part.limit).offset((part.page - 1) * part.limit) : query)
  const lines = await linesOf(
    db,
    rows.map(({ entry }) => entry.id),
  )
  return rows.map((row) => toEntry(row, lines.get(row.entry.id) ?? []))
}

/**
 * Fetches the lines of all given vouchers at once instead of asking for each. A voucher without
 * lines is missing from the map, so the caller puts in an empty list.
 */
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
    // The id is made of voucher and line order, so it changes when lines are renumbered. Rows come
    // sorted by line order, and pushing them keeps it. The currency fields are present only on
    // lines with a transaction currency; there an empty side becomes zero.
    own.push({
      id: `${line.entryId}:${line.lineOrder}`,
      account_id: line.accountId,
      account: { code, name },
      debit_amount: toDecimal(line.debit),
      credit_amount: toDecimal(line.credit),
      description: line.description,
      line_order: line.lineOrder,
      ...(line.transactionCurrency && {
        transaction_currency: line.transactionCurrency,
        transaction_debit: toDecimal(line.transactionDebit ?? 0n),
        transaction_credit: toDecimal(line.transactionCredit ?? 0n),
        exchange_rate_id: line.exchangeRateId ?? '',
      }),
    })
  }
  return lines
}

interface Row {
  entry: typeof journalEntries.$inferSelect
  creator: Person | null
  approver: Person | null
  reviewer: Person | null
}

/**
 * The first four characters decide, so "1002.01" counts just as "1002" does.
 */
const isMoney = (code: string): boolean => ['1001', '1002', '1012'].includes(code.slice(0, 4))

/**
 * Debits less credits on the money accounts: above zero money came in, below zero it went out.
 * Moving 500.00 from 1002 to 1001 gives 0. It needs all lines of the voucher, which `linesOf`
 * returns even when the list is filtered by account.
 */
const cashEffectOf = (lines: JournalEntryLine[]): Cents =>
  sumOf(
    lines
      .filter(({ account }) => isMoney(account.code))
      .map((line) => toCents(line.debit_amount) - toCents(line.credit_amount)),
  )

/**
 * `reviewer` and `reviewed_at` are filled from the rejection alone; an approval shows in
 * `approver` and `approved_at`. Steps that haven't happened stay null.
 */
const toEntry = ({ entry, creator, approver, reviewer }: Row, lines: JournalEntryLine[]): JournalEntry => ({
  id: entry.id,
  entry_number: entry.entryNumber,
  entry_date: entry.entryDate,
  description: entry.description,
  status: entry.status,
  source_type: entry.sourceType,
  voucher_type: entry.voucherType,
  attachment_count: entry.attachmentCount,
  attachment_urls: entry.attachmentUrls,
  total_debit: toDecimal(entry.totalDebit),
  total_credit: toDecimal(entry.totalCredit),
  cash_effect: toDecimal(cashEffectOf(lines)),
  lines,
  creator,
  approver,
  reviewer,
  created_at: entry.createdAt.toISOString(),
  submitted_at: entry.submittedAt?.toISOString() ?? null,
  approved_at: entry.approvedAt?.toISOString() ?? null,
  reviewed_at: entry.rejectedAt?.toISOString() ?? null,
  reject_reason: entry.rejectReason,
  posted_at: entry.postedAt?.toISOString() ?? null,
  reverses_entry_id: entry.reversesEntryId,
  bank_transaction_id: entry.bankTransactionId,
  updated_at: entry.updatedAt.toISOString(),
})
