/*
 * Checks which filings fall due in a span of months and on what day, then which filings a company
 * starts with and how their periods are named. Most cases go through one helper that runs a single
 * filing from a fixed "today" and gives back text such as "2026-Q4 2027-01-20", the period covered
 * and then the due day. No case reads the clock, so the weekdays they rely on stay the same.
 */
import { expect, it } from 'vitest'
import { defaultFilings, type Filer, Filings } from '../filings.ts'
import { type AnnouncedDays, filingPeriodLabel, filingSpan, filingsDue, returnPeriodOf } from './due.ts'

/**
 * With no announced days, the computed ones apply: the 15th, or a filing's own last day.
 */
const nothingAnnounced: AnnouncedDays = { periods: [], events: [] }
/**
 * Stands for a company that is a general taxpayer in every month, whichever is asked; `isSmall` is
 * one that never is.
 */
const isGeneral = (_month: string) => true
const isSmall = (_month: string) => false

/**
 * Small and nothing announced unless told otherwise. The span begins on the first of the month of
 * `today`, so filings due earlier in that month are still listed.
 */
const due = (key: string, today: string, type = isSmall, days = nothingAnnounced) =>
  filingsDue(
    Filings.filter((filing) => filing.key === key),
    filingSpan(today),
    days,
    type,
  ).map(({ period, dueDate }) => `${period} ${dueDate}`)

it('plans thirteen months from the present one, on the 15th or the Monday after a weekend', () => {
  // The span runs from 2026-12-01 to 2027-12-31. Each month is filed in the one after it, so the
  // first period is November and the last is November a year later.
  const months = due('iit_withholding', '2026-12-23')
  expect(months).toHaveLength(13)
  expect(months.slice(0, 3)).toEqual(['2026-11 2026-12-15', '2026-12 2027-01-15', '2027-01 2027-02-15'])
  expect(months.at(-1)).toBe('2027-11 2027-12-15')
  // The 15th of May 2027 is a Saturday, that of August a Sunday.
  expect(months).toEqual(expect.arrayContaining(['2027-04 2027-05-17', '2027-07 2027-08-16']))
})

// Four quarters, four ways to a day. January is marked, so Q4 takes the 20th. April is not, but
// May is, so Q1 moves to May. July is announced without the mark and no later month has one, so Q2
// falls back to July's day. Nothing is announced for October, so Q3 is due on the 15th.
it('takes the announced days, also for a quarter that is put off', () => {
  const periods = [
    { year: 2027, month: 1, due_date: '2027-01-20', is_quarterly: true },
    { year: 2027, month: 4, due_date: '2027-04-20', is_quarterly: false },
    { year: 2027, month: 5, due_date: '2027-05-20', is_quarterly: true },
    { year: 2027, month: 7, due_date: '2027-07-20', is_quarterly: false },
  ]
  const quarters = due('cit_prepaid', '2026-12-23', isSmall, { periods, events: [] })
  expect(quarters).toEqual(['2026-Q4 2027-01-20', '2027-Q1 2027-05-20', '2027-Q2 2027-07-20', '2027-Q3 2027-10-15'])
})

it('keeps a filing whose day was put off into the next month', () => {
  // November's return belongs to December but is due on 5 January, inside a span that starts on 1
  // January. It is found only because `filingsDue` starts looking four months before the span.
  const periods = [{ year: 2026, month: 12, due_date: '2027-01-05', is_quarterly: false }]
  const months = due('iit_withholding', '2027-01-02', isSmall, { periods, events: [] })
  expect(months.slice(0, 2)).toEqual(['2026-11 2027-01-05', '2026-12 2027-01-15'])
})

it.each([
  ['cit_annual', '2026 2027-05-31'],
  ['iit_business_annual', '2026 2027-03-31'],
  ['aic_annual', '2026 2027-06-30'],
])('%s has a last day of its own', (key, task) => expect(due(key, '2026-12-23')).toEqual([task]))

it('waits for the window of a filing that differs by place', () => {
  // Without this window the filing has no day and is left out altogether, rather than given a
  // guessed one.
  const events = [{ year: 2027, event_key: 'land_use_tax', end_date: '2027-11-30' }]
  expect(due('land_use_tax', '2026-12-23')).toEqual([])
  expect(due('land_use_tax', '2026-12-23', isSmall, { periods: [], events })).toEqual(['2027 2027-11-30'])
})

it('files VAT by the month for general taxpayers, and by the quarter for what came before', () => {
  expect(due('vat', '2026-07-02', isGeneral)).toHaveLength(13)
  // The second quarter ended before the span begins, yet it is listed because its due day, 15
  // July, lies within it.
  expect(due('vat', '2026-07-02', isSmall).slice(0, 2)).toEqual(['2026-Q2 2026-07-15', '2026-Q3 2026-10-15'])
  // General from August on, so July is the one month of the third quarter without a monthly
  // return. That is enough to keep the quarterly return for Q3; later quarters consist of general
  // months and have none.
  const sinceAugust = due('vat', '2026-08-20', (month) => month >= '2026-08')
  // 15 November 2026 is a Sunday, so October's return is due on the 16th.
  expect(sinceAugust.slice(0, 3)).toEqual(['2026-08 2026-09-15', '2026-09 2026-10-15', '2026-10 2026-11-16'])
  expect(sinceAugust.filter((task) => task.includes('Q'))).toEqual(['2026-Q3 2026-10-15'])
})

it.each<[string, Filer]>([
  ['a small company', { taxpayer_type: 'small_scale', entity_type: 'enterprise' }],
  ['a general taxpayer', { taxpayer_type: 'general', entity_type: 'enterprise' }],
  ['one that has not told its type', { taxpayer_type: null, entity_type: 'enterprise' }],
  ['a partnership', { taxpayer_type: 'small_scale', entity_type: 'enterprise', company_type: 'partnership' }],
  ['an individual business', { taxpayer_type: 'small_scale', entity_type: 'individual_business' }],
  ['a freelancer', { taxpayer_type: null, entity_type: 'freelancer' }],
])('leaves %s no month without a filing', (_, filer) => {
  // A company that has not told its type is treated as small, so its VAT goes by the quarter.
  const type = filer.taxpayer_type === 'general' ? isGeneral : isSmall
  const tasks = filingsDue(defaultFilings(filer), filingSpan('2026-12-23'), nothingAnnounced, type)
  // Cuts each due day to its month and counts the different ones. The span has thirteen months, so
  // 13 means that none is empty.
  expect(new Set(tasks.map(({ dueDate }) => dueDate.slice(0, 7))).size).toBe(13)
})

it.each<[Filer, string[]]>([
  [{ taxpayer_type: 'small_scale', entity_type: 'enterprise' }, ['cit_prepaid', 'cit_annual', 'aic_annual']],
  [{ taxpayer_type: null, entity_type: 'enterprise' }, ['cit_prepaid', 'cit_annual', 'aic_annual']],
  [
    { taxpayer_type: 'small_scale', entity_type: 'individual_business' },
    ['iit_business', 'iit_business_annual', 'aic_annual'],
  ],
  [{ taxpayer_type: 'general', company_type: 'partnership' }, ['iit_business', 'iit_business_annual', 'aic_annual']],
  [{ taxpayer_type: null, entity_type: 'freelancer' }, ['iit_business', 'iit_business_annual']],
])('begins for %j with the income tax that it pays', (filer, keys) => {
  // The order matters as well: the income tax paid during the year stands between VAT and
  // withholding, and the yearly filings come last.
  expect(defaultFilings(filer).map(({ key }) => key)).toEqual(['vat', keys[0], 'iit_withholding', ...keys.slice(1)])
})

it.each([
  ['2026-02', '2026年2月', 'monthly', 2],
  ['2026-Q3', '2026年第3季度', 'quarterly', 3],
  ['2026', '2026年度', 'annual', 12],
])('calls %s %s, with the %s return %i', (period, label, kind, number) =>
  expect([filingPeriodLabel(period), returnPeriodOf(period)]).toEqual([label, { year: 2026, kind, number }]),
)
