import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import type { ConsolePath } from '#domain/admin/pages.ts'

export const adminScreens: Partial<Record<ConsolePath, LoadablePage>> = {
  '/admin/users': lazyPage(() => import('./people/users-page.tsx')),
  '/admin/roles': lazyPage(() => import('./people/roles-page.tsx')),
  '/admin/ai-config': lazyPage(() => import('./ai/ai-config-page.tsx')),
  '/admin/guide': lazyPage(() => import('./guide-page.tsx')),
  '/admin/landing-page': lazyPage(() => import('./content/landing-page.tsx')),
  '/admin/announcements': lazyPage(() => import('./content/announcements-page.tsx')),
  '/admin/docs': lazyPage(() => import('./content/docs-page.tsx')),
  '/admin/help': lazyPage(() => import('./content/help-page.tsx')),
}
