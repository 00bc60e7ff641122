/*
 * Drives the whole form against a served API, from choosing a file to the body of the import
 * request. Most cases go through openWithFile, which stops at a balanced preview, with the confirm
 * button ready to press; those with an unbalanced file or a chart of their own set up the service
 * themselves. Requests are judged by what was sent, so the tests also fix the wire format: amounts
 * with two decimals, and optional fields left out rather than sent empty.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { useState } from 'react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, type SentRequest, serve } from '#client/core/testing/service.ts'
import { accountingDay, addMonths } from '#domain/dates.ts'
import { OpeningBalanceImportForm } from './opening-balance-import-form.tsx'

/**
 * One debit and one credit of 100, the smallest file that balances and so enables the confirm
 * button.
 */
const lines = [
  ['科目编码', '科目名称', '借方金额', '贷方金额'],
  ['1001', '现金', '100', ''],
  ['3001', '资本', '', '100'],
]
/**
 * Line numbers count from 1 and include the heading, as in the file itself.
 */
const rows = lines.map((cells, index) => ({ line: index + 1, cells }))

/**
 * Keeps the open state for real, so that a test can see the dialog vanish after success.
 */
function Page({ onSuccess }: { onSuccess: () => void }) {
  const [isOpen, setOpen] = useState(true)
  return <OpeningBalanceImportForm open={isOpen} onOpenChange={setOpen} workspaceId="w1" onSuccess={onSuccess} />
}

/**
 * What the service answers; whatever is left out falls back to a balanced file, empty books and a
 * successful import.
 */
interface Answers {
  file?: typeof rows
  accounts?: number
  imported?: object
}

/**
 * Chooses and parses a file, then waits for the balance line. A file given here must therefore
 * total 100 on both sides, or the wait fails.
 */
async function openWithFile({
  accounts = 0,
  file = rows,
  imported = { success: true, lines_created: 2 },
}: Answers = {}) {
  const sent = serve({
    'POST /api/table-files/read': () => json({ rows: file, is_whole: true }),
    'GET /api/opening-balances/present': () => json({ accounts, as_of_date: '2025-12-31' }),
    'POST /api/rpc/import_opening_balances': () => json(imported),
  })
  const onSuccess = vi.fn()
  const { user } = openScreen(<Page onSuccess={onSuccess} />, ['entries:edit'])
  // The file has no media type and its ending is in capitals, so it is accepted by name alone,
  // regardless of case.
  await user.upload(screen.getByLabelText('选择文件', { selector: 'input' }), new File(['x'], '余额.CSV'))
  await user.click(screen.getByRole('button', { name: '解析文件' }))
  await screen.findByText(/借贷平衡: 借方 ¥100.00 = 贷方 ¥100.00/)
  return { user, sent, onSuccess, confirm: screen.getByRole('button', { name: '确认导入' }) }
}

/**
 * Leaves out the reading of the file and the look at what is present, so the length is the number
 * of import attempts.
 */
const bodies = (sent: SentRequest[]) => sent.filter(({ path }) => path.includes('/rpc/')).map(({ body }) => body)

it('asks before it replaces what stands there, and sends the stated day', async () => {
  const { user, sent, onSuccess, confirm } = await openWithFile({ accounts: 12 })
  await user.type(screen.getByRole('textbox', { name: '建账基准日' }), '2025-12-31')
  await user.click(confirm)
  const question = await screen.findByRole('alertdialog')
  expect(question.textContent).toContain('现有 12 个科目已录入期初余额')
  // The question is on screen and nothing has been sent yet: the import hangs on the answer.
  expect(bodies(sent)).toEqual([])
  await user.click(within(question).getByRole('button', { name: '替换并导入' }))
  await waitFor(() => expect(onSuccess).toHaveBeenCalled())
  expect(bodies(sent)).toEqual([
    {
      p_workspace_id: 'w1',
      p_year: 2025,
      p_month: 12,
      p_as_of_date: '2025-12-31',
      p_balances: [
        { accountCode: '1001', accountName: '现金', debitAmount: '100.00', creditAmount: '0.00' },
        { accountCode: '3001', accountName: '资本', debitAmount: '0.00', creditAmount: '100.00' },
      ],
    },
  ])
  // The dialog closes after onSuccess has run, hence the second wait.
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
})

it('names a year whose debit and credit differ', async () => {
  // Year columns for the heading and the two lines: debit 70 against credit 50 makes the gap of
  // 20. The balances proper stay at 100 each, so the helper's wait still succeeds.
  const year = [
    ['本年累计借方', '本年累计贷方'],
    ['70', ''],
    ['', '50'],
  ]
  await openWithFile({ file: rows.map((row, place) => ({ ...row, cells: [...row.cells, ...(year[place] ?? [])] })) })
  expect(screen.getByText(/本年累计借贷不平衡，差额: ¥20.00/)).toBeTruthy()
})

it('takes the month before without a day, and keeps the lines for a second try when it fails', async () => {
  const { user, sent, onSuccess, confirm } = await openWithFile({
    imported: { success: false, error: '缺少科目 1001' },
  })
  // The second round proves that the first failure left the rows and the button usable.
  for (const time of [1, 2]) {
    await user.click(confirm)
    await waitFor(() => expect(bodies(sent)).toHaveLength(time))
    // A press while the button is still disabled would send nothing, and the second round would
    // wait in vain.
    await waitFor(() => expect(confirm).toHaveProperty('disabled', false))
    await screen.findByText('缺少科目 1001')
  }
  // Worked out from the current accounting day, so the test holds in any month, January included.
  const [year, month] = addMonths(accountingDay(new Date()), -1).split('-').map(Number)
  const [first, second] = bodies(sent)
  expect(first).toMatchObject({ p_year: year, p_month: month })
  expect(first).not.toHaveProperty('p_as_of_date')
  // Equal bodies show that a failed attempt changes nothing in what is sent.
  expect(second).toEqual(first)
  expect(onSuccess).not.toHaveBeenCalled()
})

it('says what is wrong with a file, and leaves members without the right to the template', async () => {
  // Heading and debit line only, so 100 stands against nothing.
  serve({ 'POST /api/table-files/read': () => json({ rows: rows.slice(0, 2), is_whole: true }) })
  const form = <OpeningBalanceImportForm open onOpenChange={vi.fn()} workspaceId="w1" />
  const { user, unmount } = openScreen(form, ['entries:edit'])
  await user.upload(screen.getByLabelText('选择文件', { selector: 'input' }), new File(['x'], '余额.csv'))
  await user.click(screen.getByRole('button', { name: '解析文件' }))
  await screen.findByText(/借贷不平衡! 借方合计: ¥100.00/)
  expect(screen.getByRole('button', { name: '确认导入' })).toHaveProperty('disabled', true)
  // The first screen has to go, or the queries below would find two of each button.
  unmount()
  openScreen(form, ['entries:view'])
  expect(screen.getByRole('button', { name: '选择 .xlsx 或 CSV 文件' })).toHaveProperty('disabled', true)
  expect(screen.getByRole('button', { name: '下载导入模板' })).toHaveProperty('disabled', false)
})

it('shows where accounts of the other standard go, and asks where neither code nor name tells', async () => {
  // A top-level account without children; code, name, type and side are all that the cases vary.
  const account = (code: string, name: string, account_type: string, balance_direction: string) => ({
    ...{ id: code, code, name, account_type, balance_direction, parent_id: null },
    ...{ level: 0, is_active: true, is_leaf: true, is_system: true, description: null },
  })
  // Both balance columns total 530 and both year columns 2350. The profit account took 520 on its
  // debit side while 6603 shows 550, which is the 30 asked about later.
  const file = [
    ['科目编码', '科目名称', '本年累计借方', '本年累计贷方', '借方金额', '贷方金额'],
    ['1002', '银行存款', '380', '', '480', ''],
    ['4001', '实收资本', '', '', '', '150'],
    ['4201', '库存股', '', '', '50', ''],
    ['4103', '本年利润', '520', '900', '', '380'],
    ['6001', '主营业务收入', '900', '900', '', ''],
    ['6603', '财务费用', '550', '550', '', ''],
  ]
  const sent = serve({
    'GET /api/accounts': () =>
      json([
        account('1002', '银行存款', 'asset', 'debit'),
        account('3001', '实收资本', 'equity', 'credit'),
        account('3103', '本年利润', 'equity', 'credit'),
        account('4001', '生产成本', 'cost', 'debit'),
        account('5001', '主营业务收入', 'profit_loss', 'credit'),
        account('5603', '财务费用', 'profit_loss', 'debit'),
      ]),
    'POST /api/table-files/read': () =>
      json({ rows: file.map((cells, index) => ({ line: index + 1, cells })), is_whole: true }),
    'GET /api/opening-balances/present': () => json({ accounts: 0, as_of_date: null }),
    'POST /api/rpc/import_opening_balances': () => json({ success: true, lines_created: 6 }),
  })
  const { user } = openScreen(<Page onSuccess={vi.fn()} />, ['entries:edit'])
  await user.upload(screen.getByLabelText('选择文件', { selector: 'input' }), new File(['x'], '余额.CSV'))
  await user.click(screen.getByRole('button', { name: '解析文件' }))
  // Code 4001 exists here too, but as 生产成本; the matching name is what leads the line to 3001.
  expect((await screen.findByRole('row', { name: /4001/ })).textContent).toContain('→ 3001 实收资本')
  // Neither 4201 nor 库存股 is in the chart, so this line waits for a choice and blocks the import.
  expect(screen.getByRole('row', { name: /库存股/ }).textContent).toContain('待选择')
  const confirm = screen.getByRole('button', { name: '确认导入' })
  expect(confirm).toHaveProperty('disabled', true)
  await user.click(screen.getByRole('combobox', { name: '4201 库存股 的位置' }))
  // 3201 isn't in the chart served above, so it is offered as an account to be created.
  await user.click(await screen.findByRole('option', { name: /3201.*新建/ }))
  expect(screen.getByText(/相差 ¥30.00/)).toBeTruthy()
  await user.click(screen.getByRole('combobox', { name: '记过相反方向的科目' }))
  await user.click(await screen.findByRole('option', { name: '5603 财务费用' }))
  await user.click(confirm)
  await waitFor(() => expect(bodies(sent)).toHaveLength(1))
  const [{ p_balances: balances }] = bodies(sent) as [{ p_balances: Record<string, string>[] }]
  // Once one line has moved, each line is sent with a place, even 1002, which keeps its code.
  expect(balances.map(({ accountCode, place }) => `${accountCode} ${place}`)).toEqual([
    '1002 1002',
    '4001 3001',
    '4201 3201',
    '4103 3103',
    '6001 5001',
    '6603 5603',
  ])
  // Naming 5603 as the holder takes the 30 off both sides: 550 - 30 = 520.
  expect(balances.at(-1)).toMatchObject({ yearDebit: '520.00', yearCredit: '520.00' })
})

it('lists the accounts that the chart lacks, and opens them with one press', async () => {
  const account = { code: '1609', name: '设备', parent: null, account_type: 'asset', balance_direction: 'debit' }
  const refused = { success: false, error: '会计科目中没有 1609', lines_created: 0, new_accounts: [account] }
  const { user, sent, onSuccess, confirm } = await openWithFile({ imported: refused })
  await user.click(confirm)
  // The text of a row joins its cells, so the name runs straight into the words that stand for a
  // missing parent.
  expect((await screen.findByRole('row', { name: /1609/ })).textContent).toContain('设备一级科目')
  expect(onSuccess).not.toHaveBeenCalled()
  await user.click(screen.getByRole('button', { name: '创建 1 个科目并导入' }))
  await waitFor(() => expect(bodies(sent)).toHaveLength(2))
  // The first attempt leaves the flag out; only the press on the button that names the new
  // accounts sets it.
  expect(bodies(sent).map((body) => (body as { p_open_accounts?: boolean }).p_open_accounts)).toEqual([undefined, true])
})
