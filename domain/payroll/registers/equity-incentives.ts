/*
 * Describes the register of equity incentives granted to employees, from grant to exercise. Values
 * pass their field checks, then faultIn compares the two dates, and assess works out the taxable
 * gain from quantity and prices. An entry may be kept without an exercise date and filled in
 * later; until then its figures are zero. Gains of one year are taxed together, which is why
 * assess hands on the earlier entries.
 */
import { inOrder } from '../../inputs.ts'
import { worthOf } from '../../money.ts'
import { employeeField, incomeRegister, remarkField } from './register.ts'
import { equityGain } from './taxes.ts'

/**
 * The value is what an entry holds, the label what people see. Files carry the label too, and
 * typedIn in file.ts finds the value by it, so a changed label makes files written before
 * unreadable in this column.
 */
const types = [
  { value: 'stock_option', label: '股票期权' },
  { value: 'restricted_stock', label: '限制性股票' },
  { value: 'stock_appreciation_rights', label: '股票增值权' },
] as const

export const equityIncentives = incomeRegister({
  kind: 'equity_incentive',
  path: 'equity-incentive',
  rows: 'records',
  rights: 'staff',
  names: { day: 'exercise_date', tax: 'income_tax' },
  filters: ['employee_id'],
  fields: [
    { ...employeeField, isFixed: true },
    {
      name: 'incentive_type',
      label: '激励类型',
      type: 'choice',
      isRequired: true,
      options: types,
      start: 'stock_option',
    },
    { name: 'grant_date', label: '授予日期', type: 'day', isRequired: true, isFixed: true },
    { name: 'exercise_date', label: '行权日期', type: 'day', hint: '行权或解禁后填写，当年计税' },
    { name: 'grant_quantity', label: '授予数量', type: 'count', isRequired: true, isFixed: true, placeholder: '0' },
    { name: 'exercise_price', label: '行权价格', type: 'amount', isRequired: true },
    {
      name: 'market_price',
      label: '市场价格',
      type: 'amount',
      isRequired: true,
      hint: '限制性股票填写登记日与解禁日市价的平均值',
    },
    { name: 'amortization_months', label: '分摊月数', type: 'count', isRequired: true, start: '12' },
    { ...remarkField, placeholder: '选填' },
  ],
  columns: [
    { title: '激励类型', name: 'incentive_type', type: 'choice' },
    { title: '授予日期', name: 'grant_date', yields: 4 },
    { title: '行权日期', name: 'exercise_date' },
    { title: '授予数量', name: 'grant_quantity', type: 'count', yields: 3 },
    { title: '行权价格', name: 'exercise_price', type: 'amount', yields: 1 },
    { title: '市场价格', name: 'market_price', type: 'amount', yields: 2 },
    { title: '应纳税所得额', name: 'taxable_income', type: 'amount' },
    { title: '应纳税额', name: 'income_tax', type: 'amount' },
  ],
  texts: {
    title: '股权激励',
    hint: '同一年度内的所得合并，单独按综合所得年度税率表计税',
    entry: '股权激励',
    about: '点击右上角"新增记录"按钮创建第一条记录',
    add: '新增记录',
    newTitle: '新增股权激励记录',
    editTitle: '编辑股权激励记录',
    created: '创建成功',
    posted: '过账成功',
    removed: '删除成功',
    exportName: '股权激励所得申报表',
    importTitle: '从CSV导入股权激励数据',
  },
  file: {
    name: '股权激励',
    fields: [
      'employee_id',
      'incentive_type',
      'grant_date',
      'exercise_date',
      'grant_quantity',
      'exercise_price',
      'market_price',
      'amortization_months',
      'remark',
    ],
  },
  isByYear: true,
  batch: 'post and delete',
  needsEmployee: true,
  // Runs once each field has passed its own check, so grant_date is a real day here, while
  // exercise_date may still be empty. The message is shown at the exercise date.
  faultIn: ({ grant_date, exercise_date }) =>
    inOrder(grant_date, exercise_date) ? undefined : ['exercise_date', '行权日期不能早于授予日期'],
  assess: (entry, month, earlier) => {
    const { grant_quantity: shares, exercise_date, incentive_type } = entry
    // The gain is the difference of two totals: 1000 shares at a market price of 15.00 and an
    // exercise price of 10.00 give 15,000.00 - 10,000.00 = 5,000.00. It is zero or negative when
    // the market price isn't above the exercise price.
    const gain = worthOf(shares, entry.market_price) - worthOf(shares, entry.exercise_price)
    // Before the exercise there is nothing to tax.
    if (!exercise_date || gain <= 0n) return { gross: 0n, taxable: 0n, tax: 0n, net: 0n }
    // Earlier entries go in whatever their type, since options, restricted stock and appreciation
    // rights share one year's income. Filtering by type would start the rate table afresh for
    // each.
    const figures = equityGain(gain, month, earlier)
    // Appreciation rights are settled in money, so their net figure stands. The other two types
    // hand over shares: nothing is paid out, and net becomes 0n while gross, taxable and tax stay
    // as computed.
    return incentive_type === 'stock_appreciation_rights' ? figures : { ...figures, net: 0n }
  },
})
