/*
 * Gathers the routes of the banking areas into one list and adds two of its own, which return the
 * evidence and the invoices of a voucher.
 */
import { voucherDocumentsApi } from '#domain/banking/api.ts'
import { readVoucher } from '../bookkeeping/index.ts'
import { serve } from '../core/http/serve.ts'
import { bankAccountRoutes } from './accounts/routes.ts'
import { evidenceOf } from './documents.ts'
import { invoicesOfVoucher } from './invoices/read-invoices.ts'
import { invoiceRoutes } from './invoices/routes.ts'
import { bankLineRoutes } from './lines/routes.ts'
import { matchingRoutes } from './matching/routes.ts'
import { reconciliationRoutes } from './reconciliation/routes.ts'
import { settlementRoutes } from './settlement/routes.ts'

const documentRoutes = serve(voucherDocumentsApi, {
  evidence: async ({ db, params }) => ({ evidence: await evidenceOf(db, params.id) }),
  invoices: async ({ db, params }) => {
    // The invoices are looked up by the id that readVoucher returns, not by the raw path
    // parameter, so the voucher has to be read first.
    const { id } = await readVoucher(db, params.id)
    return { invoices: await invoicesOfVoucher(db, id) }
  },
})

export const bankingRoutes = [
  ...bankAccountRoutes,
  ...bankLineRoutes,
  ...matchingRoutes,
  ...reconciliationRoutes,
  ...settlementRoutes,
  ...invoiceRoutes,
  ...documentRoutes,
]
