import { sql } from 'drizzle-orm'
import { AccountCodes, type PartRole, plays, playsPart } from '#domain/bookkeeping/chart-roles.ts'
import { addDays, addMonths, type Day, monthOf, monthsBetween, yearOf } from '#domain/dates.ts'
import { type AccountSums, type Books, type Range, sumsIn } from '#domain/ledgers/books.ts'
import { type Cents, notBelowZero, sumOf } from '#domain/money.ts'
import { businessVatInvoices } from '../../banking/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { taxOnPurchases, taxOnPurchasesByMonth, taxOnSalesByMonth, withoutReversals } from '../../ledgers/index.ts'
import { generalMonths } from '../calendar/company.ts'
import type { MainlandCompany } from '../company.ts'
import { amountIn, earlierReturns } from '../confirmed-returns.ts'
import { grownBy } from '../sales.ts'
import type { Figures, ReturnDays } from './preparation.ts'

/** What was moved there, less what was taken back. */
export const taxAccounts = async (db: Db, books: Books, days: Range): Promise<AccountSums[]> =>
  withoutReversals(
    db,
    sumsIn(books, days).filter((account) => plays(account, 'taxes')),
    days,
  )

export const partOf = (taxes: readonly AccountSums[], role: PartRole): AccountSums[] =>
  taxes.filter((account) => playsPart(account, role))

interface InputTax {
  input: Cents
  /** Transferred out. */
  out: Cents
}

async function bookedTax(db: Db, books: Books, days: Range): Promise<InputTax & { waiting: Cents }> {
  const taxes = await taxAccounts(db, books, days)
  const own = partOf(taxes, 'inputTax')
  return {
    input: own.length > 0 ? sumOf(own.map(({ debit }) => debit)) : await taxOnPurchases(db, days),
    out: sumOf(partOf(taxes, 'inputTaxTransferredOut').map(({ credit }) => credit)),
    waiting: sumOf(partOf(taxes, 'waitingInputTax').map(({ debit, credit }) => debit - credit)),
  }
}

/** On special invoices. A red one doesn't lower the input tax: it goes to what is transferred out. */
async function invoicedTax(db: Db, { start, end }: Range): Promise<InputTax> {
  const { rows } = await db.execute<{ input: string; out: string }>(sql`
    select coalesce(sum(greatest(tax_amount, 0)), 0)::text as input, coalesce(sum(greatest(-tax_amount, 0)), 0)::text as out
    from ${businessVatInvoices}
    where direction = 'input' and invoice_type = 'vat_special' and status <> 'void' and issue_date between ${start} and ${end}`)
  return { input: BigInt(rows[0]?.input ?? 0), out: BigInt(rows[0]?.out ?? 0) }
}

/** The months before that count along: since January of the year before, as far as the company was a general taxpayer. */
export async function monthsBefore(db: Db, company: MainlandCompany, { start }: ReturnDays): Promise<Range> {
  const january = `${yearOf(start) - 1}-01-01`
  const isGeneral = company.taxpayerType === 'general' ? await generalMonths(db, company) : () => true
  const lastOther = monthsBetween(monthOf(january), monthOf(start)).findLast((month) => !isGeneral(month))
  return { start: lastOther ? addMonths(`${lastOther}-01`, 1) : january, end: addDays(start, -1) }
}

/** As vouchers and invoices together tell it. The books hold both ranges. */
export async function inputTaxIn(
  db: Db,
  books: Books,
  { before, days }: { before: Range; days: Range },
): Promise<Figures> {
  const { openingDay } = books
  const isCutShort = openingDay !== undefined && openingDay >= before.start
  const [booked, bookedBefore] = [await bookedTax(db, books, days), await bookedTax(db, books, before)]
  const [invoiced, invoicedBefore] = [
    await invoicedTax(db, days),
    await invoicedTax(db, isCutShort ? { ...before, start: addDays(openingDay, 1) } : before),
  ]
  // What the books let wait isn't deducted yet, though its invoice is there.
  const input = grownBy(
    { booked: booked.input, invoiced: invoiced.input - booked.waiting },
    { booked: bookedBefore.input, invoiced: invoicedBefore.input - bookedBefore.waiting },
  )
  const out = grownBy(
    { booked: booked.out, invoiced: invoiced.out },
    { booked: bookedBefore.out, invoiced: invoicedBefore.out },
  )
  // What is taken back in a later month lowers nothing there: it goes to what is transferred out.
  return { input_vat_total: notBelowZero(input), input_vat_transferred_out: out + notBelowZero(-input) }
}

/** What the last return carried on; without one, what the books had left when the month began. */
export async function creditBefore(db: Db, books: Books, { year, number, ...days }: ReturnDays): Promise<Cents> {
  const [last] = await earlierReturns(db, { form_type: 'vat_general', fiscal_year: year, period_number: number })
  if (last) return amountIn(last, 'current_period_credit')
  const ofVat = partOf(sumsIn(books, days), 'vat')
  if (ofVat.length > 0) return notBelowZero(sumOf(ofVat.map(({ opening }) => opening)))
  return creditByVouchers(db, books, addDays(days.start, -1))
}

/**
 * Where all taxes share an account, its balance holds others too, such as income tax paid in advance. So the credit is
 * told by what was bought and sold: a month that sells more uses it up, and pays the rest.
 */
async function creditByVouchers(db: Db, { accounts }: Books, end: Day): Promise<Cents> {
  const entered = accounts.find((account) => account.code === AccountCodes.taxes)?.entered ?? 0n
  const days = { start: '0001-01-01', end }
  const [bought, sold] = [await taxOnPurchasesByMonth(db, days), await taxOnSalesByMonth(db, days)]
  const months = [...new Set([...bought.keys(), ...sold.keys()])].sort()
  return months.reduce(
    (credit, month) => notBelowZero(credit + (bought.get(month) ?? 0n) - (sold.get(month) ?? 0n)),
    notBelowZero(entered),
  )
}
