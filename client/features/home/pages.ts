import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { homePages } from '#domain/home/pages.ts'

export const homeScreens = {
  '/dashboard': lazyPage(
    () => import('./home-page.tsx'),
    phoneScreen(() => import('./phone/mobile-dashboard.tsx')),
  ),
  '/search': lazyPage(() => import('./search/search-results-page.tsx')),
} satisfies Screens<typeof homePages>
