/*
 * Checks which sentences make a repeating series of payments, and which leave seriesIn with
 * undefined because day, amount or term is in doubt.
 */
import { expect, it } from 'vitest'
import { seriesIn } from './series.ts'
import { statementsOf } from './statements.ts'

const year = { start: '2026-01-01', end: '2026-12-31' }
const daysOf = (text: string, term: { start?: string; end?: string } = year) =>
  seriesIn(statementsOf(text), term)?.payments.map(({ day, cents }) => `${day} ${cents / 100n}`)

it('repeats a payment through the term, on a day that the month has', () => {
  // The 31st is capped at the month's last day, hence the 28th in February.
  expect(daysOf('甲方每月31日前支付10,000元。', { start: '2026-01-01', end: '2026-03-31' })).toEqual([
    '2026-01-31 10000',
    '2026-02-28 10000',
    '2026-03-31 10000',
  ])
  // A monthly rent due by the quarter is multiplied: 8,000 × 3 = 24,000.
  expect(daysOf('月租金8,000元，每季度首月5日前支付。')).toEqual([
    '2026-01-05 24000',
    '2026-04-05 24000',
    '2026-07-05 24000',
    '2026-10-05 24000',
  ])
  // Amount and day stand in two sentences here, so the rent of the first is lent to the second.
  expect(daysOf('月租金6,500元。乙方于每月1日支付当月租金。')).toHaveLength(12)
  expect(daysOf('乙方每月5日前支付当月租金10,000元及电费。')).toHaveLength(12)
})

// Each row lacks or breaks one condition; the first column just names it in the test's title.
it.each([
  ['no day', '按月支付，每月10,000元。', year],
  ['no end', '甲方每月5日前支付10,000元。', { start: '2026-01-01' }],
  ['half a month', '甲方每月5日前支付10,000元。', { start: '2026-01-16', end: '2026-12-31' }],
  ['quarters of its own', '每季度首月5日前支付30,000元。', { start: '2026-02-01', end: '2027-01-31' }],
  ['a rent that rises', '月租金8,000元，每月5日前支付。租金每年递增5%。', year],
  ['wages', '甲方每月15日支付工资9,000元。', year],
  ['a rent of which nobody knows the day', '月租金8,000元。乙方按月支付租金。', year],
  ['two amounts', '甲方每月5日前支付租金8,000元、物业费500元。', year],
])('makes no series of %s', (_, text, term) => {
  expect(daysOf(text, term)).toBeUndefined()
})
