import { expect, it } from 'vitest'
import type { WithheldKind } from '../kinds.ts'
import { type Earlier, type IncomeValues, namedFigures } from './register.ts'
import { incomeRegisters } from './registers.ts'

/** What the register tells of an entry, after the others of the same person and year. */
function told(kind: WithheldKind, names: string, entry: IncomeValues, before: [month: string, IncomeValues][] = []) {
  const register = incomeRegisters.find((one) => one.kind === kind)
  if (!register) throw new Error(`no register ${kind}`)
  const earlier: Earlier[] = []
  for (const [month, one] of before)
    earlier.push({ entry: one, month, figures: register.assess(one, month, [...earlier]) })
  const figures = namedFigures(register, register.assess(entry, '2026-12', earlier))
  return names.split(' ').map((name) => figures[name])
}

it.each([
  ['100000', '20000.00 80000.00'],
  ['333.33', '66.67 266.66'],
])('withholds a fifth of a dividend of %s', (dividend_amount, expected) => {
  expect(told('dividend', 'withholding_tax net_payment', { dividend_amount })).toEqual(expected.split(' '))
})

it.each([
  ['36000', '1080.00 34920.00'],
  ['36000.05', '3390.01 32610.04'],
  ['36000.12', '3390.01 32610.11'],
  ['960000', '328840.00 631160.00'],
  ['960000.12', '416840.05 543160.07'],
])('finds the rate of a bonus of %s by its twelfth', (bonus_amount, expected) => {
  const bonus = { bonus_amount, tax_method: 'separate' }
  expect(told('annual_bonus', 'income_tax net_bonus', bonus)).toEqual(expected.split(' '))
})
