/*
 * Sums up the register for a range of dates in three ways: per direction, per month and per tax
 * rate. The three queries read the same filtered set of invoices and add up in the database, in
 * cents. The sums arrive as text and become decimals only when the answer is put together.
 */
import { sql } from 'drizzle-orm'
import type { BusinessVatInvoiceStatistics, InvoiceTotals } from '#domain/banking/invoices/api.ts'
import type { InvoiceDirection } from '#domain/banking/invoices/invoice.ts'
import type { Day } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import type { Db } from '../../core/database/database.ts'

/**
 * Shared by the three queries, though the monthly one selects neither count nor amount. Sums are
 * strings because the driver returns such large numbers as text.
 */
interface Row extends Record<string, unknown> {
  count: number
  amount: string
  tax: string
  total: string
}
/**
 * Goes through BigInt, so no digits are lost: "113000" becomes 1130.00.
 */
const amountIn = (cents: string): string => toDecimal(BigInt(cents))

/** Reversed invoices and the red ones that take them back both count, and cancel out. */
export async function statisticsOf(
  db: Db,
  { date_from: from = '0001-01-01', date_to: until = '9999-12-31' }: { date_from?: Day; date_to?: Day },
): Promise<BusinessVatInvoiceStatistics> {
  // A fragment and not a query of its own: each statement below embeds it, under the alias
  // invoice. Both dates are included.
  const invoices = sql`(select * from business_vat_invoices
    where status <> 'void' and issue_date between ${from} and ${until}) invoice`
  // A direction without invoices gives no row and so is absent from the summary.
  const totals = await db.execute<Row & { direction: InvoiceDirection }>(sql`
    select direction, count(*)::int as count, sum(amount_excl_tax) as amount, sum(tax_amount) as tax,
      sum(amount_incl_tax) as total
    from ${invoices} group by direction`)
  // Twelve months counted back from the newest invoice in the range, not from today: if that is of
  // 18 December 2026, the trend begins on 1 January 2026. Months without invoices are left out.
  const months = await db.execute<Row & { month: string; direction: InvoiceDirection }>(sql`
    select to_char(issue_date, 'YYYY-MM') as month, direction, sum(amount_incl_tax) as total, sum(tax_amount) as tax
    from ${invoices}
    where issue_date >= (select date_trunc('month', max(issue_date)) - interval '11 months' from ${invoices})
    group by 1, 2 order by 1 desc, 2 desc`)
  // An invoice with several rates is split into its shares and counts once under each, so these
  // counts can exceed the number of invoices. Shares are stored as decimals, hence the factor of
  // 100 to match the cents of the other branch. trim_scale turns 13.00 into 13.
  const rates = await db.execute<Row & { rate: string }>(sql`
    select trim_scale(share.rate)::text as rate, count(*)::int as count, sum(share.amount) as amount, sum(share.tax) as tax
    from ${invoices} cross join lateral (
      select tax_rate as rate, amount_excl_tax as amount, tax_amount as tax where rates is null
      union all
      select (part ->> 'rate')::numeric, ((part ->> 'amount')::numeric * 100)::bigint, ((part ->> 'tax')::numeric * 100)::bigint
      from jsonb_array_elements(rates) part
    ) share group by share.rate order by share.rate desc`)
  const summary = totals.rows.map(({ direction, count, amount, tax, total }): [InvoiceDirection, InvoiceTotals] => [
    direction,
    { count, total_excl_tax: amountIn(amount), total_tax: amountIn(tax), total_incl_tax: amountIn(total) },
  ])
  return {
    summary: Object.fromEntries(summary),
    trend: months.rows.map(({ month, direction, total, tax }) => ({
      month,
      direction,
      total_incl_tax: amountIn(total),
      total_tax: amountIn(tax),
    })),
    tax_rate_distribution: rates.rows.map(({ rate, count, amount, tax }) => ({
      tax_rate: rate,
      count,
      total_excl_tax: amountIn(amount),
      total_tax: amountIn(tax),
    })),
  }
}
