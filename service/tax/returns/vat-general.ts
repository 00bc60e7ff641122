import { sql } from 'drizzle-orm'
import type { AccountSums } from '#domain/ledgers/books.ts'
import { type Cents, notBelowZero, sumOf } from '#domain/money.ts'
import { fillReturn, returnLines } from '#domain/tax/returns/lines.ts'
import { taxBy } from '#domain/tax/rules.ts'
import { businessVatInvoices } from '../../banking/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { accountSums, taxOnPurchases, withoutReversals } from '../../ledgers/index.ts'
import { vatFacts } from '../facts.ts'
import { taxRuleFor } from '../rules.ts'
import { salesIn } from '../sales.ts'
import { amountIn, earlierReturns } from './earlier.ts'
import type { Figures, ReturnDays, ReturnKind } from './kind.ts'

const taxpayerType = 'general'

/** The form has a line for each ordinary rate. */
const outputLineOf = (rate: number): string | undefined => {
  const field = `output_vat_${Math.round(rate * 100)}`
  return returnLines.vat_general.find((line) => line.field === field)?.field
}

async function outputTax(db: Db, company: Parameters<ReturnKind['read']>[1], days: ReturnDays): Promise<Figures> {
  const { total, invoiced, others } = await salesIn(db, days)
  const facts = vatFacts(company, { taxpayerType, sales: total, months: 1 })
  const { calculation } = await taxRuleFor(db, 'vat', { facts, day: days.end })
  const taxes = [
    ...invoiced.map(({ rate, sales, tax }) => ({ rate: Number(rate), sales, tax })),
    { rate: calculation.rate, sales: others, tax: taxBy(calculation, others) },
  ]
  const figures: Record<string, Cents> = { sales_amount_total: total }
  const add = (field: string, amount: Cents) => {
    figures[field] = (figures[field] ?? 0n) + amount
  }
  for (const { rate, sales, tax } of taxes) {
    const line = outputLineOf(rate)
    if (line) add(line, tax)
    else if (rate > 0) {
      add('other_rate_sales', sales)
      add('other_rate_tax', tax)
    }
  }
  return figures
}

const isTax = ({ code }: AccountSums): boolean => code.startsWith('2221')
const named =
  (name: RegExp) =>
  ({ purposes }: AccountSums): boolean =>
    purposes.some((purpose) => name.test(purpose))

/** A red invoice doesn't lower the input tax: it goes to what is transferred out. */
async function inputTaxOnInvoices(db: Db, { start, end }: ReturnDays): Promise<{ input: Cents; out: Cents }> {
  const { rows } = await db.execute<{ input: string; out: string }>(sql`
    select coalesce(sum(greatest(tax_amount, 0)), 0)::text as input, coalesce(sum(greatest(-tax_amount, 0)), 0)::text as out
    from ${businessVatInvoices}
    where direction = 'input' and invoice_type = 'vat_special' and status <> 'void' and issue_date between ${start} and ${end}`)
  return { input: BigInt(rows[0]?.input ?? 0), out: BigInt(rows[0]?.out ?? 0) }
}

/** What was booked as input tax; where nothing was, what the month's special invoices bear. */
async function inputTax(db: Db, taxes: readonly AccountSums[], days: ReturnDays): Promise<Figures> {
  const own = taxes.filter(named(/^(?!待).*进项税额$/))
  const booked = own.length > 0 ? sumOf(own.map(({ debit }) => debit)) : await taxOnPurchases(db, days)
  const transferredOut = sumOf(taxes.filter(named(/进项税额转出/)).map(({ credit }) => credit))
  const { input, out } =
    own.length > 0 || booked !== 0n ? { input: booked, out: transferredOut } : await inputTaxOnInvoices(db, days)
  // What is taken back in a later month lowers nothing there: it goes to what is transferred out.
  return { input_vat_total: notBelowZero(input), input_vat_transferred_out: out + notBelowZero(-input) }
}

/** What the last return carried on; without one, the debit balance with which the month began. */
async function creditBefore(db: Db, taxes: readonly AccountSums[], { year, number }: ReturnDays): Promise<Cents> {
  const last = number === 1 ? { year: year - 1, month: 12 } : { year, month: number - 1 }
  const returns = await earlierReturns(db, 'vat_general', { year: last.year, before: last.month + 1 })
  const data = returns.get(last.month)
  if (data) return amountIn(data, 'current_period_credit')
  const ofVat = taxes.filter(({ purposes }) => purposes[0] === '应交增值税')
  const balance = sumOf((ofVat.length > 0 ? ofVat : taxes).map(({ opening }) => opening))
  return notBelowZero(balance)
}

export const vatGeneral: ReturnKind = {
  async read(db, company, days) {
    const taxes = await withoutReversals(db, (await accountSums(db, days)).filter(isTax), days)
    return {
      ...(await outputTax(db, company, days)),
      ...(await inputTax(db, taxes, days)),
      prior_period_credit: await creditBefore(db, taxes, days),
      tax_prepaid: sumOf(taxes.filter(named(/^(预交增值税|已交税金)$/)).map(({ debit }) => debit)),
    }
  },
  async assess(db, company, days, figures) {
    const lines = fillReturn(returnLines.vat_general, { figures, rates: {} })
    const facts = vatFacts(company, { taxpayerType, sales: lines.sales_amount_total ?? 0n, months: 1 })
    return { lines, rates: {}, rule: await taxRuleFor(db, 'vat', { facts, day: days.end }) }
  },
}
