/*
 * Checks how calendar items are judged, filtered and laid out: what counts as done, which items a
 * filter keeps, and how a month or a timeline is divided into days. Dates are fixed, so the
 * results do not depend on the day of the run.
 */
import { expect, it } from 'vitest'
import type { ComplianceCalendarEvent } from './api.ts'
import { canMarkDone, ItemFilters, isComplianceItemDone, spanAround, timelineOf, weeksOf } from './items.ts'

/**
 * A pending tax filing without risk; each case names only what differs from that.
 */
const item = (more: Partial<ComplianceCalendarEvent> = {}): ComplianceCalendarEvent => ({
  id: 'i',
  title: '增值税申报',
  source_type: 'tax_filing_task',
  source_id: 's',
  category: 'tax',
  due_date: '2027-01-15',
  status: 'pending',
  deep_link: '/tax-calendar',
  ...more,
})

it.each<[Partial<ComplianceCalendarEvent>, boolean, boolean]>([
  [{}, false, true],
  [{ status: 'done' }, true, false],
  [{ status: 'fulfilled' }, true, false],
  [{ risk: { state: 'overdue', resolved: true } }, true, false],
  [{ risk: { state: 'missing_evidence', resolved: false } }, false, true],
  [{ source_type: 'contract_obligation' }, false, false],
])('%j is done: %s, and can be marked: %s', (more, isDone, canMark) =>
  expect([isComplianceItemDone(item(more)), canMarkDone(item(more))]).toEqual([isDone, canMark]),
)

it.each([
  ['all', ['tax', 'legal', 'contract', 'custom']],
  ['tax', ['tax']],
  ['compliance', ['legal', 'contract', 'custom']],
  ['contract', ['contract']],
  ['risk', ['contract']],
])('the filter %s keeps %j', (filter, kept) => {
  // The contract's risk is already resolved, which shows that the risk filter keeps settled risks
  // too.
  const items = ['tax', 'legal', 'contract', 'custom'].map((category) =>
    item({ category, ...(category === 'contract' && { risk: { state: 'overdue', resolved: true } }) }),
  )
  // A filter that does not exist keeps nothing, so a renamed one fails the case.
  const keeps = ItemFilters.find(({ value }) => value === filter)?.keeps ?? (() => false)
  expect(items.filter(keeps).map(({ category }) => category)).toEqual(kept)
})

it.each([
  // Begins on a Sunday and has 28 days.
  ['2026-02', 4, '2026-02-01'],
  ['2027-01', 6, null],
])('%s has %s weeks', (month, weeks, first) => {
  // January 2027 begins on a Friday: 5 gaps and 31 days make 36 places, hence 6 weeks with a gap
  // first.
  const days = weeksOf(month)
  expect([days.length, days[0]?.[0]]).toEqual([weeks, first])
  expect(days.every((week) => week.length === 7)).toBe(true)
  expect(days.flat().filter(Boolean).at(-1)?.slice(0, 7)).toBe(month)
})

it('asks for thirteen months around the one on the screen', () =>
  expect(spanAround('2026-12')).toEqual({ from: '2026-11-01', to: '2027-11-30' }))

it('draws items on one line of days', () => {
  // Given out of order on purpose. The day in 2024 lies before the start and is dropped, which
  // leaves 1 to 10 January: ten columns of 10 percent, the last beginning at 90.
  const { days, rows } = timelineOf(
    ['2027-01-10', '2024-05-01', '2027-01-01'].map((due_date) => item({ due_date })),
    '2026-12-01',
  )
  expect([days.length, days[7]]).toEqual([10, '2027-01-08'])
  expect(rows.map(({ left, width }) => [left, width])).toEqual([
    [0, 10],
    [90, 10],
  ])
  // Without items there is no first or last day, so both lists are empty.
  expect(timelineOf([], '2026-12-01')).toEqual({ days: [], rows: [] })
})
