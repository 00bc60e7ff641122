/*
 * Answers requests for reconciliation reports: it gathers the purchase dealings, the day, the tax
 * rate and the claimed invoice numbers, and hands them to `purchaseReport`, which does the
 * reckoning. What later areas know comes in as functions, so nothing here has to import them.
 */
import { reconciliationReportsApi } from '#domain/banking/settlement/api.ts'
import type { Day } from '#domain/dates.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { type Served, serve } from '../../core/http/serve.ts'
import { whoseOf } from '../../core/http/whose.ts'
import { workspaces } from '../../core/tables.ts'
import { readDealings } from './dealings.ts'
import { purchaseReport } from './settled.ts'

/** What later areas know; they build on this one. */
interface KnownElsewhere {
  /** The rate of the company's income tax. */
  incomeTaxRate: (db: Db, day: Day) => Promise<string>
  /** The numbers of invoices that people want back from the company. */
  claimedInvoices: (db: Db) => Promise<string[]>
}

export const reconciliationReportRoutes = ({ incomeTaxRate, claimedInvoices }: KnownElsewhere): Served[] =>
  serve(reconciliationReportsApi, {
    generate: async ({ db, body, now, ...asking }) => {
      const today = await companyDay(db, now)
      // Takes the first row; without one, `company?.` below passes undefined on as the taxpayer
      // type.
      const [company] = await db.select({ taxpayerType: workspaces.taxpayerType }).from(workspaces)
      const { report_type: type, date_from: from, date_to: to } = body
      // Just the analysis of personal advances looks the rate up; other types get '0' as a filler.
      const taxRate = type === 'personal_advance_analysis' ? await incomeTaxRate(db, today) : '0'
      return purchaseReport(
        {
          dealings: await readDealings(db, 'input'),
          type,
          surroundings: { from, to, today, now, taxRate },
          taxpayerType: company?.taxpayerType,
          claimed: await claimedInvoices(db),
        },
        whoseOf(asking),
      )
    },
  })
