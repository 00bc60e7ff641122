/*
 * Describes the register of homes sold to staff below the market price: its fields, columns, texts
 * and file layout, and how the taxable advantage is worked out. The advantage is what remains of
 * the market price after the price paid and the expenses, and it is handed to the flat tax that
 * other registers can share.
 */
import { notBelowZero, toCents } from '../../money.ts'
import { employeeField, incomeRegister, longRemarkField } from './register.ts'
import { flatTax } from './taxes.ts'

/**
 * Gross is called discount_amount, because the income is the advantage and not the price of the
 * home. No name is given for the tax, which the columns and the preview read as withholding_tax.
 */
export const discountHousing = incomeRegister({
  kind: 'discount_housing',
  path: 'discount-housing-sale',
  rows: 'sales',
  rights: 'staff',
  names: { day: 'sale_date', gross: 'discount_amount', net: 'net_benefit' },
  filters: ['period'],
  fields: [
    employeeField,
    { name: 'sale_date', label: '购房日期', type: 'day', isRequired: true },
    {
      name: 'property_address',
      label: '房产地址',
      type: 'text',
      isRequired: true,
      isWide: true,
      longest: 200,
      placeholder: '省市区街道门牌号',
    },
    { name: 'market_price', label: '市场价格 (元)', type: 'amount', isRequired: true },
    { name: 'purchase_price', label: '实际支付价格 (元)', type: 'amount' },
    { name: 'reasonable_expenses', label: '合理费用 (元)', type: 'amount' },
    longRemarkField('购房合同编号等'),
  ],
  columns: [
    { title: '员工', name: 'employee_name' },
    { title: '房产地址', name: 'property_address', yields: 1 },
    { title: '购房日期', name: 'sale_date' },
    { title: '市场价格', name: 'market_price', type: 'amount' },
    { title: '实际支付', name: 'purchase_price', type: 'amount', yields: 2 },
    { title: '应纳税所得', name: 'taxable_income', type: 'amount' },
    { title: '代扣税额', name: 'withholding_tax', type: 'amount' },
  ],
  texts: {
    title: '低价购房所得',
    hint: '低价购房所得 = (市场价格 - 实际支付价格 - 合理费用) × 20%',
    entry: '低价购房',
    add: '新增购房记录',
    newTitle: '新增低价购房记录',
    editTitle: '编辑低价购房记录',
    created: '低价购房记录已创建',
    posted: '过账成功',
    removed: '删除成功',
    exportName: '低价购房',
    importTitle: '从CSV导入低价购房',
  },
  file: {
    name: '低价购房',
    fields: [
      'employee_id',
      'sale_date',
      'property_address',
      'market_price',
      'purchase_price',
      'reasonable_expenses',
      'remark',
    ],
  },
  preview: [
    ['优惠金额', 'discount_amount'],
    ['应纳税所得额', 'taxable_income'],
    ['代扣税额 (20%)', 'withholding_tax'],
    ['净收益', 'net_benefit'],
  ],
  assess: ({ market_price, purchase_price, reasonable_expenses }) => {
    // Price paid and expenses are optional, and || turns an empty text into zero as well as null.
    // With 1,000,000 as market price, 700,000 paid and 50,000 of expenses, 250,000 is left, on
    // which the 20% in the hint makes 50,000.
    const discount = toCents(market_price) - toCents(purchase_price || '0') - toCents(reasonable_expenses || '0')
    // Somebody who paid more than the market price has no negative income: the difference is held
    // at zero before it is taxed.
    return flatTax(notBelowZero(discount))
  },
})
