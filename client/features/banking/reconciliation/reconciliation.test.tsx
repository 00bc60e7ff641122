/*
 * Exercises the reconciliation screens against a fake service, from filling in the form to
 * keeping, viewing and deleting a statement, plus the ignored lines and the export rows on their
 * own. The fixtures form one consistent case that the tests share and vary by spreading. Flags
 * inside a test switch what the service answers, so one route can fail first and succeed later, or
 * list a record until it is deleted.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import type { OutstandingGroup, ReconciliationStatement } from '#domain/banking/reconciliation/api.ts'
import ReconciliationPage from '../reconciliation-page.tsx'
import { reconciliationRecords } from './export-reconciliation.ts'
import { ReconciliationTable } from './reconciliation-table.tsx'
// Loaded beforehand, or a busy machine takes longer for it than a test waits.
import './create-reconciliation-dialog.tsx'

/**
 * Its book balance is the one the form has to show once the account is picked.
 */
const account = {
  id: '01a2a526-3db7-7bb3-a2c0-e27ccbd16541',
  account_name: '基本户',
  bank_name: '工商银行',
  account_number: '62220011',
  currency: 'CNY',
  current_balance: '100.00',
  book_balance: '90.00',
  last_sync_at: null,
}

/**
 * Shared by three kinds at once, so no test may change it in place.
 */
const none: OutstandingGroup = { transactions: [], totalAmount: '0.00' }
/**
 * Four, one more than the table names per kind, so that the cut-off can be seen.
 */
const cheques = ['1', '2', '3', '4'].map((id) => ({
  id,
  transaction_date: '2026-01-30',
  description: `支票 ${id}`,
  counterparty: null,
  amount: '5.00',
}))
/**
 * Balanced by the cheques alone: the bank's 110.00 less 4 × 5.00 gives 90.00, which is what the
 * books say without any correction.
 */
const statement: ReconciliationStatement = {
  bankAccountName: '基本户',
  reconciliationStartDate: '2026-01-01',
  reconciliationEndDate: '2026-01-31',
  bookBalance: '90.00',
  bankStatementBalance: '110.00',
  adjustedBookBalance: '90.00',
  adjustedBankBalance: '90.00',
  difference: '0.00',
  isBalanced: true,
  currency: 'CNY',
  outstandingEntries: {
    companyRecordedBankNot: none,
    companyPaidBankNot: { transactions: cheques, totalAmount: '20.00' },
    bankRecordedCompanyNot: none,
    bankPaidCompanyNot: none,
  },
}
/**
 * The list form of a kept statement; the detail route below adds the entries and the counts to it.
 */
const record = {
  id: 'r1',
  bank_account_name: '基本户',
  currency: 'CNY',
  period_start: '2026-01-01',
  period_end: '2026-01-31',
  bank_statement_balance: '110.00',
  book_balance: '90.00',
  difference: '0.00',
  status: 'completed',
  notes: null,
  created_at: '2026-02-01T02:00:00Z',
}
/**
 * Doubles as the route of the fake service and as the prefix by which its requests are recognised.
 */
const asked = `GET /api/reconciliation-records/statement/${account.id}`

it('asks again after a failure, but not because the form is edited, and keeps a balanced statement', async () => {
  let isReady = false
  const sent = serve({
    'GET /api/bank-accounts': () => json([account]),
    // Reads the flag at each request, so flipping it later changes the next answer without serving
    // anew.
    [asked]: () => (isReady ? json(statement) : json({ code: 'BUSY', message: '服务繁忙，请稍后再试' }, 422)),
    'POST /api/reconciliation-records': () => json(record),
  })
  // A function, as requests keep being added while the test runs. It compares prefixes because the
  // dates and the balance follow in the query.
  const questions = () => pathsOf(sent).filter((path) => path.startsWith(asked))
  const { user } = openScreen(<ReconciliationPage />, ['entries:edit'])
  await user.click(await screen.findByRole('button', { name: '生成调节表' }))
  const dialog = await screen.findByRole('dialog', { name: '创建银行余额调节表' })
  const generate = within(dialog).getByRole('button', { name: '生成调节表' })
  // Nothing can be generated while no account has been chosen.
  expect(generate).toHaveProperty('disabled', true)
  await user.click(await within(dialog).findByRole('combobox', { name: '银行账户' }))
  await user.click(await screen.findByRole('option', { name: '基本户 - 工商银行 (62220011)' }))
  expect(within(dialog).getByText('¥90.00')).toBeTruthy()
  const field = (name: RegExp) => within(dialog).getByRole('textbox', { name })
  // The start lies after the end on purpose: the click that follows must not reach the service.
  await user.type(field(/^开始日期/), '2026-02-01')
  await user.type(field(/^结束日期/), '2026-01-31')
  await user.type(field(/^银行对账单余额/), '110')
  await user.click(generate)
  expect(questions()).toEqual([])
  await user.clear(field(/^开始日期/))
  await user.type(field(/^开始日期/), '2026-01-01')

  // The range is valid now, so the request goes out and its refusal shows up in the dialog.
  await user.click(generate)
  expect((await within(dialog).findByRole('alert')).textContent).toBe('生成调节表失败：服务繁忙，请稍后再试')
  // Same input as before: a failed question must be asked again on a click, not answered from what
  // is remembered.
  await user.click(generate)
  await waitFor(() => expect(questions()).toHaveLength(2))
  await within(dialog).findByRole('alert')
  isReady = true
  // The new figure replaces the 110 instead of being appended, as the request checked further down
  // shows.
  await user.type(field(/^银行对账单余额/), '111')
  // Still two, so editing alone sends nothing; the third question needs the click.
  expect(questions()).toHaveLength(2)
  await user.click(generate)

  const shown = await screen.findByRole('dialog', { name: '银行余额调节表' })
  // Index 2 is the third request, the first to carry the edited balance, sent with two decimals.
  expect(questions()[2]).toContain('bank_statement_balance=111.00')
  expect(within(shown).getByRole('status').textContent).toBe('调节成功！调节后余额一致')
  // Three of the four cheques; the last one appears only after the details are unfolded.
  expect(within(shown).getAllByText(/^- 支票/)).toHaveLength(3)
  await user.click(within(shown).getByRole('button', { name: '展开详情' }))
  expect(within(shown).getByRole('table', { name: '企业已付、银行未付' }).textContent).toContain('支票 4')
  // More than one button may bear this name, so the first is taken. Should there be none, the
  // query itself throws, and the condition merely narrows the type.
  const [save] = within(shown).getAllByRole('button', { name: '保存调节记录' })
  if (save) await user.click(save)
  await waitFor(() =>
    expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({ book_balance: '90.00' }),
  )
})

// The table is rendered alone here, since it takes everything from the statement and asks the
// service nothing.
it('names the ignored lines that may explain a difference', () => {
  const fee = { id: 'l', transaction_date: '2026-01-20', description: '手续费', counterparty: null, amount: '-5.00' }
  const ignored = { transactions: [fee], totalAmount: '-5.00' }
  const data = { ...statement, isBalanced: false, difference: '5.00', ignored }
  openScreen(<ReconciliationTable statement={data} />)
  // Finds the row by its accessible name, which joins both cells; count, label and signed amount
  // are thus checked at once.
  expect(screen.getByRole('row', { name: /已忽略的银行流水（1 笔，未计入调节） -¥5.00/ })).toBeTruthy()
  expect(screen.getByRole('row', { name: /2026-01-20 手续费/ })).toBeTruthy()
})

it('shows kept statements, and takes one out of the list once it is deleted', async () => {
  // Ties the list to the deletion: once the DELETE has been served, any further request for the
  // list comes back empty.
  let isGone = false
  serve({
    'GET /api/reconciliation-records': () => json(isGone ? [] : [record]),
    'GET /api/reconciliation-records/r1': () =>
      json({
        ...record,
        outstanding_entries: statement.outstandingEntries,
        total_transactions: 9,
        matched_transactions: 7,
        unmatched_transactions: 2,
      }),
    'DELETE /api/reconciliation-records/r1': () => {
      isGone = true
      return json({ id: 'r1' })
    },
  })
  const { user } = openScreen(<ReconciliationPage />, ['entries:edit'], { path: '/reconciliation?tab=history' })
  await user.click(await screen.findByRole('button', { name: /^查看详情/ }))
  const sheet = await screen.findByRole('dialog', { name: '银行余额调节表详情' })
  expect(await within(sheet).findByText('基本户 · 2026-01-01 至 2026-01-31')).toBeTruthy()
  // The heading in the sheet has the full-width comma and counts all four cheques.
  expect(within(sheet).getByText('企业已付，银行未付 (4笔)')).toBeTruthy()
  await user.click(within(sheet).getByRole('button', { name: '删除' }))
  // The sheet has a button of the same name, so the search is confined to the confirmation.
  await user.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: '删除' }))
  expect(await screen.findByText('暂无对账记录')).toBeTruthy()
  // The sheet must close by itself after the deletion, without a click on its close button.
  expect(screen.queryByRole('dialog')).toBeNull()
})

it('writes an unbalanced statement into a file as well', () => {
  const rows = reconciliationRecords({ ...statement, isBalanced: false, difference: '-0.01' })
  // Fifteen because this statement has no ignored lines; with them there would be sixteen.
  expect(rows).toHaveLength(15)
  // The minus sign goes before the currency sign, and the verdict stays the last row.
  expect(rows.slice(-2)).toEqual([
    { 项目: '差额', 金额: '-¥0.01' },
    { 项目: '对账结果', 金额: '不平衡 ✗' },
  ])
})
