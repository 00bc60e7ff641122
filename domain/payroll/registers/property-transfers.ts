/*
 * Describes the register of property sales, where the gain is taxed and not the income. The form
 * takes the income, the original value and the expenses; assess subtracts, taxes the difference
 * and adds the net gain as a detail of its own. Table and preview show these results by name, and
 * the voucher of other registers has no counterpart here.
 */
import { toCents, toDecimal } from '../../money.ts'
import { idNumberField, incomeRegister, longRemarkField } from './register.ts'
import { flatTax } from './taxes.ts'

const types = [
  { value: 'equity', label: '股权转让' },
  { value: 'real_estate', label: '房产转让' },
  { value: 'other', label: '其他财产' },
] as const

/**
 * The register calls payee, day and gross by names of its own. Being the gross amount,
 * transfer_income must be above zero, while original_value may be 0.
 */
export const propertyTransfers = incomeRegister({
  kind: 'property_transfer',
  path: 'property-transfer',
  rows: 'transfers',
  rights: 'classified',
  names: { payee: 'transferor_name', day: 'transfer_date', gross: 'transfer_income' },
  filters: ['period'],
  fields: [
    { name: 'transferor_name', label: '转让方姓名', type: 'text', isRequired: true, placeholder: '姓名' },
    idNumberField,
    { name: 'transfer_date', label: '转让日期', type: 'day', isRequired: true },
    { name: 'property_type', label: '财产类型', type: 'choice', isRequired: true, options: types, start: 'equity' },
    { name: 'transfer_income', label: '转让收入 (元)', type: 'amount', isRequired: true },
    { name: 'original_value', label: '财产原值 (元)', type: 'amount', isRequired: true },
    { name: 'reasonable_expenses', label: '合理费用 (元)', type: 'amount' },
    longRemarkField('转让说明、合同编号等'),
  ],
  columns: [
    { title: '转让方', name: 'transferor_name' },
    { title: '身份证号', name: 'id_card_no', type: 'idNumber', yields: 3 },
    { title: '转让日期', name: 'transfer_date' },
    { title: '财产类型', name: 'property_type', type: 'choice' },
    { title: '转让收入', name: 'transfer_income', type: 'amount' },
    { title: '财产原值', name: 'original_value', type: 'amount', yields: 2 },
    { title: '合理费用', name: 'reasonable_expenses', type: 'amount', yields: 1 },
    { title: '应纳税所得', name: 'taxable_income', type: 'amount', yields: 4 },
    { title: '代扣税额', name: 'withholding_tax', type: 'amount' },
  ],
  texts: {
    title: '财产转让所得',
    hint: '财产转让所得 = (转让收入 - 财产原值 - 合理费用) × 20%',
    entry: '财产转让',
    add: '新增转让',
    newTitle: '新增财产转让记录',
    editTitle: '编辑财产转让记录',
    created: '财产转让记录已创建',
    posted: '过账成功',
    removed: '删除成功',
    exportName: '财产转让所得',
    importTitle: '从CSV导入财产转让',
  },
  file: {
    name: '财产转让',
    fields: [
      'transferor_name',
      'id_card_no',
      'transfer_date',
      'property_type',
      'transfer_income',
      'original_value',
      'reasonable_expenses',
      'remark',
    ],
  },
  preview: [
    ['应纳税所得', 'taxable_income'],
    ['代扣税额 (20%)', 'withholding_tax'],
    ['净收益', 'net_gain'],
  ],
  assess: (entry) => {
    const income = toCents(entry.transfer_income)
    // Expenses are optional and arrive as '' when left out, hence the '0' for toCents. An income
    // of 500,000.00 less 300,000.00 of original value and 20,000.00 of expenses gives 180,000.00.
    // The result is negative when a sale makes a loss.
    const gain = income - toCents(entry.original_value) - toCents(entry.reasonable_expenses || '0')
    // The second argument is what gets taxed. Without it the tax would fall on the full income, as
    // it does for dividends.
    const figures = flatTax(income, gain)
    // In the example the tax is 36,000.00, so net_gain is 144,000.00. It says what the seller has
    // earned, not what is paid out, and the preview finds it by this key.
    return { ...figures, details: { net_gain: toDecimal(gain - figures.tax) } }
  },
})
