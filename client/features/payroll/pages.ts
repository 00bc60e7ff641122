import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { payrollPages } from '#domain/payroll/pages.ts'

export const payrollScreens = {
  '/payroll': lazyPage(
    () => import('./payroll-page.tsx'),
    phoneScreen(() => import('./phone/mobile-payroll.tsx'), { understands: ['tab', 'month'], isMenu: true }),
  ),
  '/settings/tax-deductions': lazyPage(
    () => import('./deductions/tax-deduction-settings-page.tsx'),
    phoneScreen(() => import('./phone/tax-deductions-notice.tsx')),
  ),
  '/tech-achievements': lazyPage(() => import('./achievements/tech-achievements-page.tsx')),
} satisfies Screens<typeof payrollPages>
