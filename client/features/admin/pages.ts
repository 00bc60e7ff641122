/*
 * Maps console paths to the screens that fill them. Each value wraps a dynamic import in a
 * function, so a screen's module is loaded when that function is called and not when this table is
 * read. Import paths stay literal strings, which lets a bundler find each module and split it off.
 */
import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import type { ConsolePath } from '#domain/admin/pages.ts'

/**
 * Partial lets a console path go without a screen, so a lookup may give undefined. A key that is
 * not a ConsolePath fails type checking, hence a new screen needs its path declared there first.
 * The paths for a new tax rule and an existing one load the same module; only the latter carries
 * an id.
 */
export const adminScreens: Partial<Record<ConsolePath, LoadablePage>> = {
  '/admin/tax-rules': lazyPage(() => import('./tax-rules/tax-rules-page.tsx')),
  '/admin/tax-rules/new': lazyPage(() => import('./tax-rules/tax-rule-edit-page.tsx')),
  '/admin/tax-rules/:id': lazyPage(() => import('./tax-rules/tax-rule-edit-page.tsx')),
  '/admin/tax-rules/:id/versions': lazyPage(() => import('./tax-rules/tax-rule-versions-page.tsx')),
  '/admin/tax-calendar': lazyPage(() => import('./filing-days/tax-calendar-page.tsx')),
  '/admin/dashboard': lazyPage(() => import('./platform/dashboard-page.tsx')),
  '/admin/workspace-verifications': lazyPage(() => import('./companies/verifications-page.tsx')),
  '/admin/tenants': lazyPage(() => import('./companies/tenants-page.tsx')),
  '/admin/workspaces': lazyPage(() => import('./companies/workspaces-page.tsx')),
  '/admin/settings': lazyPage(() => import('./platform/settings-page.tsx')),
  '/admin/monitoring': lazyPage(() => import('./platform/monitoring-page.tsx')),
  '/admin/mail': lazyPage(() => import('./platform/mail-page.tsx')),
  '/admin/compliance-kb': lazyPage(() => import('./knowledge/knowledge-page.tsx')),
  '/admin/regulation-sources': lazyPage(() => import('./regulations/regulation-sources-page.tsx')),
  '/admin/policy-submissions': lazyPage(() => import('./policy-leads/policy-submissions-page.tsx')),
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
