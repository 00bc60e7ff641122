/*
 * Describes the register of employees' payments into a personal pension, which lower the tax on
 * wages and bear none themselves. The form asks for year, month and amounts; assess works out how
 * much of a payment still fits under the yearly limit. Its results travel as details, from which
 * the next entry's assessment reads what has been used up. Entries therefore depend on those
 * before them, and their order matters.
 */
import { notBelowZero, smaller, sumOf, toCents, toDecimal } from '../../money.ts'
import { employeeField, incomeRegister, remarkField } from './register.ts'

/**
 * In cents, so 12,000.00 a year, the sum that the form's hint names.
 */
const yearlyLimit = 1_200_000n

export const pensionDeductions = incomeRegister({
  kind: 'pension_deduction',
  path: 'pension-deductions',
  rows: 'records',
  rights: 'deduction',
  names: { gross: 'contribution_amount' },
  filters: ['employee_id', 'deduction_year'],
  fields: [
    { ...employeeField, isFixed: true },
    { name: 'deduction_year', label: '扣除年度', type: 'year', isRequired: true, isFixed: true },
    { name: 'period', label: '所属期', type: 'month', isRequired: true, isFixed: true },
    { name: 'payment_date', label: '缴费日期', type: 'day' },
    {
      name: 'contribution_amount',
      label: '本期缴费金额',
      type: 'amount',
      isRequired: true,
      hint: '月度限额：1,000元',
    },
    {
      name: 'cumulative_amount',
      label: '年累计缴费金额',
      type: 'amount',
      isRequired: true,
      hint: '年度限额：12,000元',
    },
    { name: 'payment_voucher_no', label: '缴费凭证号', type: 'text', placeholder: '选填' },
    { name: 'pension_account_no', label: '个人养老金账户号', type: 'text', placeholder: '选填' },
    { ...remarkField, placeholder: '选填' },
  ],
  columns: [
    { title: '员工', name: 'employee_name' },
    { title: '所属期', name: 'period' },
    { title: '缴费金额', name: 'contribution_amount', type: 'amount' },
    { title: '年累计缴费', name: 'cumulative_amount', type: 'amount', yields: 4 },
    { title: '可扣除金额', name: 'deductible_amount', type: 'amount' },
    { title: '年累计扣除', name: 'cumulative_deduction', type: 'amount', yields: 3 },
    { title: '年度限额', name: 'annual_limit', type: 'amount', yields: 2 },
    { title: '缴费凭证号', name: 'payment_voucher_no', yields: 1 },
  ],
  texts: {
    title: '个人养老金扣除',
    hint: '过账后，可扣除金额计入当年工资的个税计算，不生成凭证',
    entry: '个人养老金扣除',
    about: '点击右上角"新增记录"按钮创建第一条记录',
    add: '新增记录',
    newTitle: '新增个人养老金扣除记录',
    editTitle: '编辑个人养老金扣除记录',
    created: '创建成功',
    posted: '过账成功',
    removed: '删除成功',
    exportName: '个人养老金扣除申报表',
    importTitle: '导入 CSV',
  },
  file: {
    name: '个人养老金扣除',
    fields: [
      'employee_id',
      'deduction_year',
      'period',
      'payment_date',
      'contribution_amount',
      'cumulative_amount',
      'payment_voucher_no',
      'pension_account_no',
      'remark',
    ],
    leavesAs: 'filing',
  },
  isInWages: true,
  isByYear: true,
  batch: 'post and delete',
  // Comparing the beginnings is enough, because the year is checked to be four digits and the
  // month is written like 2026-01.
  faultIn: ({ period, deduction_year }) =>
    period.startsWith(deduction_year) ? undefined : ['period', '所属期应在扣除年度内'],
  // The typed cumulative_amount plays no part: the running total comes from the earlier entries,
  // which must be those of the same employee and year for the limit to hold.
  assess: ({ contribution_amount }, _, earlier) => {
    const gross = toCents(contribution_amount)
    // Adds up what was deductible, not what was paid, so money paid beyond the limit doesn't count
    // as used. An entry without this detail counts as 0.
    const before = sumOf(earlier.map(({ figures }) => toCents(figures.details?.deductible_amount ?? '0')))
    // With 11,500.00 deducted before, a payment of 1000.00 finds 500.00 left and gets just that,
    // which brings the total to 12,000.00. Once the limit is reached, the rest is held at zero and
    // the next payment gets nothing.
    const deductible = smaller(gross, notBelowZero(yearlyLimit - before))
    // No tax is withheld here, so net equals gross.
    return {
      gross,
      taxable: 0n,
      tax: 0n,
      net: gross,
      details: {
        deductible_amount: toDecimal(deductible),
        cumulative_deduction: toDecimal(before + deductible),
        annual_limit: toDecimal(yearlyLimit),
      },
    }
  },
})
