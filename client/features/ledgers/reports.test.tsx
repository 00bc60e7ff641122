import { fireEvent, screen, waitFor } from '@testing-library/react'
import { Activity, useState } from 'react'
import { expect, it, vi } from 'vitest'
import { queryClient } from '#client/core/cache/client.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { AuxiliaryLedger } from './auxiliary-ledger.tsx'
import { CashJournal } from './cash-journal.tsx'
import CashJournalPage from './cash-journal-page.tsx'
import { GeneralLedger } from './general-ledger.tsx'
import { MultiColumnLedger } from './multi-column-ledger.tsx'
import { TrialBalance } from './trial-balance.tsx'
import TrialBalancePage from './trial-balance-page.tsx'

/**
 * Tests that need another range spread this one and replace a single end.
 */
const days = { startDate: '2026-12-01', endDate: '2026-12-31' }

it('tells a journal that failed from an empty one, and explains it only where a day is missing', async () => {
  const empty = { cashAccount: { code: '1001', name: '库存现金' }, openingBalance: '5.00', entries: [] }
  // Taken from the front: the first request gets the 422 and the retry gets the empty journal. Any
  // later request falls back to the empty journal too, so an extra read can't bring the failure
  // back.
  const answers = [json({ message: '服务维护中' }, 422), json(empty)]
  serve({ 'GET /api/reports/cash-journal': () => answers.shift() ?? json(empty) })
  const { user, unmount } = openScreen(<CashJournal days={days} />, ['reports:view'])
  // The retry button must be found before the text for an empty journal is looked for, which
  // proves that the failure was shown as one.
  await user.click(await screen.findByRole('button', { name: '重试' }))
  expect(await screen.findByText('该期间暂无现金收支记录')).toBeTruthy()
  unmount()
  openScreen(<CashJournal days={{ ...days, endDate: '' }} />, ['reports:view'])
  // `getByText` doesn't wait, so the explanation has to stand there at the first render, with no
  // answer needed.
  expect(screen.getByText('如何使用现金日记账？')).toBeTruthy()
})

it('asks for an account in a dimension that it has, and for all items after a change of dimension', async () => {
  const asked = serve({
    'GET /api/departments': () => json([{ id: 'd1', code: 'D1', name: '销售部' }]),
    'GET /api/projects': () => json([]),
    'GET /api/partners': () => json([{ id: 'p1', code: '0001', name: '禾木' }]),
    'POST /api/rpc/get_auxiliary_summary': () => json({ success: true, items: [] }),
    'POST /api/rpc/get_auxiliary_ledger': () => json({ success: false, error: '科目 2241 不存在' }),
  })
  const { user } = openScreen(<AuxiliaryLedger days={days} />, ['reports:view'])
  const choose = async (name: string, option: string) => {
    await user.click(await screen.findByRole('combobox', { name }))
    await user.click(await screen.findByRole('option', { name: option }))
  }
  // Looks through the requests anew at each call, so `waitFor` can repeat it until the newest
  // ledger request fits. Before the first such request it gives undefined, which fails the match
  // and is tried again.
  const last = () => asked.filter(({ path }) => path.endsWith('get_auxiliary_ledger')).at(-1)?.body
  await choose('往来单位（可选）', '0001 - 禾木')
  await waitFor(() => expect(last()).toMatchObject({ p_auxiliary_type: 'partner', p_auxiliary_id: 'p1' }))
  // Choosing 2241 moves the dimension from partner to department. The item p1 belongs to the
  // partners, so it has to fall back to null, meaning all items, instead of being sent with the
  // new dimension.
  await choose('会计科目', '2241 - 其他应付款')
  await waitFor(() =>
    expect(last()).toMatchObject({ p_account_code: '2241', p_auxiliary_type: 'department', p_auxiliary_id: null }),
  )
  expect(await screen.findByText('科目 2241 不存在')).toBeTruthy()
})

it('begins with the days that a link brings', async () => {
  const asked = serve({ 'GET /api/reports/trial-balance': () => json({ message: '服务维护中' }, 422) })
  const path = '/trial-balance?start_date=2026-03-01&end_date=2026-03-31'
  openScreen(<TrialBalancePage />, ['reports:view'], { path })
  // The whole list is compared, so a request for some default range ahead of the linked one would
  // fail here as well.
  await waitFor(() =>
    expect(pathsOf(asked)).toEqual(['GET /api/reports/trial-balance?start_date=2026-03-01&end_date=2026-03-31']),
  )
})

it('opens each ledger with the days that were chosen last in this window', async () => {
  const asked = serve({
    'GET /api/reports/trial-balance': () => json({ message: '服务维护中' }, 422),
    'GET /api/reports/cash-journal': () => json({ message: '服务维护中' }, 422),
  })
  // Both screens get the same company, so only the page differs between them.
  const company = { id: 'w-days' }
  const { user, unmount } = openScreen(<TrialBalancePage />, ['reports:view'], { company })
  await user.click(screen.getByRole('combobox', { name: '快速日期筛选' }))
  await user.click(await screen.findByRole('option', { name: '近三月' }))
  // One request comes from opening the page and one from the choice of 近三月. Waiting for the second
  // before unmounting makes sure that it is on the list and that the journal's request comes
  // third.
  await waitFor(() => expect(asked).toHaveLength(2))
  unmount()
  openScreen(<CashJournalPage />, ['reports:view'], { company })
  await waitFor(() => expect(asked).toHaveLength(3))
  // Only the part after the question mark is kept, since the paths of the two reports differ while
  // their days must not.
  const [month, quarter, journal] = pathsOf(asked).map((path) => path.split('?')[1])
  expect(journal).toBe(quarter)
  // The first range depends on the day on which the test runs, so only its form is checked: it
  // starts on the first of some month.
  expect(month).toMatch(/^start_date=\d{4}-\d\d-01&/)
})

it('shows first which accounts moved, and the others when asked', async () => {
  // Gives 办公费 the code 5602.01 and 交通费 the code 5602.02.
  const accounts = ['办公费', '交通费'].map((name, place) => ({ code: `5602.0${place + 1}`, name }))
  // Only 5602.02 has an amount on this day, which leaves 5602.01 as the one column without
  // movement that the button counts.
  const day = { date: '2026-12-02', columns: { '5602.02': { amount: '30.00' } }, total: '30.00' }
  serve({
    'POST /api/rpc/get_multi_column_ledger': () => json({ success: true, sub_accounts: accounts, data: [day] }),
    'POST /api/rpc/get_multi_column_summary': () => json({ success: true, summary: [], grand_total: '30.00' }),
  })
  const { user } = openScreen(<MultiColumnLedger days={days} />, ['reports:view'])
  const heads = () => screen.getAllByRole('columnheader').map(({ textContent }) => textContent)
  await user.click(await screen.findByRole('button', { name: '展开无发生额的 1 栏' }))
  // 交通费 keeps its place in front even when all columns are open, although its code comes second in
  // the answer.
  expect(heads()).toEqual(['日期', '交通费5602.02', '办公费5602.01', '合计'])
  await user.click(screen.getByRole('button', { name: '收起无发生额的 1 栏' }))
  expect(heads()).toEqual(['日期', '交通费5602.02', '合计'])
})

/**
 * Keeps the start date in state, so a press hands new days to a `TrialBalance` that stays mounted.
 * Opening a second screen would begin with fresh state and couldn't show that the old diagnosis is
 * dropped.
 */
function TrialBalanceOfChosenDays() {
  const [startDate, setStart] = useState(days.startDate)
  return (
    <>
      <button type="button" onClick={() => setStart('2026-11-01')}>
        更早
      </button>
      <TrialBalance days={{ ...days, startDate }} />
    </>
  )
}

it('says that the books are off, finds out why, and forgets it with the days', async () => {
  const account = { account_id: 'a', account_code: '1002', account_name: '银行存款', account_type: 'asset' }
  const found = {
    is_balanced: false,
    difference: '200.00',
    opening_imbalance: { has_issue: true, diff: '200.00' },
    period_diffs: [],
    type_diffs: [{ account_type: 'asset', diff: '200.00' }],
    abnormal_accounts: [],
    suspicious_entries: [{ entry_number: '期初余额', date: '2025-12-31', entry_diff: '200.00' }],
  }
  const sent = serve({
    'GET /api/reports/trial-balance': () =>
      json({
        accounts: [{ ...account, debit_amount: '200.00', credit_amount: '0.00', balance: '200.00' }],
        total_debit: '200.00',
        total_credit: '0.00',
        difference: '200.00',
        is_balanced: false,
      }),
    'POST /api/reports/trial-balance-diagnose': () => json(found),
    'POST /api/reports/trial-balance-ai-explain': () => json({ explanation: '漏了实收资本', generated_by: 'rules' }),
  })
  const { user } = openScreen(<TrialBalanceOfChosenDays />, ['reports:view'])
  await user.click(await screen.findByRole('button', { name: '开始诊断' }))
  expect(await screen.findByText('资产类')).toBeTruthy()
  await user.click(screen.getByRole('button', { name: 'AI 帮我解释原因' }))
  expect(await screen.findByText('漏了实收资本')).toBeTruthy()
  expect(screen.getByText('诊断分析（规则模式）')).toBeTruthy()
  // The newest request is the one for the explanation, and it must carry the diagnosis found
  // before. `toMatchObject` allows further fields in an entry but not further entries, so exactly
  // one suspicious entry has to be sent.
  expect(sent.at(-1)?.body).toMatchObject({ difference: '200.00', suspicious_entries: [{ date: '2025-12-31' }] })
  await user.click(screen.getByRole('button', { name: '更早' }))
  // The button to start is back, because the diagnosis belonged to the days before the change.
  expect(await screen.findByRole('button', { name: '开始诊断' })).toBeTruthy()
})

it('adds up the top level alone, and says on which side each balance stands', async () => {
  // One row carries the field names of both reports, such as `debit_amount` beside `total_debit`,
  // so the same accounts can answer both requests.
  const rowOf = (account_code: string, account_name: string, amount: string) => ({
    account_id: account_code,
    account_code,
    account_name,
    account_type: 'asset',
    balance_direction: 'debit',
    debit_amount: amount,
    total_debit: amount,
    credit_amount: '0.00',
    total_credit: '0.00',
    balance: amount,
    opening_balance: '0.00',
    closing_balance: amount,
    line_count: 0,
    transactions: [],
  })
  // The parent already holds its children: 10.00 + 20.00 = 30.00. Adding up all three rows would
  // give 60.00, so a total of 30.00 shows that only the top level counts.
  const accounts = [
    rowOf('1002', '银行存款', '30.00'),
    rowOf('1002.01', '工行', '10.00'),
    rowOf('1002.02', '建行', '20.00'),
  ]
  serve({
    'GET /api/reports/trial-balance': () =>
      json({ accounts, total_debit: '30.00', total_credit: '30.00', difference: '0.00', is_balanced: true }),
    'GET /api/reports/general-ledger': () => json(accounts),
  })
  const { unmount } = openScreen(<TrialBalance days={days} />, ['reports:view'])
  // The answer's own `total_credit` is 30.00, yet the row must read ¥0.00, so the total has to
  // come from the listed accounts.
  expect((await screen.findByRole('row', { name: /^合计/ })).textContent).toBe('合计¥30.00¥0.00')
  expect(screen.getByRole('row', { name: /工行/ }).textContent).toBe('1002.01工行资产¥10.00-借¥10.00')
  unmount()
  openScreen(<GeneralLedger days={days} onAccountSelect={() => undefined} />, ['reports:view'])
  const child = await screen.findByRole('region', { name: '1002.01 工行' })
  // A balance of zero reads 平 and takes no side, while the closing 10.00 on the debit side reads
  // 借. A credit of zero is shown as a dash.
  expect(child.textContent).toContain('期初平¥0.00借方¥10.00贷方-期末借¥10.00')
  expect(screen.getByText('合计').parentElement?.textContent).toBe('合计本期借方¥30.00本期贷方¥0.00')
})

/**
 * `Activity` keeps the state of a hidden tab but takes down its effects and sets them up again
 * when it is shown. That return is what the test below relies on, as the ledger is never
 * unmounted.
 */
function TrialBalanceInTab() {
  const [isShown, setShown] = useState(true)
  return (
    <>
      <button type="button" onClick={() => setShown(!isShown)}>
        换页
      </button>
      <Activity mode={isShown ? 'visible' : 'hidden'}>
        <TrialBalance days={days} />
      </Activity>
    </>
  )
}

it('reads an answer older than five minutes again when its tab is shown or the window gets the focus', async () => {
  const report = { accounts: [], total_debit: '0', total_credit: '0', difference: '0', is_balanced: true }
  const asked = serve({ 'GET /api/reports/trial-balance': () => json(report) })
  const { user } = openScreen(<TrialBalanceInTab />, ['reports:view'])
  await screen.findByText('该期间暂无数据')
  const change = screen.getByRole('button', { name: '换页' })
  // The spy passes calls through to the real clock until `leaveFor` gives it a fixed time.
  const now = vi.spyOn(Date, 'now')
  const leaveFor = async (minutes: number, back: () => unknown) => {
    // `Date.now()` is already the mocked time from the second call on, so the minutes add up over
    // the calls: 4, 6, 10 and 12 after the start.
    const then = Date.now() + minutes * 60_000
    now.mockImplementation(() => then)
    await back()
    // Waits for a read that the return may have started; if there was none, the count is 0 at once
    // and the number of requests stays as it was.
    await waitFor(() => expect(queryClient.isFetching()).toBe(0))
    return asked.length
  }
  const focus = () => fireEvent.focus(window)
  const showAgain = async () => {
    await user.click(change)
    await user.click(change)
  }
  // At 4 minutes the answer is young enough. At 6 it is read again, which starts its age anew, so
  // at 10 it is 4 minutes old and kept, and at 12 it is 6 minutes old and read a third time.
  expect(await leaveFor(4, focus)).toBe(1)
  expect(await leaveFor(2, focus)).toBe(2)
  expect(await leaveFor(4, showAgain)).toBe(2)
  expect(await leaveFor(2, showAgain)).toBe(3)
  now.mockRestore()
})
