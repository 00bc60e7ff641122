import { isTaxDeductible } from '#domain/banking/invoices/invoice.ts'
import { reconciliationReportsApi } from '#domain/banking/settlement/api.ts'
import { reportOf } from '#domain/banking/settlement/reports.ts'
import type { Day } from '#domain/dates.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { type Served, serve } from '../../core/http/serve.ts'
import { workspaces } from '../../core/tables.ts'
import { settleInvoices } from './dealings.ts'

/** What later areas know; they build on this one. */
interface KnownElsewhere {
  /** The rate of the company's income tax. */
  incomeTaxRate: (db: Db, day: Day) => Promise<string>
  /** The numbers of invoices that people want back from the company. */
  claimedInvoices: (db: Db) => Promise<string[]>
}

async function purchases(db: Db, { claimedInvoices }: KnownElsewhere) {
  const [company] = await db.select({ taxpayerType: workspaces.taxpayerType }).from(workspaces)
  const { settled, vouchers } = await settleInvoices(db, 'input')
  const claimed = new Set(await claimedInvoices(db))
  const owedToPeople = new Set(vouchers.flatMap((voucher) => (voucher.isOwedToPerson ? voucher.invoiceIds : [])))
  return settled.map(({ invoice, ...debt }) => ({
    ...debt,
    invoice: {
      ...invoice,
      cost: isTaxDeductible(invoice.type, company?.taxpayerType) ? invoice.withoutTax : invoice.total,
      isReversed: invoice.status === 'reversed',
      isOwedToPerson: owedToPeople.has(invoice.id) || claimed.has(invoice.number),
    },
  }))
}

export const reconciliationReportRoutes = (elsewhere: KnownElsewhere): Served[] =>
  serve(reconciliationReportsApi, {
    generate: async ({ db, body, now }) => {
      const today = await companyDay(db, now)
      return reportOf(body.report_type, await purchases(db, elsewhere), {
        from: body.date_from,
        to: body.date_to,
        today,
        now,
        taxRate: body.report_type === 'personal_advance_analysis' ? await elsewhere.incomeTaxRate(db, today) : '0',
      })
    },
  })
