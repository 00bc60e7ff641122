/*
 * Ties the address of the legal tools to a page loaded on demand, and to a phone screen of its own
 * that names the address parameters it understands.
 */
import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { legalPages } from '#domain/legal/pages.ts'

export const legalScreens = {
  '/legal': lazyPage(
    () => import('./legal-page.tsx'),
    phoneScreen(() => import('./phone/mobile-legal-menu.tsx'), {
      understands: ['tab', 'contractId', 'obligationId'],
      isComplete: true,
      isMenu: true,
    }),
  ),
} satisfies Screens<typeof legalPages>
