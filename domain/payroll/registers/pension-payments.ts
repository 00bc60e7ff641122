/*
 * Describes the register of pensions paid out, with three types taxed in different ways. The type
 * chosen in the form steers assess: two types have a fixed rate and look at the single payment,
 * while an annuity goes through progressive rates together with the earlier annuities. The figures
 * then appear in the table as taxable income, tax and net payment.
 */
import { toCents } from '../../money.ts'
import { idNumberField, incomeRegister, longRemarkField } from './register.ts'
import { annuity, deferredPension } from './taxes.ts'

/**
 * Two of these values are compared by name in assess. A type added here without a branch there
 * would be taxed as an annuity.
 */
const types = [
  { value: 'annuity', label: '年金领取' },
  { value: 'deferred_commercial', label: '税收递延型商业养老金' },
  { value: 'personal_pension', label: '个人养老金' },
] as const

export const pensionPayments = incomeRegister({
  kind: 'pension_payment',
  path: 'pension-payments',
  rows: 'payments',
  rights: 'staff',
  names: { gross: 'monthly_amount', tax: 'income_tax' },
  filters: ['period'],
  fields: [
    { name: 'payee_name', label: '领取人姓名', type: 'text', isRequired: true, placeholder: '姓名' },
    idNumberField,
    { name: 'pension_type', label: '年金类型', type: 'choice', isRequired: true, options: types, start: 'annuity' },
    { name: 'period', label: '所属期', type: 'month', isRequired: true },
    { name: 'monthly_amount', label: '月度领取金额 (元)', type: 'amount', isRequired: true },
    { name: 'cumulative_amount', label: '累计领取金额 (元)', type: 'amount' },
    longRemarkField('年金方案、领取说明等'),
  ],
  columns: [
    { title: '领取人', name: 'payee_name' },
    { title: '身份证号', name: 'id_card_no', type: 'idNumber', yields: 3 },
    { title: '年金类型', name: 'pension_type', type: 'choice', yields: 4 },
    { title: '所属期', name: 'period' },
    { title: '月度领取', name: 'monthly_amount', type: 'amount' },
    { title: '累计领取', name: 'cumulative_amount', type: 'amount', yields: 2 },
    { title: '应纳税所得', name: 'taxable_income', type: 'amount', yields: 1 },
    { title: '个人所得税', name: 'income_tax', type: 'amount' },
    { title: '实发金额', name: 'net_payment', type: 'amount' },
  ],
  texts: {
    title: '年金领取',
    hint: '年金领取按"工资薪金所得"计税（3%-45%七级累进），税收递延型商业养老金按75%计入',
    entry: '年金领取',
    add: '新增年金领取',
    newTitle: '新增年金领取记录',
    editTitle: '编辑年金领取记录',
    created: '年金领取记录已创建',
    posted: '过账成功',
    removed: '删除成功',
    exportName: '年金领取',
    importTitle: '从CSV导入年金领取',
  },
  file: {
    name: '年金领取',
    fields: ['payee_name', 'id_card_no', 'pension_type', 'period', 'monthly_amount', 'cumulative_amount', 'remark'],
    leavesAs: 'filing',
  },
  isByYear: true,
  // The typed cumulative_amount is for information and doesn't enter the tax; what came before is
  // taken from the earlier entries.
  assess: ({ monthly_amount, pension_type }, month, earlier) => {
    const gross = toCents(monthly_amount)
    // Three quarters are taxed at 10%: of 1000.00, 750.00 is taxable and 75.00 is withheld.
    if (pension_type === 'deferred_commercial') return deferredPension(gross, '0.75', '0.1')
    // The whole sum is taxed at 3%, so 1000.00 bears 30.00.
    if (pension_type === 'personal_pension') return deferredPension(gross, '1', '0.03')
    // Without this filter, payments already taxed at a fixed rate would push the annuity into
    // higher brackets.
    const alike = earlier.filter(({ entry }) => entry.pension_type === pension_type)
    return annuity(gross, month, alike)
  },
})
