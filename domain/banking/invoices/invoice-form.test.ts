/*
 * Pins down the rules for invoices at three depths: the issues the form reports, the tax it
 * computes, and what the two schemas accept. The rows vary two sound samples, one with a code and
 * one fully digital.
 */
import { expect, it } from 'vitest'
import { NewVatInvoice, VatInvoice, validateVatInvoiceForm, vatAmountsOf } from './invoice-form.ts'

const legacy = {
  direction: 'output',
  invoice_type: 'vat_special',
  invoice_format: 'legacy',
  invoice_code: '012345678901',
  invoice_number: '12345678',
  issue_date: '2026-12-18',
  buyer_name: '买方',
  seller_name: '本公司',
  amount_excl_tax: '1000',
  tax_rate: '13',
  tax_amount: '130.00',
  amount_incl_tax: '1130.00',
} as const
const digital = { ...legacy, invoice_format: 'fully_digital', invoice_code: '', invoice_number: '24442000000012345678' }

// The codes are compared in order, which is that of the keys of `found` in the validator. Only the
// shape of a day is checked here, so 30 February passes; the schemas below refuse it. A format
// other than `fully_digital` is held to the rules for `legacy`.
it.each<[string, object, string[]]>([
  ['a sound invoice with a code', legacy, []],
  ['a sound digital one', digital, []],
  [
    'a short code and no amount',
    { ...legacy, invoice_code: ' 12345678901 ', amount_excl_tax: '-5' },
    ['CODE_REQUIRED', 'AMOUNT_REQUIRED'],
  ],
  [
    'a digital one with a code and a letter',
    { ...digital, invoice_code: '1', invoice_number: '2444200000001234567x' },
    ['FULLY_DIGITAL_MUST_NOT_CARRY_CODE', 'FULLY_DIGITAL_NUMBER_REQUIRED'],
  ],
  ['any other format', { ...digital, invoice_format: 'paper' }, ['CODE_REQUIRED', 'LEGACY_NUMBER_REQUIRED']],
  ['no names', { ...legacy, buyer_name: ' ', seller_name: '' }, ['PARTIES_REQUIRED']],
  ['an amount in words', { ...legacy, amount_excl_tax: '一千' }, ['AMOUNT_REQUIRED']],
  ['a day that no calendar has', { ...legacy, issue_date: '2026-02-30' }, []],
  ['a day in another shape', { ...legacy, issue_date: '2026/2/3' }, ['DATE_REQUIRED']],
])('tells what is wrong with %s', (_, form, codes) => {
  expect(validateVatInvoiceForm(form).map(({ code }) => code)).toEqual(codes)
})

// Half a cent rounds up: 13 % of 0.50 is 0.065, which gives 0.07. An unreadable rate counts as 0,
// so the total equals the amount.
it.each([
  ['1000', '13', '130.00', '1130.00'],
  ['33.33', '13', '4.33', '37.66'],
  ['0.05', '13', '0.01', '0.06'],
  ['0.50', '13', '0.07', '0.57'],
  ['100', '1.5', '1.50', '101.50'],
  ['100', '0', '0.00', '100.00'],
  ['', '13', '0.00', '0.00'],
  ['100', 'x', '0.00', '100.00'],
])('adds to %s at %s %% a tax of %s, which makes %s', (amount, rate, tax, total) => {
  expect(vatAmountsOf(amount, rate)).toEqual({ tax_amount: tax, amount_incl_tax: total })
})

/**
 * All three amounts turn negative together, since tax and amount must share a sign.
 */
const red = { ...digital, amount_excl_tax: '-1000', tax_amount: '-130', amount_incl_tax: '-1130' }
// The two flags stand for `NewVatInvoice` and `VatInvoice`. With a tax of -130 the sum still
// holds, 1000 - 130 = 870, but the opposite signs keep it out.
it.each<[string, object, boolean, boolean]>([
  ['a sound invoice', legacy, true, true],
  ['a red one, which only a file brings', red, false, true],
  ['amounts that don’t add up', { ...legacy, amount_incl_tax: '1130.01' }, false, false],
  ['a tax on the other side', { ...legacy, tax_amount: '-130', amount_incl_tax: '870' }, false, false],
  ['no amount', { ...legacy, amount_excl_tax: '0', tax_amount: '0', amount_incl_tax: '0' }, false, false],
  ['a day that no calendar has', { ...legacy, issue_date: '2026-02-30' }, false, false],
  ['a rate that is none', { ...legacy, tax_rate: '100' }, false, false],
])('lets in or keeps out %s', (_, invoice, typed, registered) => {
  expect(NewVatInvoice.safeParse(invoice).success).toBe(typed)
  expect(VatInvoice.safeParse(invoice).success).toBe(registered)
})
