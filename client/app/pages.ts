import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import type { PagePath } from '#domain/pages.ts'

const vouchers = lazyPage(() => import('#client/features/bookkeeping/voucher-list-page.tsx'))

/** What each path shows. A page that isn't here doesn't exist: no menu, search or address leads to it. */
export const pages: Partial<Record<PagePath, LoadablePage>> = {
  '/auth': lazyPage(() => import('#client/features/account/sign-in-page.tsx')),
  '/register': lazyPage(() => import('#client/features/account/register-page.tsx')),
  '/forgot-password': lazyPage(() => import('#client/features/account/forgot-password-page.tsx')),
  '/reset-password': lazyPage(() => import('#client/features/account/reset-password-page.tsx')),
  '/join': lazyPage(() => import('#client/features/account/join-page.tsx')),
  '/auth/zuzezu/callback': lazyPage(() => import('#client/features/account/zuzezu-callback-page.tsx')),
  '/workspace/select': lazyPage(() => import('#client/features/workspace/select-page.tsx')),

  '/journal-entries': vouchers,
  '/journal-entries/detail': vouchers,
  '/journal-entries/new': lazyPage(() => import('#client/features/bookkeeping/new-voucher-page.tsx')),
  '/accounts': lazyPage(() => import('#client/features/bookkeeping/accounts-page.tsx')),
  '/ledger': lazyPage(() => import('#client/features/ledgers/ledger-page.tsx')),
}
