import { lazyPage } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { payrollPages } from '#domain/payroll/pages.ts'

export const payrollScreens = {
  '/payroll': lazyPage(() => import('./payroll-page.tsx')),
  '/settings/tax-deductions': lazyPage(() => import('./deductions/tax-deduction-settings-page.tsx')),
  '/tech-achievements': lazyPage(() => import('./achievements/tech-achievements-page.tsx')),
} satisfies Screens<typeof payrollPages>
