/*
 * Checks that invoicesIn keeps one invoice for each number, in the order in which the numbers
 * first came.
 */
import { expect, it } from 'vitest'
import { invoicesIn } from './stand-in-files.ts'

it('takes an invoice once that is sent twice', () => {
  const party = { name: '甲公司', tax_number: '1' }
  const amounts = { amount: '100.00', tax: '6.00', total: '106.00' }
  const sent = ['26', '27', '26'].map((number) => ({
    name: 'a',
    isPicture: false,
    invoice: {
      document: 'electronic_invoice' as const,
      number,
      kind: '',
      issue_date: '2026-12-18',
      seller: party,
      buyer: party,
      items: [],
      ...amounts,
      remarks: '',
    },
  }))
  // The third file replaces the first under the key 26, and a Map leaves a replaced key in its
  // place.
  expect(invoicesIn(sent).map(({ number }) => number)).toEqual(['26', '27'])
})
