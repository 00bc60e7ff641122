/*
 * Builds the reports on purchase invoices from debts whose payments are already settled.
 * `reportOf` narrows the debts to the days asked for, drops red and reversed invoices, and hands
 * the rest to the function that `reports` holds under the requested type. Sums are made in bigint
 * cents, and amounts leave as decimal text. The debts must come oldest first, because their order
 * decides how invoices are listed and which spelling of a supplier's name is shown.
 */
import { type Day, daysBetween } from '../../dates.ts'
import { groupBy } from '../../groups.ts'
import { type Cents, portionOf, shareOf, sumOf, toDecimal } from '../../money.ts'
import type { ReconciliationReport, ReconciliationReportType } from './api.ts'
import { type NamedInvoice, rateOf } from './customers.ts'
import type { Settled } from './settle.ts'

interface PurchaseInvoice extends NamedInvoice {
  number: string
  /** What of its total is cost, while the rest is tax that the company gets back. */
  cost: Cents
  isReversed: boolean
  /** Whether a posted voucher says that the company owes it to somebody who isn't a supplier, such as an employee. */
  isOwedToPerson: boolean
}

type Debt = Settled<PurchaseInvoice>

interface Surroundings {
  /** The days of issue that are asked for. */
  from?: Day | undefined
  to?: Day | undefined
  today: Day
  /**
   * Stamps the report, while `today` counts the days since issue; both are handed in, so no report
   * reads the clock itself.
   */
  now: Date
  /** Of the company's income tax, as a fraction. */
  taxRate: string
}

/**
 * Zero also where red invoices have brought `owed` down to nothing and no payment was needed.
 */
const openOf = ({ owed, paid }: Debt): Cents => owed - paid
const sum = (debts: readonly Debt[], amountOf: (debt: Debt) => Cents): Cents => sumOf(debts.map(amountOf))
/**
 * `rateOf` gives null for a whole of zero, which shows as "0.0%"; 2 of 3 gives "66.7%".
 */
const percent = (part: bigint, whole: bigint): string => `${(rateOf(part, whole) ?? 0).toFixed(1)}%`

const reported = ({ invoice: { id, number, day, name, total } }: Debt) => ({
  id,
  invoice_number: number,
  issue_date: day,
  seller_name: name,
  amount_incl_tax: toDecimal(total),
})

/**
 * Groups by `party`, not by the written name, which may vary between invoices; the last, and so
 * latest, invoice lends its name.
 */
const bySupplier = (debts: readonly Debt[]): { supplier: string; debts: Debt[] }[] =>
  [...groupBy(debts, ({ invoice }) => invoice.party).values()].map((debts) => ({
    supplier: debts.at(-1)?.invoice.name ?? '',
    debts,
  }))

/**
 * Largest first. It sorts the given array in place, so callers pass one they have just made; rows
 * of equal amount keep their order.
 */
const byAmount = <Row>(rows: Row[], amountOf: (row: Row) => Cents): Row[] =>
  rows.sort((one, other) => Number(amountOf(other) - amountOf(one)))

/** Each makes its report of the purchase invoices that were asked for, the oldest first. */
const reports: Readonly<
  Record<ReconciliationReportType, (debts: readonly Debt[], surroundings: Surroundings) => ReconciliationReport>
> = {
  input_invoice_reconciliation(debts, { now, from = null, to = null }) {
    // A partly paid invoice counts as unpaid here, and the list below uses the same test, so that
    // summary and rows agree.
    const paid = debts.filter((debt) => openOf(debt) === 0n).length
    return {
      report_type: 'input_invoice_reconciliation',
      generated_at: now.toISOString(),
      date_from: from,
      date_to: to,
      summary: {
        total_invoices: debts.length,
        paid_invoices: paid,
        unpaid_invoices: debts.length - paid,
        payment_rate: percent(BigInt(paid), BigInt(debts.length)),
      },
      invoices: debts
        .toReversed()
        .map((debt) => ({ ...reported(debt), payment_status: openOf(debt) === 0n ? 'paid' : 'unpaid' })),
    }
  },

  unpaid_invoices(debts, { today }) {
    // An invoice paid in part stays in, with just its open rest as the amount.
    const open = debts.filter((debt) => openOf(debt) > 0n)
    return {
      report_type: 'unpaid_invoices',
      summary: { total_unpaid_count: open.length, total_unpaid_amount: toDecimal(sum(open, openOf)) },
      invoices: open.map((debt) => ({
        ...reported(debt),
        unpaid_amount: toDecimal(openOf(debt)),
        days_overdue: Math.max(0, daysBetween(debt.invoice.day, today)),
      })),
    }
  },

  personal_advance_analysis(debts, { taxRate }) {
    // One payment, however small, takes an invoice out of the advances. As `paid` is zero for
    // those kept, `openOf` equals `owed` for them.
    const advances = debts.filter(({ invoice, owed, paid }) => invoice.isOwedToPerson && owed > 0n && paid === 0n)
    // Cost is scaled to what is owed, since a red invoice may have taken back part of the total.
    // That total is above zero, because `reportOf` lets no other invoice through.
    const cost = sum(advances, ({ invoice, owed }) =>
      portionOf(owed, toDecimal(invoice.cost), toDecimal(invoice.total)),
    )
    // Totals stay in cents until the suppliers are ranked: as decimal text "9.00" would sort above
    // "10.00".
    const suppliers = bySupplier(advances).map(({ supplier, debts }) => ({
      supplier,
      count: debts.length,
      total: sum(debts, openOf),
    }))
    return {
      report_type: 'personal_advance_analysis',
      summary: {
        total_advances: advances.length,
        total_amount: toDecimal(sum(advances, openOf)),
        deductible_cost: toDecimal(cost),
        estimated_tax_saving: toDecimal(shareOf(cost, taxRate)),
      },
      top_suppliers: byAmount(suppliers, ({ total }) => total)
        .slice(0, 10)
        .map(({ total, ...supplier }) => ({ ...supplier, total: toDecimal(total) })),
    }
  },

  supplier_payment_summary(debts) {
    // The total is what is owed after red invoices, not the sum printed on the invoices, so that
    // total less paid is what is still open.
    const suppliers = bySupplier(debts).map(({ supplier, debts }) => ({
      supplier,
      count: debts.length,
      total: sum(debts, ({ owed }) => owed),
      paid: sum(debts, ({ paid }) => paid),
    }))
    return {
      report_type: 'supplier_payment_summary',
      summary: { total_suppliers: suppliers.length },
      suppliers: byAmount(suppliers, ({ total }) => total).map(({ supplier, count, total, paid }) => ({
        supplier,
        invoice_count: count,
        total_amount: toDecimal(total),
        paid_amount: toDecimal(paid),
        unpaid_amount: toDecimal(total - paid),
        payment_rate: percent(paid, total),
      })),
    }
  },
}

/** Void invoices, reversed ones and the red ones that reverse them are no purchases any more. */
export function reportOf(
  type: ReconciliationReportType,
  settled: readonly Debt[],
  surroundings: Surroundings,
): ReconciliationReport {
  const { from, to } = surroundings
  // Filters after settling: the payments were spread over the invoices beforehand, so the chosen
  // days don't change what counts as paid. Both end days are included, and a missing end leaves
  // that side open.
  const asked = settled.filter(
    ({ invoice: { day, total, isReversed } }) =>
      total > 0n && !isReversed && (!from || day >= from) && (!to || day <= to),
  )
  return reports[type](asked, surroundings)
}
