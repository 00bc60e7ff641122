/*
 * Follows advances through lists of vouchers and checks which later income had already been taxed
 * when the customer paid. Vouchers run in order, since each one uses up what earlier ones left.
 */
import { expect, it } from 'vitest'
import { type AdvanceVoucher, earnedOfAdvances } from './advances.ts'

const of = (partnerId: string | null, amount: number) => ({ accountId: '2203', partnerId, amount: BigInt(amount) })

/**
 * The id doubles as the day of the month; the three numbers are the advance, the income and the
 * tax.
 */
const voucher = (
  id: string,
  [advance, income, tax]: [number, number, number],
  more: Partial<AdvanceVoucher> = {},
): AdvanceVoucher => ({
  id,
  day: `2026-01-${id}`,
  reversesId: null,
  advances: [of(null, advance)],
  income: BigInt(income),
  tax: BigInt(tax),
  ...more,
})
const taxed = voucher('01', [100, 0, 13])

// In parts: 02 takes 60 of the 100, so 03 finds 40 and has a rest of 20. Beside a taxed rest: 50
// of income at 13 per 100 is 6.5, near enough to the 7 charged. Paying back uses up the advance
// without an entry, while a reversal returns the 100, of which 04 then takes 90.
it.each<[string, AdvanceVoucher[], earned: [id: string, amount: number, rest: number][]]>([
  [
    'in parts',
    [taxed, voucher('02', [-60, 60, 0]), voucher('03', [-60, 60, 0])],
    [
      ['02', 60, 0],
      ['03', 40, 20],
    ],
  ],
  ['not where it is taxed when it is earned', [voucher('01', [113, 0, 0]), voucher('02', [-113, 100, 13])], []],
  ['beside a rest that is taxed later', [taxed, voucher('02', [-100, 150, 7])], [['02', 100, 50]]],
  [
    'not of somebody else',
    [{ ...taxed, advances: [of('a', 100)] }, voucher('02', [-60, 60, 0], { advances: [of('b', -60)] })],
    [],
  ],
  [
    'of several customers at once',
    [
      { ...taxed, advances: [of('a', 100)] },
      voucher('02', [50, 0, 6], { advances: [of('b', 50)] }),
      voucher('03', [-150, 150, 0], { advances: [of('b', -50), of('a', -70), of('c', -30)] }),
    ],
    [['03', 120, 30]],
  ],
  ['not once it was paid back', [taxed, voucher('02', [-100, 0, -13]), voucher('03', [-60, 60, 0])], []],
  [
    'anew after it was taken back',
    [
      taxed,
      voucher('02', [-100, 100, 0]),
      voucher('03', [100, -100, 0], { reversesId: '02' }),
      voucher('04', [-90, 90, 0]),
    ],
    [
      ['02', 100, 0],
      ['03', -100, 0],
      ['04', 90, 0],
    ],
  ],
])('knows what was earned of taxed advances: %s', (_, vouchers, earned) => {
  // Plain numbers stand in for bigints to keep the cases short.
  expect(earnedOfAdvances(vouchers).map(({ id, amount, rest }) => [id, Number(amount), Number(rest)])).toEqual(earned)
})
