/*
 * Checks how a payment is scored against an invoice and which pairs win when several compete. Each
 * case of the table changes one payment or tolerance and reads the score and exactness of the sole
 * possible pair.
 */
import { expect, it } from 'vitest'
import { pairPayments } from './pair-payments.ts'

const usual = { days: 30, amount: 0.01, minScore: 70 }

const invoice = (id: string, day: string, owed: bigint, party = '禾木') => ({
  id,
  day,
  owed,
  total: owed,
  party,
  reverses: null,
})
const line = (id: string, day: string, amount: bigint, party = '禾木') => ({ id, day, amount, party, voucherId: null })

// From 100 go 20 without a name or 40 for another company's, 5 plus 2 per percent where the amount
// differs, and 1 per five days. So 99000 against 100000 gives 100 - 5 - 2 = 93, and no name after
// 30 days gives 100 - 20 - 6 = 74.
it.each([
  ['the same company, amount and day', line('l', '2026-03-01', 100000n), {}, '100 exact'],
  ['a payment before the invoice', line('l', '2026-02-10', 100000n), {}, '96 exact'],
  ['an amount at the tolerance', line('l', '2026-03-01', 99000n), {}, '93 fuzzy'],
  ['an amount beyond it', line('l', '2026-03-01', 98999n), {}, undefined],
  ['any other amount without tolerance', line('l', '2026-03-01', 99999n), { amount: 0 }, undefined],
  ['a day at the tolerance', line('l', '2026-03-31', 100000n), {}, '94 exact'],
  ['a day beyond it', line('l', '2026-04-01', 100000n), {}, undefined],
  ['nobody named', line('l', '2026-03-31', 100000n, ''), {}, '74 exact'],
  ['nobody named, and the amount is only near', line('l', '2026-03-31', 99000n, ''), {}, undefined],
  ['another company', line('l', '2026-03-01', 100000n, '青石'), {}, undefined],
  ['another company, where that is wished', line('l', '2026-03-01', 100000n, '青石'), { minScore: 50 }, '60 fuzzy'],
])('scores %s', (_, payment, wishes, expected) => {
  const [pair] = pairPayments([invoice('i', '2026-03-01', 100000n)], [payment], { ...usual, ...wishes })
  expect(pair && `${pair.score} ${pair.isExact ? 'exact' : 'fuzzy'}`).toBe(expected)
})

// February's invoice and the March payment are 11 days apart and pair first, with 98. Pairs 14 and
// 17 days apart both round to 97, so the shorter distance decides, and April's invoice goes
// without.
it('gives each invoice of a monthly rent the payment next to it, and uses none twice', () => {
  const months = ['2026-01', '2026-02', '2026-03', '2026-04']
  const invoices = months.map((month) => invoice(month, `${month}-20`, 500000n))
  const lines = months.slice(1).map((month) => line(`paid ${month}`, `${month}-03`, 500000n))
  const pairs = pairPayments(invoices, lines, usual).map(({ invoice, line }) => `${invoice.id} ${line.id}`)
  expect(pairs.sort()).toEqual(['2026-01 paid 2026-02', '2026-02 paid 2026-03', '2026-03 paid 2026-04'])
})
