/*
 * Checks how filings and to-dos are merged into one list and how that list splits into tabs. The
 * list is built once and read by both tests, so a changed fixture moves both expectations.
 */
import { expect, it, test } from 'vitest'
import type { TaxCalendarTask, UserCustomTask } from './api.ts'
import { phoneTasks, type TaskCategory, tasksIn } from './phone.ts'

const filings = [
  { id: 'vat', rule_id: 'vat', due_date: '2026-12-15' },
  { id: 'registrar', rule_id: 'aic_annual', due_date: '2027-06-30' },
] as TaxCalendarTask[]
const own = (category: UserCustomTask['category'], due_date: string) =>
  ({ id: category, category, due_date }) as UserCustomTask
const all = phoneTasks(filings, [
  own('legal', '2027-01-05'),
  own('general', '2026-12-15'),
  own('tax', '2026-12-01'),
  own('compliance', '2026-12-31'),
])

// `vat` and `general` fall on one day; the sort is stable, so the filing stays ahead.
it('has the nearest first, and filings before to-dos of the same day', () =>
  expect(all.map(({ id }) => id)).toEqual(['tax', 'vat', 'general', 'compliance', 'legal', 'registrar']))

test.each<[TaskCategory, string[]]>([
  ['tax', ['tax', 'vat']],
  ['compliance', ['general', 'compliance', 'registrar']],
  ['legal', ['legal']],
])('%s has %j', (category, ids) => expect(tasksIn(category, all).map(({ id }) => id)).toEqual(ids))
