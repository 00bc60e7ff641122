import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { auditPages } from '#domain/audit/pages.ts'

export const auditScreens = {
  '/audit-logs': lazyPage(
    () => import('./audit-logs-page.tsx'),
    phoneScreen(() => import('./phone/mobile-audit-logs.tsx'), { understands: ['status'] }),
  ),
  '/audit-snapshots': lazyPage(() => import('./audit-snapshots-page.tsx')),
} satisfies Screens<typeof auditPages>
