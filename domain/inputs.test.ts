/*
 * Checks that rates typed with full-width signs become plain decimals, while zero and commas are
 * refused.
 */
import { expect, it } from 'vitest'
import { NewExchangeRate } from './currency/inputs.ts'

it.each([
  ['０．１４', '0.14'],
  [' 7。1 ', '7.1'],
  ['0', undefined],
  ['7,1', undefined],
])('reads the rate %j as %s', (typed, rate) => expect(NewExchangeRate.shape.rate.safeParse(typed).data).toBe(rate))
