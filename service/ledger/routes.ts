/*
 * Hands the request's query to `accountBalances` as the range to report.
 */
import { reports } from '#domain/ledgers/api.ts'
import { serve } from '../core/serve.ts'
import { accountBalances } from './balances.ts'

export const reportRoutes = serve(reports, {
  accountBalances: ({ db, query }) => accountBalances(db, query),
})
