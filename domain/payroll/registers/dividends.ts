/*
 * Describes the register of dividend payments as one object for incomeRegister: form, table,
 * texts, preview, voucher and tax rule. A shareholder, a day and an amount are typed in; assess
 * derives the figures from the amount. Columns, preview and voucher then pick those figures by
 * name, such as withholding_tax and net_payment, so a renamed figure has to change in each of
 * these lists.
 */
import { toCents } from '../../money.ts'
import { idNumberField, incomeRegister, remarkField } from './register.ts'
import { flatTax } from './taxes.ts'

/**
 * Naming dividend_amount as names.gross makes inputs.ts refuse a dividend of 0.
 */
export const dividends = incomeRegister({
  kind: 'dividend',
  path: 'dividend-payments',
  rows: 'dividends',
  rights: 'classified',
  names: { payee: 'shareholder_name', gross: 'dividend_amount' },
  filters: ['period'],
  fields: [
    {
      name: 'shareholder_name',
      label: '股东姓名',
      type: 'text',
      isRequired: true,
      placeholder: '请输入股东姓名',
      longest: 100,
    },
    { ...idNumberField, placeholder: '选填，用于税务申报' },
    { name: 'payment_date', label: '发放日期', type: 'day', isRequired: true },
    { name: 'dividend_amount', label: '分红金额', type: 'amount', isRequired: true },
    remarkField,
  ],
  columns: [
    { title: '股东姓名', name: 'shareholder_name' },
    { title: '身份证号', name: 'id_card_no', type: 'idNumber', yields: 1 },
    { title: '发放日期', name: 'payment_date' },
    { title: '分红金额', name: 'dividend_amount', type: 'amount' },
    { title: '代扣个税(20%)', name: 'withholding_tax', type: 'amount' },
    { title: '实付金额', name: 'net_payment', type: 'amount' },
  ],
  texts: {
    title: '股东分红管理',
    hint: '股东分红代扣 20% 个人所得税（利息、股息、红利所得）',
    entry: '分红',
    add: '新增分红',
    newTitle: '新增股东分红',
    created: '股息红利记录已创建',
    posted: '股息红利已过账，会计凭证已生成',
    removed: '股息红利记录已删除',
    exportName: '利息股息红利所得申报表',
  },
  preview: [
    ['代扣个税 (20%)：', 'withholding_tax'],
    ['实付金额：', 'net_payment'],
  ],
  posting: {
    title: '过账股息红利',
    facts: [
      ['股东：', 'shareholder_name'],
      ['发放日期：', 'payment_date'],
      ['分红金额：', 'dividend_amount'],
      ['代扣个税 (20%)：', 'withholding_tax'],
      ['实付金额：', 'net_payment'],
    ],
    voucher: [
      ['借：利润分配-应付股利', 'dividend_amount'],
      ['贷：应交税费-应交个人所得税', 'withholding_tax'],
      ['贷：银行存款/库存现金', 'net_payment'],
    ],
  },
  // Neither the month nor earlier payments count here. A dividend of 1000.00 becomes 100000n
  // cents; at 20% the tax is 200.00 and 800.00 is paid out.
  assess: ({ dividend_amount }) => flatTax(toCents(dividend_amount)),
})
