/*
 * Defines the register for payments at the end or early end of work, whose three types share one
 * form but follow different tax rules. The chosen type decides which wage is asked for, what the
 * years mean and which rule finds the tax. Payments of one type are added up, and each owes what
 * the sum owes less what was withheld before.
 */
import { toCents } from '../../money.ts'
import { employeeField, type IncomeValues, incomeRegister, longRemarkField } from './register.ts'
import { earlyRetirementPay, internalRetirementPay, severancePay, terminationPay } from './taxes.ts'

/**
 * These values are compared literally in the field conditions, the fault check and assess, so a
 * changed or added one must be followed through there.
 */
const types = [
  { value: 'termination', label: '解除劳动合同' },
  { value: 'early_retirement', label: '提前退休' },
  { value: 'internal_retirement', label: '内退' },
] as const

/**
 * Returns a predicate, so that it can serve directly as a field's isAskedOf.
 */
const isOf = (type: (typeof types)[number]['value']) => (entry: IncomeValues) => entry.severance_type === type

export const severancePayments = incomeRegister({
  kind: 'severance',
  path: 'severance-payments',
  rows: 'payments',
  rights: 'staff',
  names: { day: 'termination_date', gross: 'severance_amount', tax: 'income_tax' },
  filters: ['period'],
  fields: [
    employeeField,
    {
      name: 'severance_type',
      label: '补偿类型',
      type: 'choice',
      isRequired: true,
      options: types,
      start: 'termination',
    },
    { name: 'termination_date', label: '离职日期', type: 'day', isRequired: true },
    {
      name: 'years_of_service',
      label: '工作年限（年）',
      type: 'number',
      isRequired: true,
      placeholder: '0.00',
      // The same field holds the years worked or the years left until the statutory age, and only
      // the latter enters the tax.
      labelFor: (entry) => (isOf('termination')(entry) ? '工作年限（年）' : '距法定退休年限（年）'),
    },
    {
      name: 'local_avg_salary',
      label: '当地平均工资（月）',
      type: 'amount',
      isRequired: true,
      hint: '上年职工平均工资，按月填写',
      isAskedOf: isOf('termination'),
    },
    {
      name: 'monthly_wage',
      label: '当月工资',
      type: 'amount',
      isRequired: true,
      hint: '办理内退当月的工资薪金',
      isAskedOf: isOf('internal_retirement'),
    },
    { name: 'severance_amount', label: '补偿金总额', type: 'amount', isRequired: true },
    longRemarkField('可选'),
  ],
  columns: [
    { title: '员工', name: 'employee_name' },
    { title: '补偿类型', name: 'severance_type', type: 'choice' },
    { title: '离职日期', name: 'termination_date' },
    { title: '工作年限', name: 'years_of_service', type: 'years', yields: 1 },
    { title: '补偿金总额', name: 'severance_amount', type: 'amount' },
    { title: '免税额', name: 'exempt_amount', type: 'amount', yields: 2 },
    { title: '应纳税额', name: 'income_tax', type: 'amount' },
  ],
  texts: {
    title: '解除劳动关系补偿金',
    hint: '补偿金免税额 = 当地平均工资（月）× 36，超过部分单独按综合所得年度税率表计税',
    entry: '补偿金',
    add: '新增补偿金',
    newTitle: '新增补偿金记录',
    editTitle: '编辑补偿金记录',
    created: '补偿金记录已创建',
    posted: '过账成功',
    removed: '删除成功',
    exportName: '补偿金申报表',
    importTitle: '从CSV导入补偿金',
  },
  file: {
    name: '补偿金',
    fields: [
      'employee_id',
      'severance_type',
      'termination_date',
      'years_of_service',
      'local_avg_salary',
      'monthly_wage',
      'severance_amount',
      'remark',
    ],
  },
  // Both retirement rules divide the payment by these years, so zero must be stopped here; text
  // such as 0.00 counts as zero too. A termination may have zero years, because its tax doesn't
  // use them.
  faultIn: ({ severance_type, years_of_service }) =>
    severance_type !== 'termination' && Number(years_of_service) === 0
      ? ['years_of_service', '距法定退休年限必须大于 0']
      : undefined,
  isByYear: true,
  assess: (entry, month, earlier) => {
    const { severance_type: type, years_of_service: years } = entry
    // One variable carries either the place's average wage or the employee's own. The fallback
    // covers empty text where a wage is not asked for, as for early retirement, whose rule ignores
    // it.
    const wage = toCents((type === 'termination' ? entry.local_avg_salary : entry.monthly_wage) || '0')
    // Filtered by type but not by month: parts paid in May and July still count as one
    // compensation.
    const alike = earlier.filter((paid) => paid.entry.severance_type === type)
    // The callback receives the sum of this payment and the earlier ones, not this payment alone.
    // It applies the wage, years and month of the present entry to that whole, and severancePay
    // then takes off the earlier taxable amounts and tax.
    return severancePay(toCents(entry.severance_amount), alike, (whole) => {
      if (type === 'early_retirement') return earlyRetirementPay(whole, years, month)
      if (type === 'internal_retirement') return internalRetirementPay(whole, wage, years, month)
      return terminationPay(whole, wage, month)
    })
  },
})
