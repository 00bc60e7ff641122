/*
 * Describes the register of annual bonuses as data: its fields, columns, texts and voucher
 * preview, together with the one calculation that is its own. That calculation either taxes a
 * bonus by itself or leaves it to the year's wages, depending on the chosen method.
 */
import { toCents } from '../../money.ts'
import { employeeField, incomeRegister, remarkField } from './register.ts'
import { separateBonus } from './taxes.ts'

/**
 * The values are compared as text elsewhere: assess and the declaration sheets both look for
 * 'combined' and treat anything else as separate, so renaming one here would silently change the
 * tax and the sheet.
 */
const methods = [
  { value: 'separate', label: '单独计税（推荐）', short: '单独计税' },
  { value: 'combined', label: '合并计税（并入综合所得）', short: '合并计税' },
] as const

/**
 * The voucher lines balance only while tax and net together make up the bonus, which assess keeps
 * for a combined bonus by setting the tax to zero and the net to the gross.
 */
export const annualBonus = incomeRegister({
  kind: 'annual_bonus',
  path: 'annual-bonus',
  rows: 'bonuses',
  rights: 'staff',
  names: { gross: 'bonus_amount', tax: 'income_tax', net: 'net_bonus' },
  filters: ['year'],
  fields: [
    { name: 'year', label: '年度', type: 'year', isRequired: true, isFixed: true, isGiven: true },
    employeeField,
    { name: 'bonus_amount', label: '年终奖金额', type: 'amount', isRequired: true },
    {
      name: 'tax_method',
      label: '计税方式',
      type: 'choice',
      isRequired: true,
      options: methods,
      start: 'separate',
      hint: '合并计税的个税在保存后按全年收入计算。',
    },
    remarkField,
  ],
  columns: [
    { title: '员工', name: 'employee_name' },
    { title: '年终奖金额', name: 'bonus_amount', type: 'amount' },
    { title: '计税方式', name: 'tax_method', type: 'choice' },
    { title: '应纳税所得额', name: 'taxable_income', type: 'amount', yields: 1 },
    { title: '代扣个税', name: 'income_tax', type: 'amount' },
    { title: '实发金额', name: 'net_bonus', type: 'amount' },
  ],
  texts: {
    title: '年终奖管理',
    hint: '年终奖可选择单独计税（一年一次）或合并计税（并入综合所得）',
    entry: '年终奖',
    add: '新增年终奖',
    newTitle: '新增年终奖',
    created: '年终奖记录已创建',
    posted: '年终奖已过账，会计凭证已生成',
    removed: '年终奖记录已删除',
    exportName: '全年一次性奖金申报表',
  },
  isInWages: true,
  preview: [
    ['代扣个税：', 'income_tax'],
    ['实发金额：', 'net_bonus'],
  ],
  posting: {
    title: '过账年终奖',
    facts: [
      ['员工：', 'employee_name'],
      ['年终奖金额：', 'bonus_amount'],
      ['代扣个税：', 'income_tax'],
      ['实发金额：', 'net_bonus'],
    ],
    voucher: [
      ['借：管理费用', 'bonus_amount'],
      ['贷：应付职工薪酬-工资', 'bonus_amount'],
      ['借：应付职工薪酬-工资', 'bonus_amount'],
      ['贷：应交税费-应交个人所得税', 'income_tax'],
      ['贷：银行存款/库存现金', 'net_bonus'],
    ],
    asksForDay: true,
  },
  assess: ({ bonus_amount, tax_method }, month) => {
    // A combined bonus of 1,000.00 gives gross and net of 100_000n and no tax yet.
    const gross = toCents(bonus_amount)
    // What joins the wages is worked out with everything else of the year.
    return tax_method === 'combined' ? { gross, taxable: 0n, tax: 0n, net: gross } : separateBonus(gross, month)
  },
})
