import { lazyPage } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { legalPages } from '#domain/legal/pages.ts'

export const legalScreens = {
  '/legal': lazyPage(() => import('./legal-page.tsx')),
} satisfies Screens<typeof legalPages>
