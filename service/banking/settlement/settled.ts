/*
 * Reckons which payments settle which invoices, from dealings that arrive as JSON texts. Each of
 * the three exported functions goes through `inOwnThread` and starts with `parse`, which restores
 * the amounts as bigints and gives invoices and lines a comparable party. `pairedPayments` builds
 * on what records prove and proposes pairs for the rest, while `settledParties` and
 * `purchaseReport` use the wider `settle`.
 */
import {
  type InvoiceDirection,
  type InvoiceStatus,
  type InvoiceType,
  isTaxDeductible,
} from '#domain/banking/invoices/invoice.ts'
import type { ReconciliationReportType } from '#domain/banking/settlement/api.ts'
import { reconcile } from '#domain/banking/settlement/customers.ts'
import { type PaymentPair, pairPayments, type Tolerances } from '#domain/banking/settlement/pair-payments.ts'
import { reportOf } from '#domain/banking/settlement/reports.ts'
import {
  type Dealings,
  type Invoice,
  type PaymentLine,
  settle,
  settleByRecords,
} from '#domain/banking/settlement/settle.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { type Cents, formatAmount } from '#domain/money.ts'
import { plainName } from '#domain/text.ts'
import { inOwnThread } from '../../core/own-thread.ts'

/** What `readDealings` finds, each a list in JSON with its amounts as texts. */
export interface WrittenDealings {
  invoices: string
  vouchers: string
  lines: string
  confirmed: string
  sentBack: string
}

interface NamedLine extends PaymentLine {
  /** Whom the bank names, as it writes it. */
  name: string
}

interface ReadInvoice extends Invoice {
  number: string
  type: InvoiceType
  status: InvoiceStatus
  name: string
  withoutTax: Cents
}

interface ReadVoucher {
  id: string
  day: string
  invoiceIds: string[]
  cash: Cents
  bank: Cents
  /** Whether it owes the money to somebody who is neither supplier nor staff on the payroll. */
  isOwedToPerson: boolean
}

type Read = Omit<Dealings<ReadInvoice>, 'lines' | 'vouchers'> & { lines: NamedLine[]; vouchers: ReadVoucher[] }

/**
 * The keys whose texts become bigints, at whatever depth they stand. An amount under a new key has
 * to be added here, or it stays a string and fails in comparisons such as `owed > 0n`.
 */
const amounts = new Set(['total', 'withoutTax', 'amount', 'cash', 'bank'])

function parse({ invoices, vouchers, lines, confirmed, sentBack }: WrittenDealings): Read {
  const rowsIn = (text: string) => JSON.parse(text, (name, value) => (amounts.has(name) ? BigInt(value) : value))
  // Names are compared by `party`, their plain form, while `name` stays as written for people to
  // read.
  const named = (text: string) => rowsIn(text).map((row: { name: string }) => ({ ...row, party: plainName(row.name) }))
  const back = new Map<string, Cents>()
  // Several sums sent back to one party add up: 30n and then 20n leave 50n under its name.
  for (const { party, amount } of named(sentBack)) back.set(party, (back.get(party) ?? 0n) + amount)
  return {
    invoices: named(invoices),
    vouchers: rowsIn(vouchers),
    lines: named(lines),
    confirmed: rowsIn(confirmed),
    sentBack: back,
  }
}

/** All that people see of a pair before they confirm it. */
function reasonOf({ invoice, line }: PaymentPair<ReadInvoice & { owed: Cents }, NamedLine>): string {
  // The payee is named only where it differs from the invoice's party, with a fallback for a line
  // whose name is blank.
  const payee = line.party === invoice.party ? '' : `给${line.name.trim() || '未注明的收款方'}`
  // Compared with the invoice's total, not with what is owed: 4990.00 paid on 5000.00 is spelled
  // out, an equal amount is not repeated.
  const amount = line.amount === invoice.total ? '' : ` ${formatAmount(line.amount)}`
  const issued = `发票 ${invoice.number} ${invoice.name} ${formatAmount(invoice.total)}，${invoice.day} 开具`
  return `${issued}，${line.day} 支付${payee}${amount}`
}

interface Unpaired {
  dealings: WrittenDealings
  tolerances: Tolerances
}

/** Purchase invoices that no record pays yet, each with the payment that fits it best. */
export const pairedPayments = inOwnThread('payments of invoices', ({ dealings, tolerances }: Unpaired) => {
  const read = parse(dealings)
  const { settled, left } = settleByRecords(read)
  // An invoice that records pay even in part drops out: with 40 of 100 paid it is not proposed
  // again, though 60 are still owed.
  const unpaid = settled
    .filter(({ invoice, owed, paid }) => invoice.status === 'normal' && owed > 0n && paid === 0n)
    .map(({ invoice, owed }) => ({ ...invoice, owed }))
  // Only lines that records have not touched: one of 5000 with 5000 left stays, one with 4000 left
  // goes, and so does one that `left` does not know.
  const unused = read.lines.filter(({ id, amount }) => left.get(id) === amount)
  // `keepPayments` turns these pairs into JSON, which cannot hold a bigint, so the amount goes as
  // text. Its SQL reads `invoice_id`, `line_id`, `amount` and `score` by these very names.
  return pairPayments(unpaid, unused, tolerances).map((pair) => ({
    invoice_id: pair.invoice.id,
    line_id: pair.line.id,
    amount: String(pair.amount),
    score: pair.score,
    isExact: pair.isExact,
    reason: reasonOf(pair),
  }))
})

interface Asked {
  dealings: WrittenDealings
  days: DateRange
  direction: InvoiceDirection
}

/** What each customer has paid of the company's invoices, or the company of its suppliers'. */
export const settledParties = inOwnThread('customers and suppliers', ({ dealings, days, direction }: Asked) =>
  reconcile(settle(parse(dealings)), days, direction),
)

interface Wanted {
  dealings: WrittenDealings
  type: ReconciliationReportType
  surroundings: Parameters<typeof reportOf>[2]
  taxpayerType: string | null | undefined
  /** The numbers of invoices that people want back from the company. */
  claimed: readonly string[]
}

export const purchaseReport = inOwnThread('report of purchases', ({ dealings, claimed, ...wanted }: Wanted) => {
  const read = parse(dealings)
  // Vouchers point to invoices by id, claims by number, so the two sets stay apart and either one
  // marks an invoice as owed to a person.
  const [owedTo, claims] = [read.vouchers.filter(({ isOwedToPerson }) => isOwedToPerson), new Set(claimed)]
  const owedToPeople = new Set(owedTo.flatMap(({ invoiceIds }) => invoiceIds))
  // The cost leaves out the tax only where it is deductible: an invoice of 1030.00 with 30.00 tax
  // then costs 1000.00, otherwise the full 1030.00.
  const purchases = settle(read).map(({ invoice, ...debt }) => ({
    ...debt,
    invoice: {
      ...invoice,
      cost: isTaxDeductible(invoice.type, wanted.taxpayerType) ? invoice.withoutTax : invoice.total,
      isReversed: invoice.status === 'reversed',
      isOwedToPerson: owedToPeople.has(invoice.id) || claims.has(invoice.number),
    },
  }))
  return reportOf(wanted.type, purchases, wanted.surroundings)
})
