/*
 * Maps the bookkeeping addresses to pages loaded on demand, some with a phone screen beside the
 * usual one.
 */
import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { bookkeepingPages } from '#domain/bookkeeping/pages.ts'

/**
 * List and detail share this one value, since the phone page shows both and tells them apart by
 * path. The status names match the filter values in `voucher-states.ts`, except `all`.
 */
const vouchers = lazyPage(
  () => import('./voucher-list-page.tsx'),
  phoneScreen(() => import('./phone/mobile-voucher-list.tsx'), {
    understands: [
      ...['id', 'month'],
      ...['draft', 'pending_review', 'to_post', 'posted', 'voided'].map((name) => `status=${name}`),
    ],
  }),
)

export const bookkeepingScreens = {
  '/journal-entries': vouchers,
  '/journal-entries/detail': vouchers,
  '/journal-entries/new': lazyPage(() => import('./entry/new-voucher-page.tsx')),
  '/accounts': lazyPage(
    () => import('./accounts/accounts-page.tsx'),
    phoneScreen(() => import('./phone/mobile-account-search.tsx'), { understands: ['id'] }),
  ),
  '/opening-balances': lazyPage(() => import('./opening/opening-balances-page.tsx')),
} satisfies Screens<typeof bookkeepingPages>
