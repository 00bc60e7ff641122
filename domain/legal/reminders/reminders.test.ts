/*
 * Pins what the reminder functions answer on one fixed day, 2026-12-24. Each function gets that
 * day as an argument, so the results don't hang on the clock of the machine. The cases go from the
 * wording of a hint, through the days on which payments and ends are told, to the deadlines of a
 * whole contract.
 */
import { expect, it } from 'vitest'
import { contractDeadlines, endRemindersOf, paymentReminderOn, reminderDaysOf } from './days.ts'
import { reminderHint } from './hint.ts'

/**
 * Moments with an hour count from here in started days: 18:00Z the day before is ten hours ago and
 * rounds up to zero, 14:00Z today is ten hours ahead and rounds up to 1.
 */
const now = new Date('2026-12-24T04:00:00Z')

it.each([
  ['2026-12-23', '已过 1 天', false],
  ['2026-12-24', '今天', true],
  ['2026-12-31', '7 天后', true],
  ['2027-01-01', '8 天后', false],
  ['2026-12-23T18:00:00Z', '今天', true],
  ['2026-12-24T14:00:00Z', '1 天后', true],
  ['2027-01-01T05:00:00Z', '9 天后', false],
])('tells how near a reminder of %s is: %s', (moment, text, isNear) => {
  expect(reminderHint(moment, '2026-12-24', now)).toEqual({ text, isNear })
})

it('reminds of a payment three days ahead, of a sooner one today, and never of a late one', () => {
  const days = ['2027-01-10', '2026-12-26', '2026-12-24', '2026-12-23']
  expect(days.map((day) => paymentReminderOn(day, '2026-12-24'))).toEqual([
    '2027-01-07',
    '2026-12-24',
    '2026-12-24',
    undefined,
  ])
})

// A reminder whose day has passed is dropped while a later one is still to come: 30 days before
// 2027-01-10 is gone, 7 days before is not. When the last one has passed as well, it moves to
// today, as for 2026-12-29. A negative number falls after the end.
it.each<[string, number[], [number, string][]]>([
  [
    '2027-01-31',
    [30, 7],
    [
      [30, '2027-01-01'],
      [7, '2027-01-24'],
    ],
  ],
  ['2027-01-10', [30, 7], [[7, '2027-01-03']]],
  ['2026-12-29', [30, 7], [[7, '2026-12-24']]],
  [
    '2026-12-24',
    [30, 7, -1],
    [
      [7, '2026-12-24'],
      [-1, '2026-12-25'],
    ],
  ],
  ['2026-12-23', [30, 7], []],
  ['2026-12-29', [], []],
])('reminds of an end on %s with %j days ahead, the last of them late rather than never', (end, days, told) => {
  expect(endRemindersOf(end, days, '2026-12-24').map((one) => [one.daysBefore, one.remindOn])).toEqual(told)
})

// The -1 stands for the day after expiry, when a renewed term has begun: 2027-01-31 gives a new
// end to enter on 2027-02-01.
it('asks for notice before a contract renews itself, and for the new end afterwards', () => {
  const term = {
    title: '软件许可',
    expiryDate: '2027-01-31',
    autoRenewal: true,
    renewalNoticeDays: 30,
    alertDays: [30, 7],
  }
  expect(reminderDaysOf(term)).toEqual([30, 7, -1])
  const deadlines = (changes: object, today = '2026-12-24') =>
    contractDeadlines({ ...term, ...changes }, today).map(({ kind, dueDate }) => [kind, dueDate])
  expect(deadlines({})).toEqual([
    ['renewal_notice', '2027-01-01'],
    ['new_end', '2027-02-01'],
  ])
  expect(deadlines({ autoRenewal: false })).toEqual([['end', '2027-01-31']])
  expect(deadlines({ expiryDate: null })).toEqual([])
  // Somebody enters old contracts.
  expect(deadlines({}, '2027-06-30')).toEqual([['new_end', '2027-06-30']])
  expect(deadlines({ autoRenewal: false }, '2027-06-30')).toEqual([])
})
