/*
 * Feeds invoiceOfFile with XML text and checks its two kinds of answer: an invoice, or a sentence
 * saying why the file isn't taken. Each case starts from a plain invoiceFile and alters its
 * amounts, its remark or some of its texts. The invoices are compared with toMatchObject, so a row
 * names only the fields it is about.
 */
import { expect, it } from 'vitest'
import { digitalNumber, invoiceFile, ownNumber, supplierNumber } from '../../testing/invoice-file.ts'
import { invoiceOfFile } from './invoice-of-file.ts'

/**
 * Decides the direction: with this number as the buyer an invoice is input, as the seller it is
 * output, even when the file has it in small letters.
 */
const own = new Set([ownNumber])
/**
 * Serves as the text to be replaced, so it has to match what invoiceFile writes to the letter.
 */
const label = '<LabelCode>01</LabelCode><LabelName>增值税专用发票</LabelName>'
/**
 * One more line of an invoice, put in before the closing tag where a case needs several rates.
 */
const line = (amount: string, rate: string, tax: string) =>
  `<IssuItemInformation><Amount>${amount}</Amount><TaxRate>${rate}</TaxRate><ComTaxAm>${tax}</ComTaxAm></IssuItemInformation>`
const red = ['-1000.00', '-130.00', '-1130.00'] as const
const blue = digitalNumber(7)

// With several rates, the lines at 9 % and free of tax add 600 and -600, so the net stays 1000.00.
// Their taxes are 54.00 and 0.00, and the rate with the largest amount takes the rest of the
// invoice's tax: 100.01 - 54.00 = 46.01. The red cases differ in the wording of the remark and in
// whether a code comes with the number. The last case has such a remark but positive amounts, so
// it reverses nothing.
it.each<[string, string, object]>([
  [
    'a special invoice received',
    invoiceFile(1),
    {
      direction: 'input',
      invoice_type: 'vat_special',
      invoice_format: 'fully_digital',
      invoice_number: digitalNumber(1),
      issue_date: '2026-12-18',
      seller_name: '上海纸墨办公用品有限公司',
      tax_rate: '13.00',
      amount_incl_tax: '1130.00',
      reverses: undefined,
    },
  ],
  [
    'an ordinary one issued, with all that stands below the names',
    invoiceFile(1, {
      texts: {
        [label]: '<LabelCode>02</LabelCode><LabelName>普通发票</LabelName>',
        [supplierNumber]: ownNumber.toLowerCase(),
        [`<BuyerIdNum>${ownNumber}</BuyerIdNum>`]: '<BuyerIdNum/>',
        '测试公司</BuyerName>':
          '甲&amp;乙</BuyerName><BuyerAddr>杭州路 1 号</BuyerAddr><BuyerTelNum>0571-1</BuyerTelNum><BuyerBankName>工行</BuyerBankName><BuyerBankAccNum>12020000000000012345</BuyerBankAccNum>',
      },
    }),
    {
      direction: 'output',
      invoice_type: 'vat_common',
      buyer_name: '甲&乙',
      buyer_address: '杭州路 1 号 0571-1',
      buyer_bank: '工行 12020000000000012345',
    },
  ],
  ['any other kind', invoiceFile(1, { texts: { [label]: '' } }), { invoice_type: 'vat_electronic' }],
  [
    'several rates, the largest first, with what rounding left',
    invoiceFile(1, {
      amounts: ['1000.00', '100.01', '1100.01'],
      texts: { '</EInvoiceData>': `${line('600', '0.09', '54')}${line('-600', '免税', '')}</EInvoiceData>` },
    }),
    {
      tax_rate: '13.00',
      rates: [
        { rate: '13.00', amount: '1000.00', tax: '46.01' },
        { rate: '9.00', amount: '600.00', tax: '54.00' },
        { rate: '0.00', amount: '-600.00', tax: '0.00' },
      ],
    },
  ],
  [
    'a tax-free one',
    invoiceFile(1, { amounts: ['1000.00', '***', '1000.00'], texts: { '>0.13<': '>免税<' } }),
    { tax_rate: '0.00', tax_amount: '0.00' },
  ],
  [
    'a red one',
    invoiceFile(1, { amounts: red, remark: `被红冲蓝字数电发票号码：${blue} 红字发票信息确认单编号：1` }),
    { amount_incl_tax: '-1130.00', reverses: { code: '', number: blue } },
  ],
  [
    'a red one in other words',
    invoiceFile(1, { amounts: red, remark: `被红冲蓝字数电票号码:${blue}` }),
    { reverses: { code: '', number: blue } },
  ],
  [
    'a red one of an old invoice',
    invoiceFile(1, { amounts: red, remark: '对应正数发票代码:033002600104号码:12345678' }),
    { reverses: { code: '033002600104', number: '12345678' } },
  ],
  [
    'a red one of an old invoice on paper',
    invoiceFile(1, { amounts: red, remark: '被红冲蓝字发票代码：3300191130 被红冲蓝字发票号码：00345678' }),
    { reverses: { code: '3300191130', number: '00345678' } },
  ],
  [
    'a blue one that speaks of another',
    invoiceFile(1, { remark: `被红冲蓝字数电票号码：${blue}` }),
    { reverses: undefined },
  ],
])('reads %s', (_, xml, invoice) => {
  expect(invoiceOfFile(xml, own)).toMatchObject(invoice)
})

// Each row spoils one thing: 1000.00 and 130.00 don't make 1131.00, and a rate has to be a
// fraction such as 0.13, not 13. The last two have 200,000 attributes or elements and must end in
// the same plain reason as a torn file, not in an exception.
it.each<[string, string, RegExp]>([
  [
    'of other companies',
    invoiceFile(1, { texts: { [ownNumber]: '91310000MA1K000003' } }),
    /91310000MA1K000003.*都不是本企业/,
  ],
  ['whose amounts don’t add up', invoiceFile(1, { amounts: ['1000.00', '130.00', '1131.00'] }), /金额有误/],
  ['with a short number', invoiceFile(1, { texts: { [digitalNumber(1)]: '123' } }), /20位数字/],
  ['with a rate that is none', invoiceFile(1, { texts: { '>0.13<': '>13<' } }), /税率/],
  ['without lines', invoiceFile(1, { texts: { IssuItemInformation: 'Other' } }), /明细/],
  ['of another kind', '<a/>', /不是税务机关的电子发票/],
  ['that is torn', invoiceFile(1).slice(0, 900), /格式有误/],
  ['with a document type', invoiceFile(1).replace('<EInvoice>', '<!DOCTYPE a [<!ENTITY a "1">]><EInvoice>'), /DOCTYPE/],
  [
    'of endless attributes',
    `<EInvoice ${Array.from({ length: 200_000 }, (_, place) => `a${place}=""`).join(' ')}/>`,
    /格式有误/,
  ],
  ['of endless elements', `<EInvoice>${'<a/>'.repeat(200_000)}</EInvoice>`, /格式有误/],
])('says why it doesn’t take a file %s', (_, xml, reason) => {
  // Matches only text, so a file that was read as an invoice after all would fail here.
  expect(invoiceOfFile(xml, own)).toMatch(reason)
})
