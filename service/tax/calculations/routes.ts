/*
 * Ties the calls of the tax calculation API to the functions that answer them.
 */
import { taxCalculationsApi } from '#domain/tax/calculations/api.ts'
import { serve } from '../../core/http/serve.ts'
import { mainlandCompany } from '../company.ts'
import { incomeBasis } from './income-basis.ts'
import { calculateIncomeTax } from './income-tax.ts'
import { newestCalculations } from './stored.ts'
import { calculateVat } from './vat.ts'

export const taxCalculationRoutes = serve(taxCalculationsApi, {
  vat: calculateVat,
  incomeTax: calculateIncomeTax,
  incomeBasis: ({ db, body }) => incomeBasis(db, body.period_id),
  list: async ({ db }) => {
    // The company it answers isn't used, but the call comes first: if it throws, no history is
    // read.
    await mainlandCompany(db)
    return newestCalculations(db)
  },
})
