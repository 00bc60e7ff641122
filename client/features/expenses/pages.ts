/*
 * Maps the three expense addresses to screens that are loaded on demand: they share one page
 * module, while each has a phone screen of its own.
 */
import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { expensesPages } from '#domain/expenses/pages.ts'

/**
 * Shared by all three addresses; the module system loads it once, however often it is imported.
 */
const page = () => import('./expense-claims-page.tsx')

export const expensesScreens = {
  '/expense-claims': lazyPage(
    page,
    phoneScreen(() => import('./phone/mobile-claim-list.tsx'), { understands: ['status'] }),
  ),
  '/expense-claims/create': lazyPage(
    page,
    phoneScreen(() => import('./phone/mobile-new-claim.tsx')),
  ),
  '/expense-claims/detail': lazyPage(
    page,
    phoneScreen(() => import('./phone/mobile-claim-detail.tsx'), { understands: ['id', 'claim_id'] }),
  ),
} satisfies Screens<typeof expensesPages>
