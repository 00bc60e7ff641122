/*
 * Serves the confirmed payments, the settlement of invoices by party, and the search for payments
 * of purchase invoices. The handlers read or change the database and leave the reckoning to
 * `settledParties` and `findPayments`, to which `whoseOf` tells who is asking.
 */
import { and, between, eq } from 'drizzle-orm'
import { invoiceMatchesApi, invoicePaymentsApi, smartReconciliationApi } from '#domain/banking/settlement/api.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import { serve } from '../../core/http/serve.ts'
import { whoseOf } from '../../core/http/whose.ts'
import { businessVatInvoices as invoices } from '../tables.ts'
import { listPayments, removePayment } from './confirmed-payments.ts'
import { readDealings } from './dealings.ts'
import { findPayments, keepPayments } from './payments.ts'
import { settledParties } from './settled.ts'

export const settlementRoutes = [
  ...serve(invoicePaymentsApi, {
    list: async ({ db, query }) => ({ payments: await listPayments(db, query) }),
    remove: async ({ db, params }) => {
      await removePayment(db, params.invoice, params.line)
      return { invoice_id: params.invoice, bank_transaction_id: params.line }
    },
  }),
  ...serve(smartReconciliationApi, {
    // Counts by direction and issue day alone, both end days included, so void and reversed
    // invoices count too.
    prepare: async ({ db, body }) => ({
      invoices: await db.$count(
        invoices,
        and(eq(invoices.direction, body.direction), between(invoices.issueDate, body.date_from, body.date_to)),
      ),
    }),
    match: async ({ db, body: { direction, date_from: startDate, date_to: endDate }, ...asking }) => {
      // Reads without the days, which only `settledParties` gets: money may first have gone to
      // invoices from before `startDate`.
      const dealings = await readDealings(db, direction)
      return settledParties({ dealings, days: { startDate, endDate }, direction }, whoseOf(asking))
    },
  }),
  ...serve(invoiceMatchesApi, {
    match: async ({ db, body, member, user, now, record, http }) => {
      const whose = whoseOf({ http, user, member })
      const tolerances = {
        days: body.date_tolerance_days,
        amount: body.amount_tolerance_percent,
        minScore: body.min_score,
      }
      // Without `auto_create` the pairs are only shown and nothing is written; with it they are
      // searched anew and kept, so the outcome may differ from an earlier preview.
      if (!body.auto_create) {
        const pairs = await findPayments(db, tolerances, whose)
        return {
          matches: pairs.map((pair) => ({
            match_type: pair.isExact ? ('exact' as const) : ('fuzzy' as const),
            match_reason: pair.reason,
            match_score: pair.score,
          })),
          total_matches: pairs.length,
        }
      }
      const outcome = await keepPayments(db, tolerances, authorOf({ user, member }), whose, now)
      record({ action: 'match', entityType: 'invoice', newValues: { ...outcome }, affectedRows: outcome.created })
      return outcome
    },
  }),
]
