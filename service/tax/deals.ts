import { type SQL, sql } from 'drizzle-orm'
import type { InvoiceDirection } from '#domain/banking/invoices/invoice.ts'
import { addDays, type Day } from '#domain/dates.ts'
import type { Range } from '#domain/ledgers/books.ts'
import { type Cents, toCents } from '#domain/money.ts'
import {
  type Deal,
  type DealInvoice,
  type DealVoucher,
  dealsOf,
  longestDelay,
  withOldInvoices,
} from '#domain/tax/deals.ts'
import { invoiceLinks } from '../banking/index.ts'
import type { Db } from '../core/database/database.ts'
import { plannedAnew } from '../core/database/query-plans.ts'

/** By which accounts, named by their ids, vouchers tell what was sold or bought. */
export interface TradeAccounts {
  direction: InvoiceDirection
  /** What was earned; of purchases only the tax counts. */
  income: readonly string[]
  /** What can be sold or given away without being income, such as machines and samples. */
  given: readonly string[]
  /** What customers pay before they get anything; an invoice for it is taxed at once. */
  advances: readonly string[]
  tax: readonly string[]
  /** Tax that is also paid from its account: what doesn't stand beside more than itself that was sold is a payment. */
  simplified?: readonly string[]
  /** All that hold taxes: what only moves between them is no deal. */
  taxes: readonly string[]
  /** Where all taxes share an account, only what stands beside more than itself on one of these belongs to a deal. */
  beside?: readonly string[] | undefined
  /** There, what tells things that were sold or given away from those that suppliers took back. */
  leaving?: { machines: readonly string[]; stocks: readonly string[]; notSold: readonly string[] }
}

export const idsOf = (accounts: readonly { id: string }[]): string[] => accounts.map(({ id }) => id)

/** What an invoice holds at one rate. */
export interface RatedShare {
  /** As a fraction. */
  rate: number
  net: Cents
  tax: Cents
}

export interface KnownInvoice extends DealInvoice {
  isSale: boolean
  isSpecial: boolean
  identifier: string
  partner: string
  shares: readonly RatedShare[]
  /** Those that are known to book it. */
  voucherIds: readonly string[]
}

export interface KnownVoucher extends DealVoucher {
  number: string
  description: string
  /** All that it books. */
  amount: Cents
}

export type KnownDeal = Deal<KnownInvoice, KnownVoucher>

interface Wanted extends Range {
  /** The first day of which vouchers and invoices can be compared. */
  since: Day
  /** Whether old books tell of the time before. */
  isTakenOver: boolean
  /** The same for invoices that somebody has booked here though they are older than these books. */
  linkedSince: Day
  /** Vouchers that only continue a deal which is told of by others. */
  continued?: readonly string[]
}

/** From then on, vouchers of these days could be about invoices of former books. */
function oldSince({ start, since, linkedSince, isTakenOver }: Wanted): Day {
  const isSoonAfter = isTakenOver && start <= addDays(since, longestDelay)
  const first = isSoonAfter ? addDays(since, -longestDelay) : since
  return first < linkedSince ? linkedSince : first
}

const ids = (list: readonly string[]): SQL => sql`any(${sql.param(list)}::uuid[])`

const sumOn = (amount: SQL, accountIds: readonly string[]): SQL =>
  sql`coalesce(sum(${amount}) filter (where line.account_id = ${ids(accountIds)}), 0)::bigint`
const moved = sql`line.debit + line.credit`

function taxOf({ direction, tax, simplified, income, given }: TradeAccounts): SQL {
  if (direction === 'input') return sumOn(sql`line.debit - line.credit`, tax)
  const charged = sumOn(sql`line.credit - line.debit`, tax)
  if (!simplified?.length) return charged
  const [simply, sold] = [sumOn(sql`line.credit - line.debit`, simplified), sumOn(moved, [...income, ...given])]
  return sql`(${charged} + case when abs(${simply}) < ${sold} then ${simply} else 0 end)`
}

export const incomeOf = ({ income }: TradeAccounts): SQL => sumOn(sql`line.credit - line.debit`, income)
export const advanceOf = ({ advances }: TradeAccounts): SQL => sumOn(sql`line.credit - line.debit`, advances)

/** What the lines of a voucher, called `line`, say of a deal. */
export const worth = (accounts: TradeAccounts): SQL => {
  const [income, tax, { given }] = [incomeOf(accounts), taxOf(accounts), accounts]
  const left = sql`case when ${tax} > 0 then ${sumOn(sql`line.credit`, given)} else -${sumOn(sql`line.debit`, given)} end`
  return sql`case when ${income} = 0 and ${tax} <> 0 then ${left} + ${advanceOf(accounts)} else ${income} end as net, ${tax} as tax`
}

/** Of a voucher, whether it is about a deal at all. */
export const isDeal = (accounts: TradeAccounts): SQL => {
  const isTrade = sql`bool_or(not line.account_id = ${ids(accounts.taxes)})`
  const { beside, leaving } = accounts
  if (!beside) return isTrade
  const [tax, besides] = [sql`abs(${taxOf(accounts)})`, sumOn(moved, beside)]
  if (!leaving) return sql`${isTrade} and ${tax} < ${besides}`
  // Forgotten tax is taken out of income by a voucher that moves nothing else.
  return sql`${isTrade} and (${tax} < ${besides} or ${tax} = ${besides} and ${tax} > 0 or ${hasLeft(accounts, leaving)})`
}

/** Of a voucher without income, by an account that holds all taxes: machines are sold, stocks may go back as they came. */
function hasLeft(accounts: TradeAccounts, { machines, stocks, notSold }: Required<TradeAccounts>['leaving']): SQL {
  const tax = taxOf(accounts)
  const isMoreOn = (amount: SQL, accountIds: readonly string[]) => sql`abs(${tax}) < ${sumOn(amount, accountIds)}`
  const left = (side: SQL, otherSide: SQL) => sql`(${isMoreOn(side, machines)} or
    ${isMoreOn(side, stocks)} and ${sumOn(otherSide, notSold)} = 0)`
  const isTakenBack = sql`bool_or(case when line.account_id = ${ids(accounts.tax)} then exists (
    select from journal_entries own where own.id = line.entry_id and own.reverses_entry_id is not null
      and takes_back(own.workspace_id, own.id)) end)`
  const [debit, credit] = [sql`line.debit`, sql`line.credit`]
  return sql`${tax} <> 0 and ${sumOn(moved, accounts.income)} = 0 and (
    abs(${tax}) < sign(${tax}) * ${advanceOf(accounts)}
    or ${tax} > 0 and ${left(credit, debit)} and not ${isTakenBack} or ${tax} < 0 and ${left(debit, credit)} and ${isTakenBack})`
}

/**
 * The deals of these days that are more than a voucher with its invoices: what was invoiced and not booked, or booked in
 * another month, with another amount or by hand. Vouchers without an invoice are there as far as they could have one.
 */
export async function openDeals(db: Db, accounts: TradeAccounts, wanted: Wanted): Promise<KnownDeal[]> {
  const { rows } = await db.execute<PaperRow>(sql`${plannedAnew}
    with ${invoicesOf(accounts, wanted)}, ${vouchersOf(accounts, wanted)}, ${pairsOf(wanted)}
    select to_json(invoice) as invoice, null as voucher from open_invoice invoice
    where id not in (select invoice_id from pair)
    union all
    select null, to_json(voucher) from (
      select ${voucherFields} from deal where id in (select unnest("voucherIds") from open_invoice)
      union all
      select ${voucherFields} from (
        select *, row_number() over (partition by "partnerId" is null, date_trunc('month', day) order by worth desc) as place
        from single where id not in (select voucher_id from pair)
      ) single
      where worth in (select abs(net::bigint) from open_invoice union select abs(net::bigint + tax::bigint) from open_invoice)
        or "partnerId" in (select "partnerId" from open_invoice) or ("partnerId" is null and (place <= ${largest} or shares is not null))
    ) voucher where exists (select from open_invoice)`)
  const invoices = rows.flatMap(({ invoice }) => invoice ?? [])
  const links = invoices.flatMap(({ id: invoiceId, voucherIds }) =>
    voucherIds.map((voucherId) => ({ invoiceId, voucherId })),
  )
  const vouchers = rows.flatMap(({ voucher }) => (voucher ? toVoucher(voucher) : []))
  const [old, own] = [true, false].map((isOld) => invoices.filter((row) => row.isOld === isOld).map(toInvoice))
  return withOldInvoices(dealsOf({ invoices: own ?? [], vouchers, links }), old ?? [])
}

interface PaperRow extends Record<string, unknown> {
  invoice: InvoiceRow | null
  voucher: VoucherRow | null
}

interface InvoiceRow {
  id: string
  day: Day
  partnerId: string | null
  unbookedOn: Day | null
  unbookedAt: number | null
  isSale: boolean
  isSpecial: boolean
  isOld: boolean
  identifier: string
  partner: string
  net: string
  tax: string
  amount: string
  shares: { rate: string | number; amount: string; tax: string }[]
  voucherIds: string[]
}

/** As the register keeps them, amounts of shares are decimal text and rates percentages. */
const toInvoice = ({ net, tax, amount, shares, isOld: _, ...invoice }: InvoiceRow): KnownInvoice => ({
  ...invoice,
  net: BigInt(net),
  tax: BigInt(tax),
  amount: BigInt(amount),
  shares: shares.map((share) => ({
    rate: Number(share.rate) / 100,
    net: toCents(Number(share.amount).toFixed(2)),
    tax: toCents(Number(share.tax).toFixed(2)),
  })),
})

/** `open_invoice`: those without a posted voucher that says the same of the same months. */
function invoicesOf(accounts: TradeAccounts, wanted: Wanted): SQL {
  const { start, end, since, linkedSince } = wanted
  const isSale = accounts.direction === 'output'
  return sql`invoice as materialized (
      select * from business_vat_invoices
      where direction = ${accounts.direction} and status <> 'void' and issue_date between ${linkedSince} and ${end}
        and (issue_date >= ${oldSince(wanted)} or id in (select invoice_id from ${invoiceLinks}))
        and (${isSale} or invoice_type = 'vat_special')
    ), link as materialized (
      select invoice.id as invoice_id, invoice.issue_date, invoice.amount_excl_tax, invoice.tax_amount,
        entry.id as entry_id, entry.entry_date as day, exists (
          select from journal_entries reversal where reversal.reverses_entry_id = entry.id and reversal.status = 'posted'
            and reversal.entry_date <= ${end}
        ) as is_reversed
      from invoice join ${invoiceLinks} on link.invoice_id = invoice.id
      join journal_entries entry on entry.id = link.entry_id and entry.status = 'posted' and entry.entry_date <= ${end}
    ), booking as (
      select invoice_id, array_agg(entry_id) as ids, bool_or(is_plain) as is_plain from (
        select invoice_id, entry_id, is_settled and voucher.tax = deal.tax and (not ${isSale} or voucher.net = deal.net) as is_plain
        from (
          select invoice_id, entry_id, sum(amount_excl_tax) over voucher as net, sum(tax_amount) over voucher as tax,
            bool_and((issue_date < ${start}) = (day < ${start}) and not is_reversed) over voucher as is_settled
          from link window voucher as (partition by entry_id)
        ) deal
        cross join lateral (
          select ${worth(accounts)} from journal_entry_lines line where is_settled and line.entry_id = deal.entry_id
        ) voucher
      ) link
      group by invoice_id
    ), open_invoice as materialized (
      select invoice.id, invoice.issue_date as day, invoice.partner_id as "partnerId", invoice.unbooked_on as "unbookedOn",
        extract(epoch from invoice.unbooked_at)::float as "unbookedAt",
        ${isSale}::boolean as "isSale", invoice.invoice_type = 'vat_special' as "isSpecial", invoice.issue_date < ${since} and invoice.id not in (select invoice_id from ${invoiceLinks}) as "isOld", concat_ws('-', nullif(invoice.invoice_code, ''), invoice.invoice_number) as identifier,
        case when ${isSale} then invoice.buyer_name else invoice.seller_name end as partner,
        case when ${isSale} then invoice.amount_excl_tax else 0 end::text as net, invoice.tax_amount::text as tax,
        invoice.amount_incl_tax::text as amount,
        coalesce(invoice.rates, jsonb_build_array(jsonb_build_object('rate', invoice.tax_rate,
          'amount', (invoice.amount_excl_tax / 100.0)::text, 'tax', (invoice.tax_amount / 100.0)::text))) as shares,
        coalesce(booking.ids, '{}') as "voucherIds"
      from invoice left join booking on booking.invoice_id = invoice.id
      where booking.is_plain is not true
    )`
}

export interface VoucherRow extends Record<string, unknown> {
  id: string
  day: Day
  number: string
  description: string
  partnerId: string | null
  shares: { partnerId: string; amount: string }[] | null
  reversesId: string | null
  postedAt: number
  net: string
  tax: string
  amount: string
}

/** The partner of a voucher whose lines, called `line`, name no other one. */
export const solePartner = sql`case when min(line.partner_id::text) = max(line.partner_id::text) then max(line.partner_id::text)::uuid end`

/** A voucher, called `entry`, grouped from its lines; and the same as `toVoucher` reads it. */
export const voucherColumns = sql`entry.id, entry.entry_date as day, entry.entry_number as number, entry.description,
  entry.total_debit as amount, entry.reverses_entry_id as "reversesId",
  coalesce(extract(epoch from entry.posted_at), 0)::float as "postedAt",
  ${solePartner} as "partnerId",
  case when min(line.partner_id::text) <> max(line.partner_id::text) then (
    select json_agg(share) from (
      select own.partner_id as "partnerId", greatest(sum(own.debit), sum(own.credit))::text as amount
      from journal_entry_lines own where own.entry_id = entry.id and own.partner_id is not null group by 1
    ) share
  ) end as shares`
export const voucherFields = sql`id, day, number, description, "partnerId", shares, "reversesId", "postedAt", net::text, tax::text, amount::text`

export const toVoucher = ({ net, tax, amount, shares, ...voucher }: VoucherRow): KnownVoucher => ({
  ...voucher,
  shares: shares?.map((share) => ({ ...share, amount: BigInt(share.amount) })) ?? null,
  net: BigInt(net),
  tax: BigInt(tax),
  amount: BigInt(amount),
})

/** `deal`: the vouchers that say something of a deal; `single`: those without an invoice. */
const vouchersOf = (accounts: TradeAccounts, { since, end, continued = [] }: Wanted): SQL => sql`deal as materialized (
      select ${voucherColumns}, ${worth(accounts)}
      from journal_entries entry join journal_entry_lines line on line.entry_id = entry.id
      where exists (select from open_invoice) and entry.status = 'posted' and entry.voucher_type = 'general'
        and entry.entry_date between ${since} and ${end}
      group by entry.workspace_id, entry.id
      having ${isDeal(accounts)}
    ), single as materialized (
      select *, abs(net + tax) as worth from deal
      where (net <> 0 or tax <> 0) and id not in (select entry_id from ${invoiceLinks}) and not id = ${ids(continued)}
    )`

/**
 * `pair`: invoices and vouchers typed by hand, of the same partner, amounts and side of the first day, which change nothing.
 * There are thousands of them in the books of some companies.
 */
const pairsOf = ({ start }: Wanted): SQL => {
  const inOrder = sql`row_number() over (partition by "partnerId", net::bigint + tax::bigint, day < ${start} order by day, id) as place`
  return sql`pair as materialized (
      select invoice.id as invoice_id, voucher.id as voucher_id
      from (
        select *, ${inOrder} from open_invoice where "voucherIds" = '{}' and not "isOld" and "unbookedOn" is null and "partnerId" is not null
      ) invoice
      join (
        select *, ${inOrder} from single
        where "reversesId" is null and id not in (select "reversesId" from single where "reversesId" is not null)
      ) voucher
        on voucher."partnerId" = invoice."partnerId" and voucher.place = invoice.place
          and voucher.net + voucher.tax = invoice.net::bigint + invoice.tax::bigint and voucher.tax = invoice.tax::bigint
          and (voucher.day < ${start}) = (invoice.day < ${start}) and abs(voucher.day - invoice.day) < 366
    )`
}

/** Of those that name nobody, the largest of each month: only they can stand for invoices of other amounts. */
const largest = 50
