/**
 * Decides which payroll modules are switched on, as lists of keys from a core and an advanced
 * group. One function gives the starting selection for a company's size, the other turns a whole
 * group on or off in an existing selection; both return new arrays and leave their input alone.
 * The required flag serves both: it marks what the smallest companies start with and what
 * switching a group off leaves in place.
 */
export interface PayrollFeature {
  readonly key: string
  readonly label: string
  readonly required?: boolean
  readonly hint?: string
}

/**
 * Four of the ten are required. The order here is the order of the default keys.
 */
export const CorePayrollFeatures: readonly PayrollFeature[] = [
  { key: 'employees', label: '员工档案', required: true },
  { key: 'labor-contracts', label: '劳动合同' },
  { key: 'withholding-agent', label: '扣缴义务人', required: true },
  { key: 'special-deductions', label: '专项扣除' },
  { key: 'filings', label: '个税申报汇总', required: true },
  { key: 'payroll', label: '工资薪金', required: true },
  { key: 'annual-bonus', label: '全年一次性奖金' },
  { key: 'severance-payments', label: '补偿金' },
  { key: 'labor-fee', label: '劳务报酬' },
  { key: 'royalty-income', label: '稿酬/特许权' },
]

/**
 * None is required, so switching this group off removes all of it.
 */
export const AdvancedPayrollFeatures: readonly PayrollFeature[] = [
  { key: 'pension-deductions', label: '年金扣除', hint: '仅企业年金企业需要' },
  { key: 'equity-incentive', label: '股权激励', hint: '适用于股权激励计划' },
  { key: 'overseas-dispatch', label: '派员出境', hint: '有境外业务时启用' },
  { key: 'discount-housing', label: '低价购房', hint: '提供员工购房福利' },
  { key: 'pension-payments', label: '养老金', hint: '雇佣退休返聘人员' },
  { key: 'dividend', label: '股息红利', hint: '有投资收益业务' },
  { key: 'property-transfer', label: '财产转让', hint: '偶发业务' },
  { key: 'incidental-income', label: '偶然所得', hint: '偶发业务' },
]

const keysOf = (features: readonly PayrollFeature[]) => features.map(({ key }) => key)

/** The larger the company, the more of the payroll workbench it is shown. */
export function defaultPayrollFeatures(enterpriseScale: string | null | undefined): string[] {
  // A scale that is null, undefined or empty counts as micro and gets the four required keys.
  if (!enterpriseScale || enterpriseScale === 'micro') {
    return keysOf(CorePayrollFeatures.filter(({ required }) => required))
  }
  // A small company gets the 10 core keys; any other scale, even an unrecognised one, gets all 18.
  const core = keysOf(CorePayrollFeatures)
  return enterpriseScale === 'small' ? core : [...core, ...keysOf(AdvancedPayrollFeatures)]
}

/** Takes a whole group out when all of it is on, except what payroll can't do without; else adds what is missing. */
export function togglePayrollGroup(selection: readonly string[], group: readonly PayrollFeature[]): string[] {
  // With the core group fully on, the first toggle leaves its four required keys; the group is
  // then incomplete, so the next toggle restores it.
  const isAllOn = group.every(({ key }) => selection.includes(key))
  // The Set keeps keys that are already selected in their place and adds no duplicates.
  if (!isAllOn) return [...new Set([...selection, ...keysOf(group)])]
  const removed = keysOf(group.filter(({ required }) => !required))
  return selection.filter((key) => !removed.includes(key))
}
