import { lazyPage } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { governancePages } from '#domain/governance/pages.ts'

export const governanceScreens = {
  '/appeals': lazyPage(() => import('./appeals-page.tsx')),
} satisfies Screens<typeof governancePages>
