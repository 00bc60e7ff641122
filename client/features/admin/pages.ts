import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import type { ConsolePath } from '#domain/admin/pages.ts'

export const adminScreens: Partial<Record<ConsolePath, LoadablePage>> = {
  '/admin/users': lazyPage(() => import('./people/users-page.tsx')),
  '/admin/appeals': lazyPage(() => import('./appeals/appeals-page.tsx')),
  '/admin/roles': lazyPage(() => import('./people/roles-page.tsx')),
  '/admin/guide': lazyPage(() => import('./guide-page.tsx')),
}
