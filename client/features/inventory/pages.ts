import { lazyPage } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { inventoryPages } from '#domain/inventory/pages.ts'

export const inventoryScreens = {
  '/inventory': lazyPage(() => import('./inventory-page.tsx')),
} satisfies Screens<typeof inventoryPages>
