/*
 * Checks which sales withoutCorrected leaves once corrections have claimed theirs, by amount and
 * partner, singly or all together.
 */
import { expect, it } from 'vitest'
import { withoutCorrected } from './forgotten-tax.ts'

const sale = (id: string, net: bigint, partnerId: string | null = null) => ({ id, net, partnerId })
const correction = (tax: bigint, partnerId: string | null = null) => ({ tax, partnerId })
/**
 * At 0.13, 11300 holds 1300 of tax, so the first two differ only by partner.
 */
const [one, same, other] = [sale('one', 11300n, 'a'), sale('same', 11300n, 'b'), sale('other', 5000n)]

// All three hold 3175 (27600 × 13 / 113, rounded); without the first, the remaining 16300 hold
// 1875.
it.each<[string, ReturnType<typeof correction>[], left: string[]]>([
  ['one of two equal sales', [correction(1300n)], ['same', 'other']],
  ['that of its partner', [correction(1300n, 'b')], ['one', 'other']],
  ['none of somebody else', [correction(1300n, 'c')], ['one', 'same', 'other']],
  ['all at once', [correction(3175n)], []],
  ['all that one has left', [correction(1300n, 'a'), correction(1875n)], []],
])('knows sales whose forgotten tax was taken out of income: %s', (_, corrections, left) => {
  const sales = withoutCorrected([one, same, other], { corrections, rates: [0.13, 0.06] })
  expect(sales.map(({ id }) => id)).toEqual(left)
})
