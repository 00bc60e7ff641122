/*
 * Pins the edges of the hint against a fixed today: 30 days ahead still hints, 31 doesn't, and
 * renewal silences a past end.
 */
import { expect, it } from 'vitest'
import { endHintOf } from './ends.ts'

it.each([
  ['2026-12-23', false, '(0天)'],
  ['2027-01-22', false, '(30天)'],
  ['2027-01-23', false, undefined],
  ['2026-12-22', false, '(过期1天)'],
  ['2026-12-22', true, undefined],
  [null, false, undefined],
])('says of an end on %s (renewing itself: %s) %s', (expiry_date, auto_renewal, text) =>
  expect(endHintOf({ expiry_date, auto_renewal, status: 'active' }, '2026-12-23')?.text).toBe(text),
)
