import { useLocation } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'

const calendar = lazyPage(() => import('./calendar/calendar-todos.tsx'))
const calculator = lazyPage(() => import('./calculator/tax-calculator-page.tsx'))
const mainlandPages: Readonly<Record<string, LoadablePage>> = {
  '/tax-calculator': calculator,
  '/tax-filing-forms': lazyPage(() => import('./returns/tax-filing-forms-page.tsx')),
  '/tax-advanced': lazyPage(() => import('./deductions/tax-advanced-page.tsx')),
}

/** The mainland's tax tools; a company from elsewhere finds its calendar in their place. */
export default function JurisdictionTaxRoute() {
  const company = useWorkspace().currentWorkspace
  const { pathname } = useLocation()
  const { Page } = jurisdictionOf(company ?? {}) === 'CN' ? (mainlandPages[pathname] ?? calculator) : calendar
  return <Page />
}
