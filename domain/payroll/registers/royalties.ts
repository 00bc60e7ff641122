/*
 * Defines one register for manuscripts and for the use of rights, then derives a narrower view of
 * it for each type. All views share the same assess function, which goes by the type in the entry
 * and passes only earlier payments of that type to the tax rule.
 */
import { toCents } from '../../money.ts'
import { type IncomeRegister, idNumberField, incomeRegister, remarkField } from './register.ts'
import { royalty } from './taxes.ts'

const types = [
  { value: 'manuscript', label: '稿酬所得' },
  { value: 'royalty', label: '特许权使用费' },
] as const

/**
 * The taxable figure needs its own name because the details already hold taxable_income, the
 * amount before the manuscript reduction. Under the usual name, namedFigures would overwrite that
 * detail with the reduced amount.
 */
export const royalties = incomeRegister({
  kind: 'royalty',
  path: 'royalty-income',
  rows: 'incomes',
  rights: 'classified',
  names: { taxable: 'final_taxable_income' },
  filters: ['recent_period'],
  hasPlainAmounts: true,
  fields: [
    {
      name: 'payee_name',
      label: '收款人姓名',
      type: 'text',
      isRequired: true,
      placeholder: '请输入收款人姓名',
    },
    { ...idNumberField, placeholder: '18位身份证号（可选）' },
    { name: 'income_type', label: '所得类型', type: 'choice', options: types, isFixed: true, isHidden: true },
    { name: 'period', label: '所属期间', type: 'month', isRequired: true, isFixed: true },
    { name: 'payment_date', label: '支付日期', type: 'day', isRequired: true },
    { name: 'gross_amount', label: '含税金额', type: 'amount', isRequired: true, placeholder: '请输入含税金额' },
    { ...remarkField, placeholder: '备注信息（可选）' },
  ],
  columns: [
    { title: '收款人', name: 'payee_name' },
    { title: '期间', name: 'period' },
    { title: '支付日期', name: 'payment_date' },
    { title: '含税金额', name: 'gross_amount', type: 'amount' },
    { title: '费用扣除', name: 'expense_deduction', type: 'amount', yields: 3 },
    { title: '应纳税所得', name: 'taxable_income', type: 'amount', yields: 1 },
    { title: '稿酬减征', name: 'manuscript_reduction', type: 'amount', yields: 2 },
    { title: '计税所得', name: 'final_taxable_income', type: 'amount', yields: 4 },
    { title: '代扣税额', name: 'withholding_tax', type: 'amount' },
    { title: '实付金额', name: 'net_payment', type: 'amount' },
  ],
  texts: {
    title: '稿酬/特许权',
    hint: '同一人同一月份的同类所得合并为一次计税',
    entry: '稿酬/特许权',
    about: '点击「新增记录」按钮创建第一条记录',
    add: '新增记录',
    newTitle: '新增记录',
    editTitle: '编辑记录',
    created: '创建成功',
    posted: '过账成功',
    removed: '删除成功',
    exportName: '稿酬及特许权使用费所得申报表',
  },
  isByYear: true,
  assess: ({ gross_amount, income_type }, month, earlier) => {
    // Without this filter, a right of 3000 after a manuscript of 3000 in the same month would be
    // taxed as part of 6000 and owe 960 - 308 = 652 instead of 440. Months need no filter here,
    // since royalty picks out its own.
    const alike = earlier.filter(({ entry }) => entry.income_type === income_type)
    return royalty(toCents(gross_amount), income_type === 'manuscript', month, alike)
  },
})

/** Each type has a list of its own. */
export const royaltyRegisters = types.map(({ value, label }): IncomeRegister => {
  // Decides what differs between the views: the hint, and whether the reduction has a column, as
  // it is zero for rights. The hidden type field starts with the view's value, so new entries fall
  // under the right type; spreading false adds nothing to the other fields.
  const isManuscript = value === 'manuscript'
  return {
    ...royalties,
    type: value,
    fields: royalties.fields.map((field) => ({
      ...field,
      ...(field.name === 'income_type' && { start: value }),
      ...(field.name === 'gross_amount' && { hint: isManuscript ? '稿酬所得将自动减征30%' : '特许权使用费无减征' }),
    })),
    columns: royalties.columns.filter(({ name }) => isManuscript || name !== 'manuscript_reduction'),
    texts: { ...royalties.texts, title: label, entry: label, newTitle: `新增${label}`, editTitle: `编辑${label}` },
  }
})
