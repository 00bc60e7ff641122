import { sql } from 'drizzle-orm'
import { addDays, type Day, firstOfYear, yearOf } from '#domain/dates.ts'
import { type AccountSums, type Books, sumsIn } from '#domain/ledgers/books.ts'
import { incomeFigures } from '#domain/ledgers/statements/sheets.ts'
import { type Cents, larger, sumOf } from '#domain/money.ts'
import { businessVatInvoices } from '../banking/tables.ts'
import type { Db } from '../core/database/database.ts'
import { readBooks } from '../ledgers/index.ts'

export interface InvoicedSales {
  /** As a fraction. */
  rate: string
  isSpecial: boolean
  sales: Cents
  tax: Cents
}

export interface Sales {
  /** Without tax. */
  total: Cents
  /** On the invoices that were issued in these months. */
  invoiced: InvoicedSales[]
  /** What the total has beyond those invoices, below zero where they were counted earlier; it takes the company's rate. */
  others: Cents
}

interface Months {
  /** The first day of the first month. */
  start: Day
  /** The last day of the last one. */
  end: Day
}

/**
 * From when on vouchers and invoices can be compared: not before the books began, unless the income of that year came
 * along with the opening balances.
 */
function comparableSince({ openingDay }: Books, { start, end }: Months, sums: readonly AccountSums[]): Day {
  if (!openingDay || openingDay < start || openingDay > end) return start
  return sums.some(({ earnedBefore }) => earnedBefore) ? firstOfYear(openingDay) : addDays(openingDay, 1)
}

/** The same deals as vouchers and as invoices tell them. */
interface Counts {
  booked: Cents
  invoiced: Cents
}

/**
 * What these months add. Some deals are invoiced before they are booked, some never: added up since January of the year
 * before, the larger of both counts, and the months have what that has grown by.
 */
export const grownBy = (months: Counts, before: Counts): Cents =>
  larger(before.booked + months.booked, before.invoiced + months.invoiced) - larger(before.booked, before.invoiced)

/** What was sold in these months. */
export async function salesIn(db: Db, months: Months): Promise<Sales> {
  const before = { start: `${yearOf(months.start) - 1}-01-01`, end: addDays(months.start, -1) }
  const books = await readBooks(db, [before, months])
  const [sumsBefore, sums] = [sumsIn(books, before), sumsIn(books, months)]
  const earlier = await invoicedSales(db, { ...before, start: comparableSince(books, before, sumsBefore) })
  const invoiced = await invoicedSales(db, months)
  const total = grownBy(
    { booked: incomeFigures(sums).revenue, invoiced: sumOfSales(invoiced) },
    { booked: incomeFigures(sumsBefore).revenue, invoiced: sumOfSales(earlier) },
  )
  return { total, invoiced, others: total - sumOfSales(invoiced) }
}

export const sumOfSales = (sold: readonly InvoicedSales[]): Cents => sumOf(sold.map(({ sales }) => sales))

/** By rate and kind of invoice. Red ones take back what they reverse. */
async function invoicedSales(db: Db, { start, end }: Months): Promise<InvoicedSales[]> {
  const { rows } = await db.execute<{ rate: string; isSpecial: boolean; sales: string; tax: string }>(sql`
    select trim_scale(coalesce(share.rate::numeric, i.tax_rate) / 100)::text as rate,
      i.invoice_type = 'vat_special' as "isSpecial",
      sum(coalesce((share.amount::numeric * 100)::bigint, i.amount_excl_tax))::text as sales,
      sum(coalesce((share.tax::numeric * 100)::bigint, i.tax_amount))::text as tax
    from ${businessVatInvoices} i
    left join lateral jsonb_to_recordset(i.rates) share (rate text, amount text, tax text) on true
    where i.direction = 'output' and i.status <> 'void' and i.issue_date between ${start} and ${end}
    group by 1, 2 order by 1 desc, 2 desc`)
  return rows.map((row) => ({ ...row, sales: BigInt(row.sales), tax: BigInt(row.tax) }))
}
