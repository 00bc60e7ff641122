import type { DateRange } from '../../date-presets.ts'
import { groupBy } from '../../groups.ts'
import { type Cents, formatAmount, notBelowZero, smaller, sumOf, toDecimal } from '../../money.ts'
import type { InvoiceDirection } from '../invoices/invoice.ts'
import type { AbnormalCollectionWarning, CustomerReconciliationRow, SmartReconciliationResult } from './api.ts'
import type { Invoice, Settled } from './settle.ts'

export interface NamedInvoice extends Invoice {
  /** The customer or supplier as the invoice writes it. */
  name: string
}

/** Rates from here to there, in percent, hint at an invoice that was too high or a deal that has changed. */
const abnormal = { from: 30, to: 70 }
export const isAbnormalRate = (rate: number): boolean => rate >= abnormal.from && rate <= abnormal.to
export const isLowRate = (rate: number): boolean => rate < abnormal.from

const advice: Readonly<Record<InvoiceDirection, string>> = {
  output: '请核对是否多开发票或业务有变：多开的部分开具红字发票，其余向客户催收。',
  input: '请核对供应商是否多开发票或业务有变：多开的部分请对方开具红字发票，其余按约付款。',
}

/** In percent with one decimal. */
export const rateOf = (part: Cents, whole: Cents): number | null =>
  whole > 0n ? Number((part * 2000n + whole) / (whole * 2n)) / 10 : null

interface Figures {
  blue: Cents
  red: Cents
  received: Cents
  /** What is open on the invoices themselves, also after red invoices of other days. */
  open: Cents
}

function figuresOf(debts: readonly Settled[]): Figures {
  const totals = debts.map(({ invoice }) => invoice.total)
  return {
    blue: sumOf(totals.filter((total) => total > 0n)),
    red: sumOf(totals.filter((total) => total < 0n)),
    received: sumOf(debts.map(({ paid }) => paid)),
    open: sumOf(debts.map(({ owed, paid }) => owed - paid)),
  }
}

function unpaidOf({ blue, red, received, open }: Figures): Cents {
  const rest = blue + red - received
  return notBelowZero(smaller(rest, open))
}

/** What each customer or supplier still owes, or is owed, for the invoices of these days. Who has most open comes first. */
export function reconcile(
  settled: readonly Settled<NamedInvoice>[],
  { startDate, endDate }: DateRange,
  direction: InvoiceDirection,
): SmartReconciliationResult {
  const asked = settled.filter(({ invoice: { day } }) => day >= startDate && day <= endDate)
  const parties = groupBy(asked, ({ invoice }) => invoice.party)
  const found = [...parties.values()]
    .map((debts) => ({ customer: debts.at(-1)?.invoice.name ?? '', ...figuresOf(debts) }))
    .map((figures) => ({ ...figures, net: figures.blue + figures.red, unpaid: unpaidOf(figures) }))
    .sort((one, other) => Number(other.unpaid - one.unpaid) || one.customer.localeCompare(other.customer, 'zh'))
  const customers = found.map(
    ({ customer, blue, red, net, received, unpaid }): CustomerReconciliationRow => ({
      customer,
      blue: toDecimal(blue),
      red: toDecimal(red),
      net: toDecimal(net),
      received: toDecimal(received),
      unpaid: toDecimal(unpaid),
      rate: rateOf(received, net),
    }),
  )
  const sum = (name: 'net' | 'received' | 'unpaid') => sumOf(found.map((figures) => figures[name]))
  return {
    customers,
    summary: {
      total_net: toDecimal(sum('net')),
      total_received: toDecimal(sum('received')),
      unpaid: toDecimal(sum('unpaid')),
      rate: rateOf(sum('received'), sum('net')),
    },
    abnormal: customers.flatMap((row) => warningOf(row, direction) ?? []),
  }
}

function warningOf(row: CustomerReconciliationRow, direction: InvoiceDirection): AbnormalCollectionWarning | undefined {
  const { customer, net, received, unpaid, rate } = row
  if (rate === null || !isAbnormalRate(rate) || unpaid === '0.00') return undefined
  const open = `尚有 ${formatAmount(unpaid)} ${direction === 'output' ? '未收' : '未付'}。`
  return { customer, net, received, rate, suggestion: open + advice[direction] }
}
