import { and, between, eq } from 'drizzle-orm'
import { isTaxDeductible } from '#domain/banking/invoices/invoice.ts'
import { invoiceMatches, reconciliationReports, smartReconciliation } from '#domain/banking/settlement/api.ts'
import { reconcile } from '#domain/banking/settlement/customers.ts'
import { reportOf } from '#domain/banking/settlement/reports.ts'
import { companyDay } from '../../core/company-day.ts'
import type { Db } from '../../core/database.ts'
import { type CallOf, serve } from '../../core/serve.ts'
import { workspaces } from '../../core/tables.ts'
import { businessVatInvoices as invoices } from '../tables.ts'
import { settleInvoices } from './dealings.ts'
import { findPayments, keepPayments, reasonOf } from './payments.ts'

async function purchases(db: Db) {
  const [company] = await db.select({ taxpayerType: workspaces.taxpayerType }).from(workspaces)
  const { settled, vouchers } = await settleInvoices(db, 'input')
  const owedToPeople = new Set(vouchers.flatMap((voucher) => (voucher.isOwedToPerson ? voucher.invoiceIds : [])))
  return settled.map(({ invoice, ...debt }) => ({
    ...debt,
    invoice: {
      ...invoice,
      cost: isTaxDeductible(invoice.type, company?.taxpayerType) ? invoice.withoutTax : invoice.total,
      isReversed: invoice.status === 'reversed',
      isOwedToPerson: owedToPeople.has(invoice.id),
    },
  }))
}

const generate = async ({ db, body, now }: CallOf<typeof reconciliationReports.generate>) =>
  reportOf(body.report_type, await purchases(db), {
    from: body.date_from,
    to: body.date_to,
    today: await companyDay(db, now),
    now,
    taxRate: '0.25',
  })

export const settlementRoutes = [
  ...serve(smartReconciliation, {
    prepare: async ({ db, body }) => ({
      invoices: await db.$count(
        invoices,
        and(eq(invoices.direction, body.direction), between(invoices.issueDate, body.date_from, body.date_to)),
      ),
    }),
    match: async ({ db, body }) => {
      const { settled } = await settleInvoices(db, body.direction)
      return reconcile(settled, { startDate: body.date_from, endDate: body.date_to }, body.direction)
    },
  }),
  ...serve(invoiceMatches, {
    match: async ({ db, body, member, user, now, record }) => {
      const tolerances = {
        days: body.date_tolerance_days,
        amount: body.amount_tolerance_percent,
        minScore: body.min_score,
      }
      if (!body.auto_create) {
        const pairs = await findPayments(db, tolerances)
        return {
          matches: pairs.map((pair) => ({
            match_type: pair.isExact ? ('exact' as const) : ('fuzzy' as const),
            match_reason: reasonOf(pair),
            match_score: pair.score,
          })),
          total_matches: pairs.length,
        }
      }
      const outcome = await keepPayments(db, tolerances, { workspaceId: member.workspaceId, userId: user.id }, now)
      record({ action: 'match', entityType: 'invoice', newValues: { ...outcome }, affectedRows: outcome.created })
      return outcome
    },
  }),
  ...serve(reconciliationReports, { generate }),
]
