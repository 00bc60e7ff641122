/*
 * Pins the greeting and the duty list to fixed days passed in as arguments, so no result depends
 * on the clock. Cases share one December fixture and override only what they are about.
 */
import { expect, it, test } from 'vitest'
import { dutiesOf, greetingForHour } from './phone.ts'

// Bounds are exclusive: 12 fails `12 < 12` and falls to the bound 14, while 18 is below no bound
// and gets the fallback.
test.each([
  [5, '凌晨好'],
  [6, '早上好'],
  [12, '中午好'],
  [17, '下午好'],
  [18, '晚上好'],
])('greets at %i o’clock with %s', (hour, greeting) => expect(greetingForHour(hour)).toBe(greeting))

const period = {
  id: 'p12',
  year: 2026,
  month: 12,
  quarter: null,
  start_date: '2026-12-01',
  end_date: '2026-12-31',
  status: 'open' as const,
}
const kpis = {
  journal_entries: { pending: 6, pending_change_percent: null, total_this_month: 0, ai_generated: 0, ai_percent: 0 },
  bank_reconciliation: { unmatched_count: 12 },
  period,
  period_to_close: null,
}

it('names vouchers and bank lines first, then the three deadlines that come next', () => {
  // Sorting comes before the cut to three, so 2027-01-18 drops out although it stands first here.
  // The 15th is one day past, and its count shows the absolute value.
  const deadlines = ['2027-01-18', '2026-12-15', '2026-12-19', '2026-12-20'].map((due_date) => ({
    title: due_date,
    due_date,
  }))
  const duties = dutiesOf(kpis, deadlines, '2026-12-16')
  expect(duties.map(({ label, count, isUrgent, isOverdue }) => [label, count, isUrgent, isOverdue])).toEqual([
    ['待审核凭证', '6笔', undefined, undefined],
    ['未匹配银行流水', '12笔', undefined, undefined],
    ['2026-12-15', '1天', true, true],
    ['2026-12-19', '3天', true, false],
    ['2026-12-20', '4天', false, false],
  ])
})

test.each([
  ['2026-12-26', undefined, undefined],
  ['2026-12-27', '月末结转提醒', false],
  ['2026-12-31', '月末结转截止', true],
])('on %s says of the month’s end: %s', (today, label, isUrgent) => {
  // Counts of zero add no duty, which leaves the closing duty, if there is one, in first place.
  const quiet = {
    ...kpis,
    journal_entries: { ...kpis.journal_entries, pending: 0 },
    bank_reconciliation: { unmatched_count: 0 },
  }
  const [duty] = dutiesOf(quiet, [], today)
  expect([duty?.label, duty?.isUrgent]).toEqual([label, isUrgent])
})

it('closes the last month before it speaks of this one', () => {
  // One day before December's end a reminder would be due too, but a period waiting to be closed
  // returns first.
  const november = { ...period, month: 11, start_date: '2026-11-01', end_date: '2026-11-30' }
  const labels = dutiesOf({ ...kpis, period_to_close: november }, [], '2026-12-30').map(({ label }) => label)
  expect(labels).toEqual(['待审核凭证', '未匹配银行流水', '2026年11月待结账'])
})
