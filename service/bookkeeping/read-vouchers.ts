/*
 * Reads vouchers for display, either one by its id or a page of a filtered list with its totals.
 * Both ways end in vouchersWhere, which loads vouchers, lines and people with one query and turns
 * cents into decimals. For a list two reads run side by side: standingsOf sums counts and amounts
 * per status, while vouchersOn builds the condition, finds where the page starts and loads it. The
 * totals come from the first read, the entries and the place of the next page from the second.
 */
import { and, eq, gte, inArray, lte, type SQL, sql } from 'drizzle-orm'
import type { z } from 'zod'
import {
  type JournalEntry,
  type JournalEntryFilter,
  type JournalEntryLine,
  type JournalEntryList,
  type VoucherStatusCounts,
  voucherPlace,
} from '#domain/bookkeeping/api.ts'
import { MoneyRoles, plays } from '#domain/bookkeeping/chart-roles.ts'
import type { VoucherStatus } from '#domain/bookkeeping/vouchers.ts'
import type { Day } from '#domain/dates.ts'
import { sumOf, toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { isId } from '../core/ids.ts'
import { addressNow, nameOnPapers } from '../core/named-people.ts'
import { notFound, refuse } from '../core/refusal.ts'
import { vouchersWith } from './find-vouchers.ts'
import { voucherCounts, vouchers } from './tables.ts'

type Filter = z.output<typeof JournalEntryFilter>

/**
 * An id that isId turns down never reaches the database and ends in the same refusal as one that
 * no voucher has. No Part is given, so the query has no limit, and as nothing precedes a single
 * voucher its lines are read however many they are.
 */
export async function readVoucher(db: Db, id: string): Promise<JournalEntry> {
  const [voucher] = isId(id) ? (await vouchersWhere(db, eq(vouchers.id, id))).entries : []
  if (!voucher) throw notFound('凭证')
  return voucher
}

/**
 * Filter values are not statuses one to one: approved takes in posted as well, to_post means
 * approved alone, and pending joins two statuses. The page, the totals and the search for a
 * starting day all use this table and have to agree.
 */
const statusesOf: Record<NonNullable<Filter['status']>, VoucherStatus[]> = {
  draft: ['draft'],
  pending_review: ['pending_review'],
  rejected: ['rejected'],
  approved: ['approved', 'posted'],
  to_post: ['approved'],
  pending: ['draft', 'pending_review'],
  posted: ['posted'],
  voided: ['voided'],
}

/** Search and source narrow the vouchers alone: the counts beside them tell of the whole range. */
export async function listVouchers(db: Db, filter: Filter): Promise<JournalEntryList> {
  // The default holds for this function only. In the filter itself page stays undefined for a
  // caller who goes on by place, and vouchersOn depends on that difference.
  const { page = 1, page_size: pageSize } = filter
  const [standings, { entries, hasMore }] = await Promise.all([standingsOf(db, filter), vouchersOn(db, filter)])
  const statuses = filter.status && statusesOf[filter.status]
  // The standings cover all statuses, so they are narrowed here for the total. With 3 drafts, 4
  // approved and 5 posted, the filter approved gives 4 + 5 = 9, which at a page size of 4 makes 3
  // pages.
  const matches = standings.filter(({ status }) => !statuses || statuses.includes(status))
  const total = matches.reduce((sum, { count }) => sum + count, 0)
  const amount = toDecimal(sumOf(matches.map(({ amount }) => BigInt(amount))))
  // The next place comes from the last voucher shown, not the last one fetched, so a page cut
  // short by its many lines is continued with the first voucher left out.
  const last = entries.at(-1)
  return {
    entries,
    total,
    sums: { total_debit: amount, total_credit: amount },
    next: last && hasMore ? voucherPlace(last) : null,
    status_counts: summary(standings),
    pagination: { page, page_size: pageSize, total_pages: pageSize === 0 ? 0 : Math.ceil(total / pageSize) },
  }
}

interface Found {
  entries: JournalEntry[]
  /**
   * True when the query gave a row that is not among the entries, be it the extra one beyond the
   * limit or one without room for its lines.
   */
  hasMore: boolean
}

async function vouchersOn(db: Db, filter: Filter): Promise<Found> {
  // Size 0 asks for the counts alone, so no voucher is read.
  if (filter.page_size === 0) return { entries: [], hasMore: false }
  // The part has to be known before the condition, since a search needs limit and offset to tell
  // how many hits to ask for.
  const part = await partOf(db, filter)
  const found = await vouchersWhere(db, await fitting(db, filter, part), part)
  // Whoever counts pages would pass over what this one has no room for.
  if (filter.page && found.entries.length < part.limit && found.hasMore) {
    // A short page with more to come was cut by its lines. If 50 are asked for and 30 fit, page 2
    // still starts at the 51st, and the 31st to 50th would show nowhere. A caller who goes on by
    // place loses nothing and is not refused.
    throw refuse(413, 'TOO_MANY_ROWS', '这些凭证的分录过多，无法一次显示，请减少每页凭证数')
  }
  return found
}

/**
 * A search replaces the condition by a list of ids, so the other filters hold only because
 * vouchersWith is handed them. It is asked for one hit more than the page reaches, by which
 * hasMore is told: page 3 of 20 has offset 40 and asks for 61.
 */
async function fitting(db: Db, filter: Filter, { limit, offset }: Part): Promise<SQL | undefined> {
  const where = matching(filter)
  if (!filter.search) return where
  return sql`id = any(${sql.param(await vouchersWith(db, filter.search, where, limit + offset + 1))})`
}

/**
 * Both ends are included and a missing one leaves its side open. The column is a parameter so that
 * vouchers and kept counts are cut to the same range.
 */
const within = (
  column: typeof vouchers.entryDate | typeof voucherCounts.entryDate,
  filter: Pick<Filter, 'start_date' | 'end_date'>,
) =>
  and(
    filter.start_date ? gte(column, filter.start_date) : undefined,
    filter.end_date ? lte(column, filter.end_date) : undefined,
  )

/**
 * With exists instead of a join, a voucher that has several lines on the account still counts
 * once, and its total is not multiplied in the sums of standingsOf.
 */
const touching = (accountId: string): SQL =>
  sql`exists (select 1 from journal_entry_lines line where line.workspace_id = ${vouchers.workspaceId}
    and line.entry_id = ${vouchers.id} and line.account_id = ${accountId})`

/** Compared as a pair, so that the index leads straight to the place. */
const beside = (sign: '<' | '>=', place: string | undefined): SQL | undefined => {
  // The day is what stands before the first blank. The remaining pieces are joined again, so a
  // number that has blanks of its own stays whole.
  const [day = '', ...number] = place?.split(' ') ?? []
  return place === undefined
    ? undefined
    : sql`(${vouchers.entryDate}, ${vouchers.entryNumber}) ${sql.raw(sign)} (${day}::date, ${number.join(' ')})`
}

/**
 * The list runs from new to old, so `after` goes on below the last voucher seen, without it, and
 * `until` reaches down to its place and includes it. The totals ignore both, as they describe the
 * whole range and not the stretch being read.
 */
const matching = (filter: Filter) =>
  and(
    within(vouchers.entryDate, filter),
    beside('<', filter.after),
    beside('>=', filter.until),
    filter.source_type ? eq(vouchers.sourceType, filter.source_type) : undefined,
    filter.status ? inArray(vouchers.status, statusesOf[filter.status]) : undefined,
    filter.account_id ? touching(filter.account_id) : undefined,
  )

interface Standing {
  status: VoucherStatus
  count: number
  /**
   * Cents as text, because a sum over many vouchers may exceed what a number holds exactly.
   */
  amount: string
}

/** Per status, whatever status is asked for. Mostly from the kept counts; only those of an account are counted. */
async function standingsOf(db: Db, filter: Filter): Promise<Standing[]> {
  const { start_date, end_date, account_id } = filter
  return account_id
    ? db
        .select({
          status: vouchers.status,
          count: sql<number>`count(*)::int`,
          amount: sql<string>`sum(${vouchers.totalDebit})::text`,
        })
        .from(vouchers)
        .where(and(within(vouchers.entryDate, { start_date, end_date }), touching(account_id)))
        .groupBy(vouchers.status)
    : db
        .select({
          status: voucherCounts.status,
          count: sql<number>`sum(${voucherCounts.count})::int`,
          amount: sql<string>`sum(${voucherCounts.total})::text`,
        })
        .from(voucherCounts)
        .where(within(voucherCounts.entryDate, filter))
        .groupBy(voucherCounts.status)
}

/**
 * A status without vouchers has no standing, hence the 0. The figures overlap and need not add up
 * to `all`: 2 approved and 5 posted give approved 7 and to_post 2, while voided vouchers count in
 * `all` alone.
 */
function summary(standings: Standing[]): VoucherStatusCounts {
  const of = (wanted: VoucherStatus) => standings.find(({ status }) => status === wanted)?.count ?? 0
  return {
    all: standings.reduce((sum, { count }) => sum + count, 0),
    draft: of('draft'),
    pending_review: of('pending_review'),
    approved: of('approved') + of('posted'),
    to_post: of('approved'),
    rejected: of('rejected'),
  }
}

interface Part {
  limit: number
  /**
   * Counted from the newest voucher of the day `from` where that is set, otherwise from the newest
   * that fits the filter.
   */
  offset: number
  /** Everything later is skipped. */
  from?: Day
}

/** The kept counts tell on which day a page begins, so that the last page costs what the first does. */
async function partOf(db: Db, filter: Filter): Promise<Part> {
  const { page = 1, page_size: limit } = filter
  const offset = (page - 1) * limit
  // The first page starts at the top anyway. For account, search and source the kept counts are
  // not consulted, so the plain offset stays.
  if (offset === 0 || filter.account_id || filter.search || filter.source_type) return { limit, offset }
  // `passed` is how many vouchers lie on later days, and the earliest day where it does not exceed
  // the offset holds the first row of the page. With 30, 40 and 50 vouchers on three days, newest
  // first, it is 0, 30 and 70. Offset 50 then leads to the second day, with 50 - 30 = 20 still to
  // skip there.
  const { rows } = await db.execute<{ day: Day; passed: number }>(sql`
    select day, passed::int from (
      select entry_date as day, sum(sum(count)) over (order by entry_date desc) - sum(count) as passed
      from journal_entry_counts
      where ${and(
        within(voucherCounts.entryDate, filter),
        filter.status ? inArray(voucherCounts.status, statusesOf[filter.status]) : sql`true`,
      )}
      group by entry_date
    ) days where passed <= ${offset} order by day limit 1`)
  const [start] = rows
  return start ? { limit, offset: offset - start.passed, from: start.day } : { limit, offset }
}

type Text<Fields extends string> = Record<Fields, string>

/** As the database gives it: amounts in cents, lines apart from their account. */
interface Row extends Record<string, unknown>, Omit<JournalEntry, 'lines' | 'cash_effect'> {
  lines: LineRow[]
}

/** A voucher for which the page has no room left. */
type Beyond = { lines: null }

/**
 * Amounts travel as text inside the JSON, because parsing would turn large integers into inexact
 * numbers.
 */
interface LineRow extends Text<'account_id' | 'code' | 'name' | 'debit' | 'credit'> {
  line_order: number
  /**
   * Only true on drafts that reverse nothing, when the account of the line has other accounts
   * beneath it.
   */
  needs_part: boolean
  description: string | null
  foreign: Text<'transaction_currency' | 'transaction_debit' | 'transaction_credit' | 'exchange_rate_id'> | null
  dimensions: Pick<JournalEntryLine, 'department_id' | 'project_id' | 'partner_id'>
}

/**
 * Gives null where the column is null, as for the approver of a voucher nobody has approved.
 */
const personOf = (column: SQL): SQL =>
  sql`(select json_build_object('full_name', ${nameOnPapers}, 'email', ${addressNow}) from users person where person.id = ${column})`

/**
 * The same form as toISOString gives, such as 2026-12-23T08:05:00.000Z. A null instant stays null.
 */
const instantOf = (column: SQL): SQL => sql`to_char(${column} at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"')`

/** A page ends early when its vouchers have so many lines: a thousand long ones would take the memory of everybody. */
const mostLines = 10_000

/** One query for vouchers, lines and people, in plain SQL: the query builder would map thousands of fields. */
async function vouchersWhere(db: Db, where: SQL | undefined, part?: Part): Promise<Found> {
  // From the inside out, the query takes the page and one voucher more, reads the highest
  // line_order of each as its length, and sums the lengths before it. Lengths of 6000, 5000 and 10
  // give 0, 6000 and 11000 lines before, so the third gets null for its lines. The first has 0
  // before it and is read whatever its length. The innermost table must stay without an alias,
  // since the conditions name their columns by the table. The order is repeated outside because
  // that of a subquery does not bind the outer query.
  const newestFirst = sql`order by entry_date desc, entry_number desc`
  const { rows } = await db.execute<Row | Beyond>(sql`
    select id, entry_number, entry_date, description, status, source_type, voucher_type, attachment_count,
      attachment_urls, total_debit, total_credit, reject_reason, reverses_entry_id, bank_transaction_id,
      exists (select from journal_entries reversal where reversal.reverses_entry_id = entry.id) as is_reversed,
      origin_id is not null or exists (select from journal_entries reversed
        where reversed.id = entry.reverses_entry_id and reversed.origin_id is not null) as is_fixed,
      ${instantOf(sql`created_at`)} as created_at,
      ${instantOf(sql`submitted_at`)} as submitted_at,
      ${instantOf(sql`approved_at`)} as approved_at,
      ${instantOf(sql`rejected_at`)} as reviewed_at,
      ${instantOf(sql`posted_at`)} as posted_at,
      ${instantOf(sql`updated_at`)} as updated_at,
      ${personOf(sql`created_by`)} as creator,
      ${personOf(sql`approved_by`)} as approver,
      ${personOf(sql`rejected_by`)} as reviewer,
      case when lines_before < ${mostLines} then (
        select json_agg(json_build_object(
          'line_order', line.line_order, 'account_id', line.account_id, 'code', account.code, 'name', account.name,
          'needs_part', entry.status = 'draft' and entry.reverses_entry_id is null and exists (
            select from accounts part where part.workspace_id = account.workspace_id and part.parent_id = account.id),
          'debit', line.debit::text, 'credit', line.credit::text, 'description', line.description,
          'foreign', case when line.transaction_currency is not null then json_build_object(
            'transaction_currency', line.transaction_currency,
            'transaction_debit', coalesce(line.transaction_debit, 0)::text,
            'transaction_credit', coalesce(line.transaction_credit, 0)::text,
            'exchange_rate_id', coalesce(line.exchange_rate_id::text, '')) end,
          'dimensions', json_strip_nulls(json_build_object(
            'department_id', line.department_id, 'project_id', line.project_id, 'partner_id', line.partner_id))
        ) order by line.line_order)
        from journal_entry_lines line
        join accounts account on account.workspace_id = line.workspace_id and account.id = line.account_id
        where line.workspace_id = entry.workspace_id and line.entry_id = entry.id
      ) end as lines
    from (
      select found.*, coalesce(sum(length) over (
        ${newestFirst} rows between unbounded preceding and 1 preceding), 0) as lines_before
      from (
        select * from journal_entries
        where ${and(where ?? sql`true`, part?.from ? lte(vouchers.entryDate, part.from) : undefined)}
        ${newestFirst} ${part ? sql`limit ${part.limit + 1} offset ${part.offset}` : sql``}
      ) found
      cross join lateral (
        select max(line_order) as length from journal_entry_lines line
        where line.workspace_id = found.workspace_id and line.entry_id = found.id
      ) counted
    ) entry ${newestFirst}`)
  // First the extra voucher goes, then those without room. As the lines before only grow, the
  // latter stand at the end, and the entries kept have no gap between them. Without a part, slice
  // keeps all rows.
  const entries = rows
    .slice(0, part?.limit)
    .filter((row): row is Row => row.lines !== null)
    .map(toVoucher)
  return { entries, hasMore: entries.length < rows.length }
}

const decimal = (cents: string): string => toDecimal(BigInt(cents))

/**
 * The cash effect is debit less credit over the lines that play a money role: positive when money
 * comes in, negative when it goes out. Moving 11300 cents between two such accounts gives 0.
 */
const toVoucher = ({ lines, ...voucher }: Row): JournalEntry => ({
  ...voucher,
  total_debit: decimal(voucher.total_debit),
  total_credit: decimal(voucher.total_credit),
  cash_effect: toDecimal(
    sumOf(lines.filter((line) => plays(line, ...MoneyRoles)).map((line) => BigInt(line.debit) - BigInt(line.credit))),
  ),
  lines: lines.map((line) => toLine(voucher.id, line)),
})

/**
 * The id is made of voucher and line_order, so it changes when lines are renumbered. Spreading
 * false or null adds nothing: needs_part and the foreign amounts are absent, not false or null,
 * where they don't apply.
 */
const toLine = (
  entryId: string,
  { code, name, needs_part, debit, credit, foreign, dimensions, ...line }: LineRow,
): JournalEntryLine => ({
  ...line,
  ...dimensions,
  id: `${entryId}:${line.line_order}`,
  account: { code, name },
  ...(needs_part && { needs_part }),
  debit_amount: decimal(debit),
  credit_amount: decimal(credit),
  ...(foreign && {
    ...foreign,
    transaction_debit: decimal(foreign.transaction_debit),
    transaction_credit: decimal(foreign.transaction_credit),
  }),
})
