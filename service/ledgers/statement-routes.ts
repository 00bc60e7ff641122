import { statements } from '#domain/ledgers/statements/api.ts'
import { serve } from '../core/serve.ts'
import {
  calculateRatios,
  generateBalanceSheet,
  generateCashFlowStatement,
  generateIncomeStatement,
} from './statements.ts'

const { balanceSheet, incomeStatement, cashFlowStatement, ratios } = statements

export const statementRoutes = serve(
  { balanceSheet, incomeStatement, cashFlowStatement, ratios },
  {
    balanceSheet: ({ db, body }) => generateBalanceSheet(db, body.p_period_id),
    incomeStatement: ({ db, body }) => generateIncomeStatement(db, body.p_period_id),
    cashFlowStatement: ({ db, body }) => generateCashFlowStatement(db, body.p_period_id),
    ratios: ({ db, body }) => calculateRatios(db, body.p_period_id),
  },
)
