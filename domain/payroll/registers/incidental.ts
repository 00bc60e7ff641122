/*
 * Describes the register of incidental income such as prizes, with its form, table, import file
 * and preview. Each entry is taxed by itself: assess takes the amount and nothing else, and its
 * figures fill the tax and net columns and the preview.
 */
import { toCents } from '../../money.ts'
import { idNumberField, incomeRegister, longRemarkField } from './register.ts'
import { flatTax } from './taxes.ts'

/**
 * The day field is called income_date here, which names.day tells the shared code.
 */
export const incidentalIncome = incomeRegister({
  kind: 'incidental',
  path: 'incidental-income',
  rows: 'incomes',
  rights: 'classified',
  names: { day: 'income_date' },
  filters: ['period'],
  fields: [
    { name: 'payee_name', label: '所得人姓名', type: 'text', isRequired: true, placeholder: '姓名' },
    idNumberField,
    { name: 'income_date', label: '所得日期', type: 'day', isRequired: true },
    { name: 'gross_amount', label: '所得金额 (元)', type: 'amount', isRequired: true },
    longRemarkField('中奖说明、奖项名称等'),
  ],
  columns: [
    { title: '所得人', name: 'payee_name' },
    { title: '身份证号', name: 'id_card_no', type: 'idNumber', yields: 1 },
    { title: '所得日期', name: 'income_date' },
    { title: '所得金额', name: 'gross_amount', type: 'amount' },
    { title: '代扣税额', name: 'withholding_tax', type: 'amount' },
    { title: '实发金额', name: 'net_payment', type: 'amount' },
  ],
  texts: {
    title: '偶然所得',
    hint: '偶然所得代扣税额 = 所得金额 × 20%',
    entry: '偶然所得',
    add: '新增偶然所得',
    newTitle: '新增偶然所得记录',
    editTitle: '编辑偶然所得记录',
    created: '偶然所得记录已创建',
    posted: '过账成功',
    removed: '删除成功',
    exportName: '偶然所得',
    importTitle: '从CSV导入偶然所得',
  },
  file: { name: '偶然所得', fields: ['payee_name', 'id_card_no', 'income_date', 'gross_amount', 'remark'] },
  preview: [
    ['代扣税额 (20%)', 'withholding_tax'],
    ['实发金额', 'net_payment'],
  ],
  // The amount is required and checked before, so toCents gets a decimal text. A prize of 5000.00
  // leaves 1000.00 of tax and 4000.00 to pay out.
  assess: ({ gross_amount }) => flatTax(toCents(gross_amount)),
})
