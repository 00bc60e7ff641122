import { keysOf } from '../../options.ts'

/** What family, home and study deduct from income, in the order in which people choose it. */
export const EmployeeTaxDeductionTypeLabels = {
  infant_care: '3岁以下婴幼儿照护',
  children_education: '子女教育',
  continuing_education: '继续教育',
  serious_illness: '大病医疗',
  housing_loan: '住房贷款利息',
  housing_rent: '住房租金',
  elderly_support: '赡养老人',
} as const
export type DeductionType = keyof typeof EmployeeTaxDeductionTypeLabels
export const DeductionTypes = keysOf(EmployeeTaxDeductionTypeLabels)

/** The payroll tab's types, two of which have names of their own there. */
export const SpecialDeductionTypeLabels = {
  child_education: '子女教育',
  continuing_education: '继续教育',
  medical: '大病医疗',
  housing_loan: '住房贷款利息',
  housing_rent: '住房租金',
  elderly_support: '赡养老人',
  infant_care: '3岁以下婴幼儿照护',
} as const
export type SpecialDeductionType = keyof typeof SpecialDeductionTypeLabels
export const SpecialDeductionTypes = keysOf(SpecialDeductionTypeLabels)

/** Where people tell of them: a part of somebody's wages may come from each. */
export const deductionPlaces = {
  settings: '“税务扣除设置”',
  payroll: '薪酬个税的“专项扣除”',
  register: '“员工档案”',
} as const

export const sameType = (type: SpecialDeductionType | DeductionType): DeductionType => {
  if (type === 'child_education') return 'children_education'
  return type === 'medical' ? 'serious_illness' : type
}
