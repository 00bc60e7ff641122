/*
 * Pins both sides of each band's limit against a fixed today: 3 days left is urgent and 4 soon, 7
 * is soon and 8 later.
 */
import { expect, it } from 'vitest'
import { daysLeftText, dueUrgency } from './urgency.ts'

it.each([
  ['2026-12-22', 'overdue', '已过 1 天'],
  ['2026-12-23', 'urgent', '还剩 0 天'],
  ['2026-12-26', 'urgent', '还剩 3 天'],
  ['2026-12-27', 'soon', '还剩 4 天'],
  ['2026-12-30', 'soon', '还剩 7 天'],
  ['2026-12-31', 'later', '还剩 8 天'],
])('%s is %s: %s', (dueDate, band, text) => {
  const urgency = dueUrgency(dueDate, '2026-12-23')
  expect([urgency.band, daysLeftText(urgency.days)]).toEqual([band, text])
})
