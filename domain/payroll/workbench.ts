import { AdvancedPayrollFeatures, CorePayrollFeatures } from '../workspaces/payroll-features.ts'
import type { Workspace } from '../workspaces/record.ts'
import { storedPayrollFeatures } from '../workspaces/settings.ts'

/** The tabs of the workbench by what they are about; each is a feature that a company may switch off. */
const PayrollTabCatalogue = [
  {
    label: '档案管理',
    description: '基础数据',
    tabs: ['employees', 'labor-contracts', 'withholding-agent', 'special-deductions', 'filings', 'pension-deductions'],
  },
  {
    label: '综合所得',
    description: '工资劳务',
    tabs: ['payroll', 'annual-bonus', 'severance-payments', 'labor-fee', 'royalty-income'],
  },
  {
    label: '资本所得',
    description: '股权财产',
    tabs: ['equity-incentive', 'dividend', 'property-transfer', 'incidental-income'],
  },
  { label: '其他所得', description: '低频业务', tabs: ['discount-housing', 'pension-payments'] },
] as const

export type PayrollTabId = (typeof PayrollTabCatalogue)[number]['tabs'][number]
export type PayrollGroupLabel = (typeof PayrollTabCatalogue)[number]['label']

export const groupLabelOf = (tab: PayrollTabId): PayrollGroupLabel =>
  PayrollTabCatalogue.find(({ tabs }) => tabs.some((id) => id === tab))?.label ?? '档案管理'

export interface PayrollGroup {
  label: PayrollGroupLabel
  description: string
  tabs: { id: PayrollTabId; label: string }[]
}

const labels = new Map([...CorePayrollFeatures, ...AdvancedPayrollFeatures].map(({ key, label }) => [key, label]))

/**
 * What a company has left switched on. Shares for the staff are rare in a micro enterprise, so there the tab waits until
 * somebody switches it on.
 */
export function payrollGroupsOf({
  enterprise_scale,
  settings,
}: Pick<Workspace, 'enterprise_scale' | 'settings'>): PayrollGroup[] {
  const chosen = storedPayrollFeatures(settings)
  const isOn = (id: PayrollTabId) =>
    chosen ? chosen.includes(id) : id !== 'equity-incentive' || enterprise_scale !== 'micro'
  return PayrollTabCatalogue.map(({ label, description, tabs }) => ({
    label,
    description,
    tabs: tabs.filter(isOn).map((id) => ({ id, label: labels.get(id) ?? id })),
  }))
}
