/*
 * Takes the pairing of unpaid invoices with bank lines through `inOwnThread` and reduces each pair
 * to the ids of its invoice and line, keeping the pair's other fields.
 */
import { pairPayments, type Tolerances, type UnpaidInvoice } from '#domain/banking/settlement/pair-payments.ts'
import type { PaymentLine } from '#domain/banking/settlement/settle.ts'
import { inOwnThread } from '../../core/own-thread.ts'

interface Unpaired {
  invoices: UnpaidInvoice[]
  lines: PaymentLine[]
  tolerances: Tolerances
}

/** Thousands of invoices and lines of like amounts take a while. */
export const pairElsewhere = inOwnThread('payments of invoices', ({ invoices, lines, tolerances }: Unpaired) =>
  pairPayments(invoices, lines, tolerances).map(({ invoice, line, ...pair }) => ({
    ...pair,
    invoiceId: invoice.id,
    lineId: line.id,
  })),
)
