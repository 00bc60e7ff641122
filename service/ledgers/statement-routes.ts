/*
 * Connects the endpoints of the financial statements to their generators, each of which gets the
 * db and the id of one accounting period.
 */
import { statementsApi } from '#domain/ledgers/statements/api.ts'
import { serve } from '../core/http/serve.ts'
import { generateEquityChanges } from './equity.ts'
import { filingTemplate } from './filing-template.ts'
import { traceLines } from './line-trace.ts'
import {
  calculateRatios,
  generateBalanceSheet,
  generateCashFlowStatement,
  generateIncomeStatement,
} from './statements.ts'

export const statementRoutes = serve(statementsApi, {
  balanceSheet: ({ db, body }) => generateBalanceSheet(db, body.p_period_id),
  incomeStatement: ({ db, body }) => generateIncomeStatement(db, body.p_period_id),
  cashFlowStatement: ({ db, body }) => generateCashFlowStatement(db, body.p_period_id),
  equityChanges: ({ db, body }) => generateEquityChanges(db, body.p_period_id),
  ratios: ({ db, body }) => calculateRatios(db, body.p_period_id),
  // The line number may be left out, in which case the trace covers the whole set of lines.
  lineTrace: ({ db, query }) => traceLines(db, query.period_id, query.line_no),
  // Gets record as well, because taking the workbook leaves an export entry in the audit log.
  filingTemplate: ({ db, query, record }) => filingTemplate(db, query.period_id, record),
})
