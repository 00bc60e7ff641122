import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import type { ConsolePath } from '#domain/admin/pages.ts'

export const adminScreens: Partial<Record<ConsolePath, LoadablePage>> = {
  '/admin/tax-rules': lazyPage(() => import('./tax-rules/tax-rules-page.tsx')),
  '/admin/tax-rules/new': lazyPage(() => import('./tax-rules/tax-rule-edit-page.tsx')),
  '/admin/tax-rules/:id': lazyPage(() => import('./tax-rules/tax-rule-edit-page.tsx')),
  '/admin/tax-rules/:id/versions': lazyPage(() => import('./tax-rules/tax-rule-versions-page.tsx')),
  '/admin/tax-calendar': lazyPage(() => import('./filing-days/tax-calendar-page.tsx')),
  '/admin/users': lazyPage(() => import('./people/users-page.tsx')),
  '/admin/appeals': lazyPage(() => import('./appeals/appeals-page.tsx')),
  '/admin/roles': lazyPage(() => import('./people/roles-page.tsx')),
  '/admin/ai-config': lazyPage(() => import('./ai/ai-config-page.tsx')),
  '/admin/guide': lazyPage(() => import('./guide-page.tsx')),
  '/admin/landing-page': lazyPage(() => import('./content/landing-page.tsx')),
  '/admin/announcements': lazyPage(() => import('./content/announcements-page.tsx')),
  '/admin/docs': lazyPage(() => import('./content/docs-page.tsx')),
  '/admin/help': lazyPage(() => import('./content/help-page.tsx')),
}
