import type { Icon } from '@phosphor-icons/react'
import { CurrencyCnyIcon } from '@phosphor-icons/react/CurrencyCny'
import { FolderUserIcon } from '@phosphor-icons/react/FolderUser'
import { StackIcon } from '@phosphor-icons/react/Stack'
import { TrendUpIcon } from '@phosphor-icons/react/TrendUp'
import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import type { WithheldKind } from '#domain/payroll/kinds.ts'
import type { PayrollGroupLabel, PayrollTabId } from '#domain/payroll/workbench.ts'

export const groupIcons: Readonly<Record<PayrollGroupLabel, Icon>> = {
  档案管理: FolderUserIcon,
  综合所得: CurrencyCnyIcon,
  资本所得: TrendUpIcon,
  其他所得: StackIcon,
}

const registerTab = (kind: WithheldKind) =>
  lazyPage(async () => ({ default: (await import('./registers/register-tabs.tsx')).registerTabs[kind] }))

export const payrollTabs: Readonly<Record<PayrollTabId, LoadablePage>> = {
  employees: lazyPage(() => import('./staff/employees-tab.tsx')),
  'labor-contracts': lazyPage(() => import('./contracts/labor-contracts-tab.tsx')),
  'withholding-agent': lazyPage(() => import('./withholding-agent-panel.tsx')),
  'special-deductions': lazyPage(() => import('./deductions/special-deduction-tab.tsx')),
  filings: lazyPage(() => import('./filings/iit-filings-tab.tsx')),
  'pension-deductions': registerTab('pension_deduction'),

  payroll: lazyPage(() => import('./wages/payroll-records-tab.tsx')),
  'annual-bonus': registerTab('annual_bonus'),
  'severance-payments': registerTab('severance'),
  'labor-fee': registerTab('labor_fee'),
  'royalty-income': registerTab('royalty'),

  'equity-incentive': registerTab('equity_incentive'),
  dividend: registerTab('dividend'),
  'property-transfer': registerTab('property_transfer'),
  'incidental-income': registerTab('incidental'),

  'discount-housing': registerTab('discount_housing'),
  'pension-payments': registerTab('pension_payment'),
}
