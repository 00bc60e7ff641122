import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { periodEndPages } from '#domain/period-end/pages.ts'

export const periodEndScreens = {
  '/finance-checks': lazyPage(() => import('./checks/finance-checks-page.tsx')),
  '/period-end': lazyPage(
    () => import('./period-end-page.tsx'),
    phoneScreen(() => import('./phone/mobile-period-end.tsx')),
  ),
} satisfies Screens<typeof periodEndPages>
