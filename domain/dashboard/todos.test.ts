/*
 * Checks which to-dos, due items and tips follow from a given day and state of work. Small
 * builders make periods, filings, quality answers and key figures, and each case overrides only
 * the fields it is about. Days are passed in as text, which keeps the thresholds around a month's
 * end and a due date exact.
 */
import { expect, it } from 'vitest'
import type { ComplianceCalendarEvent } from '../tax/calendar/api.ts'
import type { DashboardPeriod } from './api.ts'
import { dueItemsIn, dueText, type TodoKind, tipsOf, todosOf, type WorkAtHand } from './todos.ts'

/**
 * Day 0 of a month is the last day of the one before. `Date.UTC` counts months from 0, so `number`
 * already points at the next month: 2 gives 2027-02-28. Staying in UTC keeps `toISOString` from
 * shifting the day.
 */
const month = (number: number, status: DashboardPeriod['status'] = 'open'): DashboardPeriod => {
  const start = `2027-${String(number).padStart(2, '0')}-01`
  const end_date = new Date(Date.UTC(2027, number, 0)).toISOString().slice(0, 10)
  return { id: start, year: 2027, month: number, quarter: null, start_date: start, end_date, status }
}
/**
 * Start and id stay those of January; only the end moves to March. The month-end check compares
 * the month of the end date, so in January this period counts as not ending.
 */
const quarter = { ...month(1), month: null, quarter: 1, end_date: '2027-03-31' }

const filing = (id: string, due_date: string, more: object = {}): ComplianceCalendarEvent => ({
  id,
  title: `2027年2月 ${id}`,
  rule_display_name: id,
  source_type: 'tax_filing_task',
  source_id: id,
  category: 'tax',
  due_date,
  status: 'pending',
  deep_link: '/tax-calendar',
  ...more,
})

/**
 * Three of the four counts that can raise the checks item; the fourth is set to 0 in `quality`.
 */
const found = { approved_entries: 0, reverse_balance_accounts: 0, duplicate_posted_voucher_groups: 0 }
/**
 * Unposted entries and unmatched bank lines stay at 9 although the first case expects no item:
 * these two alone must not raise the checks item, as other items name them.
 */
const quality = (more: object) =>
  ({
    quality: {
      unposted_entries: 9,
      unmatched_bank_transactions: 9,
      duplicate_bank_transaction_groups: 0,
      ...found,
      ...more,
    },
    links: { checks_page: '/finance-checks' },
    period: { status: 'open' },
    close_readiness: { can_close: true, blockers: [], warnings: [] },
  }) as unknown as WorkAtHand['quality']

/**
 * Without a period and with no unmatched line, these figures lead to no item until a case
 * overrides them.
 */
const kpis = (more: object) =>
  ({ bank_reconciliation: { unmatched_count: 0 }, period: null, period_to_close: null, ...more }) as WorkAtHand['kpis']

const march = month(3)

// The fourth place of an expected item is `urgent`, left out where the item doesn't set it. The
// link for earlier vouchers ends on the day before the period starts, 2027-02-28 for March.
// Filings are cut to the first two in the order given, and a day is near up to three days ahead,
// so the 14th, four days off, isn't urgent.
it.each<[string, Partial<WorkAtHand>, [TodoKind, string, string, boolean?][]]>([
  ['says nothing where nothing waits', { kpis: kpis({ period: march }), quality: quality({}) }, []],
  [
    'names vouchers of this period and those before it apart',
    { period: march, waiting: { draft: 3, pending_review: 2 }, earlier: { draft: 1, pending_review: 3 } },
    [
      [
        'pending_entries',
        '5 张凭证待处理（2027 年 3 月 · 待审核 2 · 草稿 3）',
        '/journal-entries?status=pending&start_date=2027-03-01&end_date=2027-03-31',
      ],
      ['historical_entries', '历史期间还有 4 张凭证未闭环', '/journal-entries?status=pending&end_date=2027-02-28'],
    ],
  ],
  [
    'counts all dates while no period is open',
    { waiting: { draft: 0, pending_review: 1 } },
    [['pending_entries', '1 张凭证待处理（全部日期 · 待审核 1 · 草稿 0）', '/journal-entries?status=pending']],
  ],
  [
    'tells no draft and no bank line twice',
    { kpis: kpis({ bank_reconciliation: { unmatched_count: 12 } }), quality: quality({ approved_entries: 40 }) },
    [
      ['unmatched_bank', '12 条银行流水未匹配', '/reconciliation'],
      ['finance_checks', '2 项账务数据需要核对', '/finance-checks', false],
    ],
  ],
  [
    'has room for two filings, and shouts where a day is near',
    { filings: [filing('增值税', '2027-03-10'), filing('个人所得税', '2027-03-14'), filing('印花税', '2027-03-15')] },
    [
      ['tax', '2027年2月 增值税 — 今天截止', '/tax-calendar', true],
      ['tax', '2027年2月 个人所得税 — 4 天后截止', '/tax-calendar', false],
    ],
  ],
])('%s', (_, work, items) => {
  const todos = todosOf({ today: '2027-03-10', period: null, filings: [], ...work })
  // Reading four places from a shorter tuple fills in `undefined`, so both sides have the same
  // length.
  expect(todos.map(({ kind, label, href, urgent }) => [kind, label, href, urgent])).toEqual(
    items.map(([kind, label, href, urgent]) => [kind, label, href, urgent]),
  )
})

// The label counts today as well: on the 27th four days follow, which reads 5. Five days left, as
// on the 26th, give no item, and one or none makes it urgent. February's closing turns urgent ten
// days after its end, on March 10.
it.each([
  ['2027-03-26', march, null, undefined],
  ['2027-03-27', march, null, '本月结账还剩 5 天'],
  ['2027-03-30', march, null, '本月结账还剩 2 天!'],
  ['2027-03-31', month(3, 'closed'), null, undefined],
  ['2027-01-31', quarter, null, undefined],
  ['2027-03-31', quarter, null, '本月结账还剩 1 天!'],
  ['2027-03-09', march, month(2), '2027年2月待结账'],
  ['2027-03-10', march, month(2), '2027年2月待结账!'],
  ['2027-03-31', march, month(2), '2027年2月待结账!'],
])('on %s closing reads %o', (today, period, period_to_close, text) => {
  // No other item arises from this input, so the first is the closing one, or `undefined` when the
  // list is empty.
  const [closing] = todosOf({ today, period: null, filings: [], kpis: kpis({ period, period_to_close }) })
  expect(closing && closing.label + (closing.urgent ? '!' : '')).toBe(text)
})

it('counts open filings and legal reminders alone', () => {
  const reminder = { source_type: 'legal_reminder' as const }
  // Item b drops out because it is done, and d because its source type belongs to neither group.
  const { filings, legal } = dueItemsIn([
    filing('a', '2027-03-10'),
    filing('b', '2027-03-10', { status: 'done' }),
    filing('c', '2027-03-10', reminder),
    filing('d', '2027-03-10', { source_type: 'user_custom_task' }),
  ])
  expect([filings, legal].map((items) => items.map(({ id }) => id))).toEqual([['a'], ['c']])
})

it.each([
  ['2027-03-10', '今天截止'],
  ['2027-03-11', '明天截止'],
  ['2027-03-12', '2 天后截止'],
])('what is due on %s reads %s on the 10th', (due, text) => expect(dueText(due, '2027-03-10')).toBe(text))

// The tip about the month's end starts at three days left, one day later than the to-do: February
// 24 leaves four, the 25th three. The number of days is simply the day of the month.
it.each([
  ['2027-02-10', month(2), ['本月已记账 10 天，共 4 笔凭证']],
  ['2027-02-24', month(2), ['本月已记账 24 天，共 4 笔凭证']],
  ['2027-02-25', month(2), ['本月已记账 25 天，共 4 笔凭证', '月末将至，记得完成本月结账']],
  ['2027-01-31', quarter, ['本月已记账 31 天，共 4 笔凭证']],
])('on %s the tips are %3$o', (today, period, tips) => {
  const vouchers = { pending: 0, pending_change_percent: null, total_this_month: 4, ai_generated: 0, ai_percent: 0 }
  expect(tipsOf({ journal_entries: vouchers, period }, today)).toEqual(tips)
})
