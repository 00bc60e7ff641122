/*
 * Holds the role codes to the default chart, so that a role can't point at an account new books
 * lack, and checks how codes and part names tell what an account is for.
 */
import { expect, it } from 'vitest'
import { AccountCodes, codePattern, playsPart } from './chart-roles.ts'
import { DefaultChart } from './default-chart.ts'

it('has each role played by one account that companies begin with', () => {
  const codes = Object.values(AccountCodes)
  // The chart may hold more accounts than there are roles; only a missing one fails.
  expect(DefaultChart.map(({ code }) => code)).toEqual(expect.arrayContaining(codes))
  expect(new Set(codes).size).toBe(codes.length)
})

it('takes an account for what the one above it is for, and tells a part by its name', () => {
  const pattern = new RegExp(codePattern('cash', 'taxes'))
  expect(['1001', '1002', '1001.02', '2221.01.03'].filter((code) => pattern.test(code))).toEqual([
    '1001',
    '1001.02',
    '2221.01.03',
  ])
  const inputTax = { code: '2221.01.01', purposes: ['应交增值税', '进项税额'] }
  expect([playsPart(inputTax, 'vat'), playsPart(inputTax, 'inputTax'), playsPart(inputTax, 'withheldTax')]).toEqual([
    true,
    true,
    false,
  ])
  // The names still fit, but 1901 isn't below taxes, and a part counts only under its own account.
  expect(playsPart({ ...inputTax, code: '1901.01' }, 'inputTax')).toBe(false)
})
