/*
 * Connects the requests of the custom ledger API with the functions that answer them. They only
 * read: even a preview works on the definition in the request body and stores nothing, while
 * saving goes through the agent tool.
 */
import { customLedgersApi } from '#domain/ledgers/custom/api.ts'
import { previewOf } from '#domain/ledgers/custom/preview.ts'
import { bookCurrencyOf } from '../../core/companies/book-currency.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import { serve } from '../../core/http/serve.ts'
import { firstDay, lastDay, readBooks } from '../balances.ts'
import { customLedgerTemplates } from './catalog.ts'
import { customLedger, customLedgerList, customLedgerVersionsOf } from './views.ts'

export const customLedgerRoutes = serve(customLedgersApi, {
  list: async ({ db }) => ({ views: await customLedgerList(db) }),
  catalog: async ({ db, now }) => ({ templates: customLedgerTemplates(await companyDay(db, now)) }),
  one: async ({ db, params }) => ({ view: await customLedger(db, params.id) }),
  versions: async ({ db, params, query }) => ({ versions: await customLedgerVersionsOf(db, params.id, query) }),
  preview: async ({ db, body: { view }, now }) => {
    // A missing date range, or a missing side of it, opens the period to the first or last day.
    // The same range goes to readBooks and previewOf, so the figures are worked out for the period
    // that was read.
    const { from: start = firstDay, to: end = lastDay } = view.dataScope.dateRange ?? {}
    const range = { start, end }
    const [books, today, currency] = await Promise.all([
      readBooks(db, [range]),
      companyDay(db, now),
      bookCurrencyOf(db),
    ])
    return previewOf(view, { books, range, today, currency })
  },
})
