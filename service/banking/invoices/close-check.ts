import { and, between, eq, gt, or, sql } from 'drizzle-orm'
import { closeCheck } from '../../period/index.ts'
import { businessVatInvoices as invoices } from '../tables.ts'
import { standingVouchers } from './read-invoices.ts'

/** Then the reversed one has to be booked as well, or the red one alone would count. */
const isRedBooked = sql`(select count(*) from ${standingVouchers}
  join business_vat_invoices red on red.id = link.invoice_id
  where red.reverses_invoice_id = business_vat_invoices.id) > 0`

/** VAT returns count every invoice, profit only what is booked. */
export const unbookedInvoices = closeCheck({
  key: 'unbooked_invoices',
  severity: 'warning',
  isMainlandOnly: true,
  count: (db, { startDate, endDate }) =>
    db.$count(
      invoices,
      and(
        or(eq(invoices.status, 'normal'), and(eq(invoices.status, 'reversed'), isRedBooked)),
        gt(invoices.amountInclTax, 0n),
        between(invoices.issueDate, startDate, endDate),
        // Counted invoice by invoice: as a join, it would compare each with every link until the tables' sizes are known.
        sql`(select count(*) from ${standingVouchers} where link.invoice_id = business_vat_invoices.id) = 0`,
      ),
    ),
  sentence: (count) =>
    count === 0
      ? '本期发票均已生成凭证'
      : `有 ${count} 张本期发票尚未生成凭证，请到“发票台账”生成；已手工录入凭证的无需处理`,
})
