import { sql } from 'drizzle-orm'
import {
  AccountCodes,
  codePattern,
  isBought,
  type PartRole,
  plays,
  playsPart,
} from '#domain/bookkeeping/chart-roles.ts'
import { addDays, addMonths, type Day, firstOfMonth, monthOf, monthsBetween } from '#domain/dates.ts'
import { type AccountSums, type Books, type Range, sumsIn } from '#domain/ledgers/books.ts'
import { type Cents, notBelowZero, sumOf } from '#domain/money.ts'
import { beyondBooks, isReturn } from '#domain/tax/deals.ts'
import type { Db } from '../../core/database/database.ts'
import { taxOnPurchases, taxOnPurchasesByMonth, taxOnReturns, withoutReversals } from '../../ledgers/index.ts'
import { generalMonths } from '../calendar/company.ts'
import type { MainlandCompany } from '../company.ts'
import { amountIn, earlierReturns } from '../confirmed-returns.ts'
import { idsOf, type KnownDeal, openDeals, type TradeAccounts } from '../deals.ts'
import { areNotIn, comparableSince, daysBeforeBooks, isAfterOldBooks } from '../sales.ts'
import { outputAccounts } from './output-accounts.ts'
import { outputTaxByMonth } from './output-tax.ts'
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

async function bookedTax(db: Db, books: Books, days: Range): Promise<InputTax> {
  const taxes = await taxAccounts(db, books, days)
  const own = partOf(taxes, 'inputTax')
  if (own.length === 0 && partOf(taxes, 'inputTaxTransferredOut').length === 0)
    return { input: await taxOnPurchases(db, days), out: await taxOnReturns(db, days) }
  const { returned, waiting } = await takenOff(db, own, partOf(taxes, 'waitingInputTax'), days)
  return {
    input: own.length > 0 ? sumOf(own.map(({ debit }) => debit)) - waiting : await taxOnPurchases(db, days),
    out: sumOf([...partOf(taxes, 'inputTaxTransferredOut').map(({ credit }) => credit), returned]),
  }
}

interface TakenOff {
  /** Together with what was bought, such as for a red invoice. */
  returned: Cents
  /** Back to what waits for certification. */
  waiting: Cents
}

/** What was taken off the input tax itself. */
async function takenOff(
  db: Db,
  own: readonly AccountSums[],
  waiting: readonly AccountSums[],
  { start, end }: Range,
): Promise<TakenOff> {
  if (own.every(({ credit }) => credit === 0n)) return { returned: 0n, waiting: 0n }
  const { rows } = await db.execute<Record<keyof TakenOff, string>>(sql`
    select coalesce(sum(credit) filter (where "isReturn"), 0)::text as returned,
      coalesce(sum(least(credit, coalesce(waiting, 0))) filter (where not "isReturn"), 0)::text as waiting
    from (
      select sum(line.credit) filter (where ${isOn(own)}) as credit, sum(line.debit) filter (where ${isOn(waiting)}) as waiting,
        bool_or(account.code !~ ${codePattern('taxes')}) as "isReturn"
      from journal_entries entry join journal_entry_lines line on line.entry_id = entry.id
      join accounts account on account.id = line.account_id
      where entry.entry_date between ${start} and ${end} and entry.status = 'posted' and entry.reverses_entry_id is null
      group by entry.id
    ) voucher where credit > 0`)
  return { returned: BigInt(rows[0]?.returned ?? 0), waiting: BigInt(rows[0]?.waiting ?? 0) }
}

const isOn = (accounts: readonly AccountSums[]) => sql`line.account_id = any(${sql.param(idsOf(accounts))}::uuid[])`

/** The accounts on which the tax of a purchase stands, also while it waits for its invoice to be certified. */
function purchaseAccounts(sums: readonly AccountSums[]): TradeAccounts {
  const taxes = sums.filter((account) => plays(account, 'taxes'))
  const parts = (['inputTax', 'waitingInputTax', 'inputTaxTransferredOut'] as const).flatMap((role) =>
    partOf(taxes, role),
  )
  const shared = { direction: 'input', income: [], given: [], advances: [], taxes: idsOf(taxes) } as const
  return parts.length > 0
    ? { ...shared, tax: idsOf(parts) }
    : { ...shared, tax: idsOf(taxes), beside: idsOf(sums.filter(isBought)) }
}

/** Since when purchases count: not from before the company became a general taxpayer. */
async function deductibleSince(db: Db, company: MainlandCompany, books: Books, days: Range): Promise<Day> {
  const since = comparableSince(books, days)
  const isGeneral = company.taxpayerType === 'general' ? await generalMonths(db, company) : () => true
  const lastOther = monthsBetween(monthOf(since), monthOf(days.start)).findLast((month) => !isGeneral(month))
  return lastOther ? addMonths(`${lastOther}-01`, 1) : since
}

export async function purchaseDeals(db: Db, company: MainlandCompany, books: Books, days: Range): Promise<KnownDeal[]> {
  const since = await deductibleSince(db, company, books, days)
  const { openingDay } = books
  // The return of the month in which old books ended takes its purchases from their invoices; earlier ones told of theirs.
  const isTakenOver = isAfterOldBooks(books, since)
  const linkedSince = openingDay && isTakenOver ? firstOfMonth(openingDay) : since
  return openDeals(db, purchaseAccounts(sumsIn(books, days)), { ...days, since, isTakenOver, linkedSince })
}

/** What old books may have told of these days is known from its invoices. */
async function boughtBeforeBooks(
  db: Db,
  books: Books,
  days: Range,
  deals: readonly KnownDeal[],
): Promise<{ isRed: boolean; tax: Cents }[]> {
  const before = daysBeforeBooks(books, days)
  if (!before) return []
  const { rows } = await db.execute<{ isRed: boolean; tax: string }>(sql`
    select i.tax_amount < 0 as "isRed", sum(i.tax_amount)::text as tax from business_vat_invoices i
    where i.direction = 'input' and i.invoice_type = 'vat_special' and i.status <> 'void'
      and i.issue_date between ${before.start} and ${before.end} and ${areNotIn(deals)}
    group by 1`)
  return rows.map(({ isRed, tax }) => ({ isRed, tax: BigInt(tax) }))
}

/** What was bought in these days, each deal counted once, with whichever of invoice and voucher came first. */
export async function inputTaxIn(db: Db, company: MainlandCompany, books: Books, days: Range): Promise<Figures> {
  const booked = await bookedTax(db, books, days)
  const deals = await purchaseDeals(db, company, books, days)
  const beyond = [
    ...deals.map((deal) => ({ isRed: isReturn(deal), tax: beyondBooks(deal, days).tax })),
    ...(await boughtBeforeBooks(db, books, days, deals)),
  ]
  const [red, blue] = [true, false].map((isRed) =>
    sumOf(beyond.filter((deal) => deal.isRed === isRed).map(({ tax }) => tax)),
  )
  const input = booked.input + (blue ?? 0n)
  // What is taken back in a later month lowers nothing there: it goes to what is transferred out.
  return {
    input_vat_total: notBelowZero(input),
    input_vat_transferred_out: booked.out - (red ?? 0n) + notBelowZero(-input),
  }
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
async function creditByVouchers(db: Db, books: Books, end: Day): Promise<Cents> {
  const entered = books.accounts.find((account) => account.code === AccountCodes.taxes)?.entered ?? 0n
  const days = { start: '0001-01-01', end }
  const bought = await taxOnPurchasesByMonth(db, days)
  const sold = await outputTaxByMonth(db, outputAccounts(sumsIn(books, days)), end)
  const months = [...new Set([...bought.keys(), ...sold.keys()])].sort()
  return months.reduce(
    (credit, month) => notBelowZero(credit + (bought.get(month) ?? 0n) - (sold.get(month) ?? 0n)),
    notBelowZero(entered),
  )
}
