/*
 * Checks which fields receiptIn reads from the plain text of invoices, tickets and receipts, and
 * that it returns undefined for a contract. Only the fields named in a case are compared.
 */
import { expect, it } from 'vitest'
import { receiptIn } from './read-receipt.ts'

const printed = `电子发票（普通发票） 发票号码：24312000000012345678
开票日期：2026年12月5日
购 名称：测试公司 销 名称：滴滴出行科技有限公司
统一社会信用代码/纳税人识别号：91310000MA1K000002 统一社会信用代码/纳税人识别号：911201163409833307
项目名称 规格型号 单位 数量 单价 金额 税率/征收率 税额
*运输服务*客运服务费 次 1 124.40 124.40 3% 3.73
合 计 ¥124.40 ¥3.73
价税合计（大写） 壹佰贰拾捌圆壹角叁分 （小写）¥128.13`

// The tax counts only if it makes up the total: 124.40 and 3.73 are 128.13, but with 9.73 the sum
// is 134.13, so the tax stays empty.
it.each([
  [
    'a printed invoice',
    printed,
    {
      expense_date: '2026-12-05',
      total_amount: '128.13',
      tax_amount: '3.73',
      tax_rate: '3%',
      description: '客运服务费',
      invoice_number: '24312000000012345678',
      buyer_name: '测试公司',
      seller_name: '滴滴出行科技有限公司',
      seller_tax_id: '911201163409833307',
    },
  ],
  ['one whose sums disagree', printed.replace('¥3.73', '¥9.73'), { total_amount: '128.13', tax_amount: '' }],
  [
    'a railway ticket',
    'G1 上海 北京\n2026年12月31日 08:00开\n票价：￥553.00',
    { expense_date: '2026-12-31', total_amount: '553.00', invoice_number: '' },
  ],
  ['a taxi receipt', '出租车发票\n价税合计 ¥1,356.00', { expense_date: '', total_amount: '1356.00', seller_name: '' }],
  [
    'a receipt in English',
    'ACME Hotel\nDecember 5, 2026\nSubtotal $100.00\nTax $8.88\nTotal due: USD $108.88',
    { expense_date: '2026-12-05', total_amount: '108.88' },
  ],
])('reads %s', (_, text, expected) => expect(receiptIn(text)).toMatchObject(expected))

// An amount behind ¥ is taken for a total only where the text names an invoice, a receipt or a
// ticket.
it('takes nothing else for an invoice', () =>
  expect(receiptIn('设备租赁合同 2026年12月5日\n月租金 ¥8,800.00')).toBeUndefined())
