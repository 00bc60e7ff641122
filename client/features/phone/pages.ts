/*
 * Ties the phone's routes to their screens, each behind a dynamic import.
 */
import { lazyPage } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { phonePages } from '#domain/phone/pages.ts'

/**
 * The two hubs are named exports of one module, so each is wrapped as `default`. `satisfies`
 * checks the routes against phonePages without widening the type.
 */
export const phoneScreens = {
  '/bookkeeping': lazyPage(async () => ({ default: (await import('./hub-pages.tsx')).MobileBookkeepingHub })),
  '/tax-hub': lazyPage(async () => ({ default: (await import('./hub-pages.tsx')).MobileTaxHub })),
  '/more': lazyPage(() => import('./more-page.tsx')),
  '/employee': lazyPage(() => import('./employee/employee-page.tsx')),
  '/notifications': lazyPage(() => import('./notifications-page.tsx')),
  '/qr-scan': lazyPage(() => import('./qr-scan-page.tsx')),
} satisfies Screens<typeof phonePages>
