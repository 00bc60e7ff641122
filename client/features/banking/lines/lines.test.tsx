/*
 * Drives the import dialog and the transaction list as a user would, against answers served by
 * method and path. The two helpers, one for each screen, lay a test's own answers over the shared
 * ones, render, and hand back the user and the record of sent requests. Tests then check both what
 * is on screen and what was asked of the service, and wait for the screen wherever an answer has
 * to arrive first.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { ImportDialog } from './import-dialog.tsx'
import { TransactionList } from './transaction-list.tsx'

const accounts = [
  { id: 'a1', account_name: '基本户', bank_name: '工商银行', currency: 'CNY', current_balance: '1000.00' },
  { id: 'a2', account_name: '日元户', bank_name: '中国银行', currency: 'JPY', current_balance: '0.00' },
]
/**
 * An unmatched debit of account a1; tests spread it and change what they need, so its fields must
 * stay complete.
 */
const line = {
  id: 'l1',
  bank_account_id: 'a1',
  transaction_date: '2026-01-03',
  transaction_type: 'debit',
  amount: '88.00',
  currency: 'CNY',
  description: '消费',
  counterparty: '咖啡馆',
  reference_number: null,
  status: 'unmatched',
  matched_journal_entry_id: null,
  notes: null,
}
/**
 * Wraps the items as a single full page, so nothing suggests that a further page should be read.
 */
const page = (items: object[]) => json({ items, pagination: { total: items.length, page: 1, total_pages: 1 } })
const answers = {
  'GET /api/bank-accounts': () => json(accounts),
  'GET /api/bank-transactions/payroll-candidates': () => json({ items: [] }),
  'GET /api/bank-transactions': () => page([line]),
}

/**
 * Renders the dialog and chooses an account, but leaves the file and the start to the test, which
 * must call choose before start.
 */
async function importing(answer: () => Response) {
  const sent = serve({ ...answers, 'POST /api/bank-transactions/import': answer })
  const onClose = vi.fn()
  const { user } = openScreen(
    <>
      <ImportDialog onClose={onClose} />
      <Toaster />
    </>,
    ['entries:edit'],
  )
  // The option exists only after the accounts have been answered, so it is awaited before it is
  // selected.
  await user.selectOptions(screen.getByLabelText('选择银行账户'), await screen.findByText('基本户 - 工商银行'))
  // The content is a single character, because the answer is fixed by the test and the file name
  // is what varies.
  const choose = (name: string) =>
    user.upload(screen.getByLabelText('选择银行流水文件', { selector: 'input' }), new File(['1'], name))
  return { user, sent, choose, start: () => user.click(screen.getByRole('button', { name: '开始导入' })) }
}

it('tells what came of an import', async () => {
  // Four errors, one more than the outcome lists.
  const errors = ['第2行：甲', '第3行：乙', '第4行：丙', '第5行：丁']
  const { choose, start } = await importing(() => json({ imported: 12, skipped: 3, errors }))
  // The ending is in upper case here and in lower case in the next test; both have to be accepted.
  await choose('流水.XLSX')
  await start()
  // The total is 12 + 4 + 3 = 19, with all four errors counted although three are shown.
  expect((await screen.findByText(/^成功: /)).textContent).toBe('成功: 12 条 | 失败: 4 条 | 跳过: 3 条 |总计: 19 条')
  expect(screen.getAllByRole('listitem').map(({ textContent }) => textContent)).toEqual(
    expect.arrayContaining(errors.slice(0, 3)),
  )
  // The fourth error falls outside the limit and must not be listed.
  expect(screen.queryByText('第5行：丁')).toBeNull()
  expect(await screen.findByText('成功导入 12 条银行流水')).toBeTruthy()
  // After a finished import the same file cannot be started again.
  expect(screen.queryByRole('button', { name: '开始导入' })).toBeNull()
})

it('says why a file was refused, and lets it be sent again', async () => {
  const { choose, start } = await importing(() => json({ code: 'X', message: '文件中没有找到银行流水。' }, 422))
  await choose('流水.csv')
  await start()
  expect(await screen.findByText('导入失败')).toBeTruthy()
  expect(screen.queryByText('导入完成')).toBeNull()
  // The file is still chosen after the refusal, so the button has to work without choosing anew.
  expect(screen.getByRole<HTMLButtonElement>('button', { name: '开始导入' }).disabled).toBe(false)
})

/**
 * The path carries the link's parameters into the list; answers in `more` replace shared ones
 * under the same key.
 */
const open = (path: string, more = {}, permissions = ['entries:view', 'entries:edit']) => {
  const sent = serve({ ...answers, ...more })
  return { ...openScreen(<TransactionList />, permissions, { path }), sent }
}

it('lists what a link asks for, and all when that is taken back', async () => {
  const { user, sent } = open('/reconciliation?account_id=a1&start_date=2026-01-03&end_date=2026-01-03&status=all')
  expect(await screen.findByText('仅显示 2026-01-03 的全部流水')).toBeTruthy()
  await user.click(screen.getByRole('button', { name: '显示所有待匹配流水' }))
  // The question mark keeps out the request for payroll candidates, whose path begins the same
  // way.
  const asked = () => pathsOf(sent).filter((path) => path.startsWith('GET /api/bank-transactions?'))
  // The exact list also proves that no unfiltered request went out before the link was followed.
  // The first request names no status, because the link asks for all; the second has dropped the
  // account and both dates.
  await waitFor(() =>
    expect(asked()).toEqual([
      'GET /api/bank-transactions?bank_account_id=a1&start_date=2026-01-03&end_date=2026-01-03&page=1&limit=200',
      'GET /api/bank-transactions?status=unmatched&page=1&limit=200',
    ]),
  )
})

it('opens a matched line by its link, where the match can be undone', async () => {
  // This line is not in the list's answer, so its details have to be read by its own id.
  const matched = { ...line, id: 'l9', status: 'matched', matched_journal_entry_id: 'v1' }
  const { user, sent } = open('/reconciliation?transaction_id=l9', {
    'GET /api/bank-transactions/l9': () => json(matched),
    'DELETE /api/reconciliation-matches/l9': () => json({ bank_transaction_id: 'l9' }),
  })
  const panel = within(await screen.findByRole('dialog', { name: '流水详情' }))
  expect(await panel.findByText('已匹配')).toBeTruthy()
  expect(panel.getByRole('button', { name: '查看已匹配凭证' })).toBeTruthy()
  await user.click(panel.getByRole('button', { name: '取消匹配' }))
  expect(pathsOf(sent)).toContain('DELETE /api/reconciliation-matches/l9')
})

it('says how reading the lines has failed', async () => {
  open('/reconciliation', {
    'GET /api/bank-transactions': () => json({ code: 'BUSY', message: '服务繁忙' }, 400),
  })
  expect(await screen.findByText(/HTTP 400 · BUSY/)).toBeTruthy()
  // A failed reading must not be taken for a list with nothing left to do.
  expect(screen.queryByText('太棒了！')).toBeNull()
})

it('ignores the whole import that brought a line, once that is confirmed, and undoes a pair with an invoice', async () => {
  const payment = {
    invoice_id: 'i1',
    invoice_number: '2611',
    seller_name: '万通物业',
    bank_transaction_id: 'l1',
    transaction_date: '2026-01-03',
    counterparty: null,
    amount: '88.00',
  }
  const { user, sent } = open('/reconciliation?transaction_id=l1', {
    'GET /api/invoice-payments': () => json({ payments: [payment] }),
    'DELETE /api/invoice-payments/i1/l1': () => json({}),
    'PUT /api/bank-transactions/l1/import': () => json({ changed: 12, matched: 1 }),
  })
  // The confirming button has the same name as the one that opened the question, so it is looked
  // for inside the alert dialog.
  const answer = async (name: string) =>
    user.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name }))
  await user.click(await screen.findByRole('button', { name: '取消配对' }))
  await answer('取消配对')
  await waitFor(() => expect(pathsOf(sent)).toContain('DELETE /api/invoice-payments/i1/l1'))
  // The first question has to be gone before the second is opened, or `answer` could find the old
  // one.
  await waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull())
  await user.click(screen.getByRole('button', { name: '忽略整次导入' }))
  await answer('忽略整次导入')
  await waitFor(() => expect(screen.queryByRole('dialog', { name: '流水详情' })).toBeNull())
  // One request with the new status covers the whole import; the lines are not sent one by one.
  expect(sent.find(({ method }) => method === 'PUT')?.body).toEqual({ status: 'ignored' })
})
