import { expect, it } from 'vitest'
import { sided } from './side.ts'

it.each([
  ['80000.00', 'debit', '借', '80000.00', false],
  ['-80000.00', 'credit', '借', '80000.00', true],
  ['12.50', 'credit', '贷', '12.50', false],
  ['-0.50', 'debit', '贷', '0.50', true],
  ['0.00', 'credit', '平', '0.00', false],
] as const)('writes %s of a %s account as %s %s', (balance, own, side, amount, isOnWrongSide) => {
  expect(sided(balance, own)).toEqual({ side, amount, isOnWrongSide })
})
