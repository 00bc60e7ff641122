/*
 * Reads output tax from posted general vouchers: as sums by month, by the rate charged, or as
 * sales that show no tax. Each query first folds the lines of an entry into one net amount and one
 * tax, and keeps the entries that isDeal accepts. Where net and tax reveal a rate, the database
 * adds them up; other vouchers are handed over as lists of amounts for shownRates to split.
 */
import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { Range } from '#domain/ledgers/books.ts'
import { type Cents, toCents } from '#domain/money.ts'
import { withoutCorrected } from '#domain/tax/forgotten-tax.ts'
import { type RatedSale, shownRates } from '#domain/tax/shown-rates.ts'
import { invoiceLinks } from '../../banking/index.ts'
import type { Db } from '../../core/database/database.ts'
import { plannedAnew } from '../../core/database/query-plans.ts'
import {
  isDeal,
  type KnownVoucher,
  type TradeAccounts,
  toVoucher,
  type VoucherRow,
  voucherColumns,
  voucherFields,
  worth,
} from '../deals.ts'

/** Text of amounts and rates, as the database has them. */
interface MixedVoucher {
  /**
   * Cents as credit less debit, so an amount taken back is negative.
   */
  sales: string[]
  taxes: string[]
  /**
   * Unlike the lists above, net and tax are decimal text and not cents. The rate is a fraction: 13
   * percent arrives as 0.13.
   */
  invoiced: { rate: number; net: string; tax: string }[]
}

interface Row {
  isIncome: boolean
  /**
   * Null marks a row whose sums are placeholders of '0' and whose amounts are in `mixed`.
   */
  rate: string | null
  net: string
  tax: string
  /** Of vouchers that show no single rate. */
  mixed: MixedVoucher[] | null
}

/** A sale, or what was sold or given away without being income, such as a machine or samples. */
export interface BookedSale extends RatedSale {
  isIncome: boolean
}

/** The same as a sum for each month. */
export async function outputTaxByMonth(db: Db, accounts: TradeAccounts, end: Day): Promise<Map<string, Cents>> {
  // There is no first day: everything up to and including `end` counts. A month in which no
  // voucher bears tax has no key, so callers have to take a missing one as zero.
  const { rows } = await db.execute<{ month: string; tax: string }>(sql`${plannedAnew}
    select to_char(day, 'YYYY-MM') as month, sum(tax)::text as tax from (
      select entry.entry_date as day, ${worth(accounts)}
      from journal_entries entry join journal_entry_lines line on line.entry_id = entry.id
      where entry.status = 'posted' and entry.voucher_type = 'general' and entry.entry_date <= ${end}
      group by entry.workspace_id, entry.id having ${isDeal(accounts)}
    ) voucher where tax <> 0 group by 1`)
  return new Map(rows.map(({ month, tax }) => [month, BigInt(tax)]))
}

interface Rates {
  /**
   * The order matters: where several rates fit a voucher, the first one listed is taken.
   */
  rates: readonly number[]
  usual: number
}

/** The output tax in the books of these days, by the rate at which it was charged. */
export async function bookedOutputTax(
  db: Db,
  accounts: TradeAccounts,
  { start, end }: Range,
  rates: Rates,
): Promise<BookedSale[]> {
  const on = (accountIds: readonly string[]) => sql`line.account_id = any(${sql.param(accountIds)}::uuid[])`
  const amountsOn = (accountIds: readonly string[]) =>
    sql`array(select (line.credit - line.debit)::text from journal_entry_lines line
      where line.entry_id = rated.id and ${on(accountIds)} order by line_order)`
  // A rate fits if net times rate, rounded, is within 5 cents of the tax. A net of 10000 with a
  // tax of 1303 fits 0.13, as 1300 is 3 away. Below 100 cents of tax the match must be exact: for
  // a net of 100 and a tax of 13, a margin of 5 would also let 0.09 pass. Vouchers that fit no
  // rate are gathered in `mixed`, one row for income and one for the rest.
  const { rows } = await db.execute<Row & Record<string, unknown>>(sql`${plannedAnew}
    with voucher as materialized (
      select entry.id, bool_or(${on(accounts.income)}) as "isIncome", ${worth(accounts)}
      from journal_entries entry join journal_entry_lines line on line.entry_id = entry.id
      where entry.status = 'posted' and entry.voucher_type = 'general' and entry.entry_date between ${start} and ${end}
      group by entry.workspace_id, entry.id having ${isDeal(accounts)}
    ), rated as materialized (
      select voucher.*, shown.rate from voucher left join lateral (
        select rate from unnest(${sql.param(rates.rates.map(String))}::numeric[]) with ordinality option (rate, place)
        where abs(round(voucher.net * rate) - voucher.tax) <= case when abs(voucher.tax) < 100 then 0 else 5 end
        order by place limit 1
      ) shown on true
      where tax <> 0
    )
    select "isIncome", rate::text, sum(net)::text as net, sum(tax)::text as tax, null as mixed
    from rated where rate is not null group by 1, 2
    union all
    select "isIncome", null, '0', '0', json_agg(json_build_object(
      'sales', ${amountsOn([...accounts.income, ...accounts.given, ...accounts.advances])}, 'taxes', ${amountsOn([...accounts.tax, ...(accounts.simplified ?? [])])},
      'invoiced', ${sharesOfVoucher}))
    from rated where rate is null group by 1`)
  // Whether it was income is put back on each sale, since one mixed row can give several sales.
  return rows.flatMap(({ isIncome, ...row }) => salesOf(row, rates).map((sale) => ({ ...sale, isIncome })))
}

function salesOf({ rate, net, tax, mixed }: Omit<Row, 'isIncome'>, rates: Rates): RatedSale[] {
  // A rate found by the database needs no splitting: its row is already the sum of all vouchers at
  // that rate.
  if (rate !== null) return [{ rate: Number(rate), net: BigInt(net), tax: BigInt(tax) }]
  return (mixed ?? []).flatMap(({ sales, taxes, invoiced }) =>
    shownRates(
      {
        sales: sales.map(BigInt),
        taxes: taxes.map(BigInt),
        invoiced: invoiced.map((share) => ({ rate: share.rate, net: toCents(share.net), tax: toCents(share.tax) })),
      },
      rates,
    ),
  )
}

/** What the invoices of a voucher, called `rated`, hold at each rate. */
const sharesOfVoucher = sql`(
  select coalesce(json_agg(share), '[]') from (
    select (coalesce(share.rate::numeric, invoice.tax_rate) / 100)::float as rate,
      coalesce(share.amount, round(invoice.amount_excl_tax / 100.0, 2)::text) as net,
      coalesce(share.tax, round(invoice.tax_amount / 100.0, 2)::text) as tax
    from ${invoiceLinks}
    join business_vat_invoices invoice on invoice.id = link.invoice_id and invoice.status <> 'void'
    left join lateral jsonb_to_recordset(invoice.rates) share (rate text, amount text, tax text) on true
    where link.entry_id = rated.id
  ) share)`

/** Vouchers of these days that tell of a sale and neither of its tax nor of an invoice, the largest first. */
export async function untaxedSales(
  db: Db,
  accounts: TradeAccounts,
  { start, end }: Range,
  rates: readonly number[],
): Promise<KnownVoucher[]> {
  // Finds two kinds of vouchers. One has a net above zero, no tax and no linked invoice; the other
  // only moves tax out of a sale booked before, such as a net of -1300 with a tax of 1300.
  // Reversals and vouchers that were taken back are left out.
  const { rows } = await db.execute<VoucherRow>(sql`${plannedAnew}
    with sale as materialized (
      select ${voucherColumns}, ${worth(accounts)}
      from journal_entries entry join journal_entry_lines line on line.entry_id = entry.id
      where entry.status = 'posted' and entry.voucher_type = 'general' and entry.entry_date between ${start} and ${end}
        and entry.reverses_entry_id is null
      group by entry.workspace_id, entry.id having ${isDeal(accounts)}
    )
    select ${voucherFields} from sale
    where not is_taken_back(id)
      and (tax = 0 and net > 0 and id not in (select entry_id from ${invoiceLinks}) or tax > 0 and net = -tax)
    order by net desc, id`)
  const vouchers = rows.map(toVoucher)
  // The sign of the net tells the two kinds apart, as a correction's net is the negative of its
  // tax. Corrections are not returned themselves; they serve to drop the sales whose tax they made
  // up for.
  const [sales, corrections] = [true, false].map((isSale) => vouchers.filter(({ net }) => net > 0n === isSale))
  return withoutCorrected(sales ?? [], { corrections: corrections ?? [], rates })
}
