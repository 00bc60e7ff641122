/*
 * Describes the register of fees paid to people who aren't employees, with two ways of withholding
 * tax. A switch on the entry chooses between them: payment by payment, with those of one month
 * taken together, or cumulative over the year. The switch decides whether a preview appears,
 * whether an ID number is needed, and which earlier entries and which tax function assess uses.
 */
import { toCents } from '../../money.ts'
import { idNumberField, incomeRegister, remarkField } from './register.ts'
import { cumulativeLaborFee, laborFee } from './taxes.ts'

/**
 * The file's fields leave out the switch and the chosen person, so imported entries start with the
 * ordinary method and no link to the directory.
 */
export const laborFees = incomeRegister({
  kind: 'labor_fee',
  path: 'labor-fee-payments',
  rows: 'records',
  rights: 'classified',
  filters: ['recent_period'],
  fields: [
    { name: 'labor_person_id', label: '从劳务人员目录选择', type: 'person', isWide: true },
    { name: 'period', label: '期间', type: 'month', isRequired: true },
    { name: 'gross_amount', label: '含税金额', type: 'amount', isRequired: true },
    { name: 'payee_name', label: '收款人姓名', type: 'text', isRequired: true, placeholder: '请输入' },
    idNumberField,
    { name: 'invoice_no', label: '发票号', type: 'text', placeholder: '选填' },
    { ...remarkField, placeholder: '选填', isWide: false },
    {
      name: 'use_cumulative_method',
      label: '使用累计预扣法（适用实习学生和平台从业人员）',
      type: 'switch',
      hint: '仅适用于全日制学历教育的实习学生，以及互联网平台的从业人员：全年累计，3%-45% 七级税率。其他人员按次预扣。',
    },
  ],
  columns: [
    { title: '收款人', name: 'payee_name' },
    { title: '期间', name: 'period' },
    { title: '身份证号', name: 'id_card_no', type: 'idNumber', yields: 5 },
    { title: '发票号', name: 'invoice_no', yields: 4 },
    { title: '含税金额', name: 'gross_amount', type: 'amount' },
    { title: '费用扣除', name: 'expense_deduction', type: 'amount', yields: 3 },
    { title: '应纳税所得', name: 'taxable_income', type: 'amount', yields: 2 },
    { title: '税率', name: 'withholding_rate', type: 'rate', yields: 1 },
    { title: '代扣税额', name: 'withholding_tax', type: 'amount' },
    { title: '实付金额', name: 'net_payment', type: 'amount' },
  ],
  texts: {
    title: '劳务报酬',
    hint: '同一人同一月份的劳务报酬合并为一次计税',
    entry: '劳务报酬',
    about: '劳务报酬用于记录向个人支付的非雇佣关系报酬，系统自动计算个税代扣并生成凭证。',
    add: '新增记录',
    newTitle: '新增劳务报酬记录',
    created: '劳务报酬记录已添加',
    posted: '已生成会计凭证',
    removed: '记录已删除',
    exportName: '劳务报酬所得申报表',
    importTitle: '从CSV导入劳务报酬',
  },
  file: {
    name: '劳务报酬',
    leavesAs: 'list',
    fields: ['payee_name', 'gross_amount', 'period', 'id_card_no', 'invoice_no', 'remark'],
  },
  preview: [
    ['费用扣除', 'expense_deduction'],
    ['应纳税所得额', 'taxable_income'],
    ['适用税率', 'withholding_rate'],
    ['代扣税额', 'withholding_tax'],
    ['实付金额', 'net_payment'],
  ],
  hasPreview: ({ use_cumulative_method }) => !use_cumulative_method,
  isByYear: true,
  batch: 'delete',
  hasPlainAmounts: true,
  // The number is optional otherwise. Adding up a year's payments needs to know whose they are,
  // and a name can belong to two people.
  faultIn: ({ use_cumulative_method, id_card_no }) =>
    use_cumulative_method && !id_card_no ? ['id_card_no', '累计预扣需要填写身份证号'] : undefined,
  assess: ({ gross_amount, use_cumulative_method }, month, earlier) => {
    // The two methods keep separate histories. With two ordinary payments and one cumulative
    // before it, a new cumulative payment builds on the one alone; mixing them would count income
    // that was already taxed by other rules.
    const alike = earlier.filter(({ entry }) => entry.use_cumulative_method === use_cumulative_method)
    // Both functions take the same arguments. For a first ordinary payment of 3000.00 in a month,
    // 800.00 is deducted and 20% of 2200.00 withheld, the 440.00 that file.test.ts uses.
    return (use_cumulative_method ? cumulativeLaborFee : laborFee)(toCents(gross_amount), month, alike)
  },
})
