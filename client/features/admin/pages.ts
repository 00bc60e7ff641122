import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import type { ConsolePath } from '#domain/admin/pages.ts'

export const adminScreens: Partial<Record<ConsolePath, LoadablePage>> = {
  '/admin/dashboard': lazyPage(() => import('./platform/dashboard-page.tsx')),
  '/admin/workspace-verifications': lazyPage(() => import('./companies/verifications-page.tsx')),
  '/admin/tenants': lazyPage(() => import('./companies/tenants-page.tsx')),
  '/admin/workspaces': lazyPage(() => import('./companies/workspaces-page.tsx')),
  '/admin/settings': lazyPage(() => import('./platform/settings-page.tsx')),
  '/admin/monitoring': lazyPage(() => import('./platform/monitoring-page.tsx')),
  '/admin/mail': lazyPage(() => import('./platform/mail-page.tsx')),
  '/admin/users': lazyPage(() => import('./people/users-page.tsx')),
  '/admin/roles': lazyPage(() => import('./people/roles-page.tsx')),
  '/admin/guide': lazyPage(() => import('./guide-page.tsx')),
}
