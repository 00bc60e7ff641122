import { type SQL, sql } from 'drizzle-orm'
import { plays, playsPart } from '#domain/bookkeeping/chart-roles.ts'
import { addDays, type Day, yearOf } from '#domain/dates.ts'
import { type AccountSums, type Books, type Range, sumsIn } from '#domain/ledgers/books.ts'
import { incomeAccounts, incomeFigures } from '#domain/ledgers/statements/sheets.ts'
import { type Cents, sumOf } from '#domain/money.ts'
import { beyondBooks } from '#domain/tax/deals.ts'
import { invoiceLinks } from '../banking/index.ts'
import { businessVatInvoices } from '../banking/tables.ts'
import type { Db } from '../core/database/database.ts'
import { readBooks } from '../ledgers/index.ts'
import { idsOf, type KnownDeal, openDeals, type TradeAccounts } from './deals.ts'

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
  deals: KnownDeal[]
}

/** By their names, accounts for other taxes than that on sales. */
const otherTaxes = ['inputTax', 'waitingInputTax', 'inputTaxTransferredOut', 'withheldTax'] as const

/** The accounts on which a sale stands. Where none is for output tax alone, it is kept with other taxes. */
export function saleAccounts(sums: readonly AccountSums[]): TradeAccounts {
  const income = idsOf(incomeAccounts(sums)('revenue'))
  const taxes = sums.filter((account) => plays(account, 'taxes'))
  const tax = idsOf(taxes.filter((account) => playsPart(account, 'outputTax')))
  const shared = { direction: 'output', income, given: [], advances: [], taxes: idsOf(taxes) } as const
  if (tax.length === 0) {
    const isOther = (account: AccountSums) => otherTaxes.some((part) => playsPart(account, part))
    return { ...shared, tax: idsOf(taxes.filter((account) => !isOther(account))), beside: income }
  }
  return { ...shared, tax, simplified: idsOf(sums.filter((account) => playsPart(account, 'simplifiedTax'))) }
}

const lastJanuary = (day: Day): Day => `${yearOf(day) - 1}-01-01`

/** Since when papers can be compared: whatever is older stands in other books, or is settled. */
export const comparableSince = ({ openingDay }: Books, { start }: Range): Day => {
  const january = lastJanuary(start)
  return openingDay && openingDay >= january ? addDays(openingDay, 1) : january
}

export function saleDeals(
  db: Db,
  books: Books,
  months: Range,
  accounts = saleAccounts(sumsIn(books, months)),
  continued: readonly string[] = [],
): Promise<KnownDeal[]> {
  const since = comparableSince(books, months)
  const isTakenOver = isAfterOldBooks(books, since)
  return openDeals(db, accounts, { ...months, since, isTakenOver, linkedSince: lastJanuary(months.start), continued })
}

/** Whether a day is the first that old books don't tell of. */
export const isAfterOldBooks = ({ openingDay }: Books, day: Day): boolean =>
  openingDay !== undefined && day === addDays(openingDay, 1)

/** What was sold in these months, each deal counted once. */
export async function salesIn(db: Db, months: Range): Promise<Sales> {
  const books = await readBooks(db, [months])
  const deals = await saleDeals(db, books, months)
  const total = await soldIn(db, books, months, deals)
  const invoiced = await invoicedSales(db, months)
  return { total, invoiced, others: total - sumOfSales(invoiced), deals }
}

export const soldIn = async (db: Db, books: Books, months: Range, deals: readonly KnownDeal[]): Promise<Cents> =>
  sumOf([
    incomeFigures(sumsIn(books, months)).revenue,
    sumOfSales(await soldBeforeBooks(db, books, months, deals)),
    ...deals.map((deal) => beyondBooks(deal, months).net),
  ])

/** The days of a range that only old books tell of. */
export function daysBeforeBooks({ openingDay }: Books, { start, end }: Range): Range | undefined {
  return openingDay && openingDay >= start ? { start, end: openingDay < end ? openingDay : end } : undefined
}

/**
 * What old books may have told of these months is known from its invoices, unless its income came along.
 */
export async function soldBeforeBooks(
  db: Db,
  books: Books,
  months: Range,
  deals: readonly KnownDeal[],
): Promise<InvoicedSales[]> {
  const days = daysBeforeBooks(books, months)
  if (!days || sumsIn(books, months).some(({ earnedBefore }) => earnedBefore)) return []
  return invoicedSales(db, days, areNotIn(deals))
}

/** Of an invoice, called `i`: those with a voucher in these books, or maybe with one, are deals like any other. */
export const areNotIn = (deals: readonly KnownDeal[]): SQL =>
  sql`i.id not in (select invoice_id from ${invoiceLinks}) and not i.id = any(${sql.param(idsOf(deals.flatMap(({ guessed }) => guessed)))}::uuid[])`

export const sumOfSales = (sold: readonly InvoicedSales[]): Cents => sumOf(sold.map(({ sales }) => sales))

/** By rate and kind of invoice. Red ones take back what they reverse. */
async function invoicedSales(db: Db, { start, end }: Range, only = sql`true`): Promise<InvoicedSales[]> {
  const { rows } = await db.execute<{ rate: string; isSpecial: boolean; sales: string; tax: string }>(sql`
    select trim_scale(coalesce(share.rate::numeric, i.tax_rate) / 100)::text as rate,
      i.invoice_type = 'vat_special' as "isSpecial",
      sum(coalesce((share.amount::numeric * 100)::bigint, i.amount_excl_tax))::text as sales,
      sum(coalesce((share.tax::numeric * 100)::bigint, i.tax_amount))::text as tax
    from ${businessVatInvoices} i
    left join lateral jsonb_to_recordset(i.rates) share (rate text, amount text, tax text) on true
    where i.direction = 'output' and i.status <> 'void' and i.issue_date between ${start} and ${end}
      and ${only}
    group by 1, 2 order by 1 desc, 2 desc`)
  return rows.map((row) => ({ ...row, sales: BigInt(row.sales), tax: BigInt(row.tax) }))
}
