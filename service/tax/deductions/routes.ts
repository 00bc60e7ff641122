/*
 * Joins the endpoints for tax losses and research expenses into one list of routes. The reads are
 * wrapped here to look up the mainland company first, while the writes go straight to their
 * handlers.
 */
import { accountingDay } from '#domain/dates.ts'
import { Year } from '#domain/inputs.ts'
import { researchExpensesApi, taxLossesApi } from '#domain/tax/deductions/api.ts'
import { serve } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { mainlandCompany } from '../company.ts'
import { createLoss, listLosses, removeLoss } from './losses.ts'
import { confirmExpense, createExpense, listExpenses, removeExpense, summaryOf } from './research.ts'

export const deductionRoutes = [
  ...serve(taxLossesApi, {
    list: async ({ db, now }) => {
      await mainlandCompany(db)
      return listLosses(db, accountingDay(now))
    },
    create: createLoss,
    remove: removeLoss,
  }),
  ...serve(researchExpensesApi, {
    list: async ({ db, query }) => {
      await mainlandCompany(db)
      return listExpenses(db, query)
    },
    summary: async ({ db, params }) => {
      await mainlandCompany(db)
      // A failed parse leaves data undefined instead of throwing, so a bad year ends as a 422
      // before summaryOf reads anything.
      const { data: year } = Year('').safeParse(params.year)
      if (!year) throw refuse(422, 'VALIDATION_ERROR', '请选择年度')
      return summaryOf(db, year)
    },
    create: createExpense,
    confirm: confirmExpense,
    remove: removeExpense,
  }),
]
