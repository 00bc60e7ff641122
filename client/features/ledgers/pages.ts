import { lazyPage } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { ledgersPages } from '#domain/ledgers/pages.ts'

const customLedgers = lazyPage(() => import('./custom/views-page.tsx'))
const customLedgerBuilder = lazyPage(() => import('./custom/builder-page.tsx'))

export const ledgersScreens = {
  '/ledger': lazyPage(() => import('./ledger-page.tsx')),
  '/trial-balance': lazyPage(() => import('./trial-balance-page.tsx')),
  '/cash-journal': lazyPage(() => import('./cash-journal-page.tsx')),
  '/bank-journal': lazyPage(() => import('./bank-journal-page.tsx')),
  '/multi-column-ledger': lazyPage(() => import('./multi-column-ledger-page.tsx')),
  '/auxiliary-ledger': lazyPage(() => import('./auxiliary-ledger-page.tsx')),
  '/custom-ledgers': customLedgers,
  '/custom-ledgers/new': customLedgerBuilder,
  '/custom-ledgers/:id': customLedgers,
  '/custom-ledgers/:id/edit': customLedgerBuilder,
  '/reports': lazyPage(() => import('./reports/reports-page.tsx')),
} satisfies Screens<typeof ledgersPages>
