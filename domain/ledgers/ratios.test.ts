import { expect, it } from 'vitest'
import { debtBand, liquidityBand, ratioScore, returnBand } from './ratios.ts'

it.each([
  [liquidityBand, [2, 1.5, 1.49, null], ['good', 'warning', 'danger', 'warning']],
  [debtBand, [0.5, 0.7, 0.71, null], ['good', 'warning', 'danger', undefined]],
  [returnBand, [0.15, 0.05, 0.049, null], ['good', 'warning', 'danger', 'warning']],
])('%o bands ratios', (bandOf, ratios, bands) => expect(ratios.map((ratio) => bandOf(ratio))).toEqual(bands))

it.each([
  [5, 0, 4, 100],
  [-1, 0, 4, 0],
  [1, 0, 4, 25],
  [0.3, 0, 0.6, 50],
  [null, 0, 0.3, 0],
])('scores %s between %s and %s with %s', (ratio, low, high, score) => expect(ratioScore(ratio, low, high)).toBe(score))
