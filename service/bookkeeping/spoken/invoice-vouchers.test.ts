/*
 * Checks the booking of invoices against one sample purchase of 100.00 plus 6.00 tax, from which
 * the other cases are spread with a few fields changed. Expected lines read as account, debit and
 * credit. The later cases cover the two questions put to the person: which side the company stands
 * on, and which amount counts.
 */
import { expect, it } from 'vitest'
import type { ElectronicInvoice } from '../../file-formats/index.ts'
import { otherAmountThan, voucherOf } from './invoice-vouchers.ts'

const us = { name: '甲公司', tax_number: '1' }
const other = { name: '乙公司', tax_number: '2' }
const invoice: ElectronicInvoice = {
  document: 'electronic_invoice',
  number: '26',
  kind: '增值税专用发票',
  issue_date: '2026-12-18',
  seller: other,
  buyer: us,
  items: [{ name: '*广告服务*推广费', amount: '100.00', tax_rate: '0.06', tax: '6.00' }],
  amount: '100.00',
  tax: '6.00',
  total: '106.00',
  remarks: '',
}
/**
 * Swapping the parties puts 甲公司 on the seller's side, so its name alone makes this a sale.
 */
const sale = { ...invoice, seller: us, buyer: other }
const red = { ...invoice, amount: '-100.00', tax: '-6.00', total: '-106.00' }

it.each<[string, ElectronicInvoice[], string, string[]]>([
  ['a purchase', [invoice], '', ['5601 100.00 0.00', '2221 6.00 0.00', '2202 0.00 106.00']],
  ['a purchase paid in cash', [invoice], '现金支付', ['5601 100.00 0.00', '2221 6.00 0.00', '1001 0.00 106.00']],
  [
    'a plain invoice, whose tax can’t be deducted',
    [{ ...invoice, kind: '普通发票' }],
    '已付款',
    ['5601 106.00 0.00', '1002 0.00 106.00'],
  ],
  ['a sale', [sale], '', ['1122 106.00 0.00', '5001 0.00 100.00', '2221 0.00 6.00']],
  ['a red invoice', [red], '', ['5601 0.00 100.00', '2221 0.00 6.00', '2202 106.00 0.00']],
  ['two purchases', [invoice, invoice], '', ['5601 200.00 0.00', '2221 12.00 0.00', '2202 0.00 212.00']],
])('books %s', (_, invoices, words, lines) => {
  const entry = voucherOf(invoices, { company: '甲公司', isGeneralTaxpayer: true, words })
  // A string is a question instead of a voucher; throwing it shows its text and narrows the type
  // for the lines below.
  if (typeof entry === 'string') throw new Error(entry)
  const shown = entry.lines.map((line) => [line.accountCode, line.debitAmount, line.creditAmount].join(' '))
  expect(shown).toEqual(lines)
})

it('asks whether it is a purchase when the company stands on neither side', () => {
  const bookkeeper = { company: '丙公司', isGeneralTaxpayer: false }
  expect(voucherOf([invoice], { ...bookkeeper, words: '' })).toMatch(/是采购还是销售/)
  expect(voucherOf([invoice], { ...bookkeeper, words: '采购' })).toMatchObject({ issueDate: '2026-12-18' })
})

// Only the last amount written is compared: 88 is on no invoice, 106 is the total of one and 212
// that of both. "2 张" counts papers, so it leaves no amount to compare.
it.each([
  ['支付推广费 88 元', true],
  ['支付推广费 88 元 106 元', false],
  ['支付推广费 88 元 按发票', false],
  ['两张共 212 元', false],
  ['今天付款，2 张', false],
])('asks which amount counts beside invoices of 106 and 106 yuan after “%s”: %s', (words, isAsked) => {
  expect(otherAmountThan([invoice, invoice], words) !== undefined).toBe(isAsked)
})
