import { screen, waitFor, within } from '@testing-library/react'
import { useLocation } from 'react-router'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import type { FinanceDataQuality } from '#domain/period-end/api.ts'
import FinanceChecksPage from './finance-checks-page.tsx'

const bankLine = {
  id: 'b1',
  transaction_date: '2026-12-03',
  transaction_type: 'credit',
  amount: '88.00',
  currency: 'CNY',
  description: '',
  counterparty: null,
  reference_number: null,
  status: 'matched',
  matched_journal_entry_id: 'v9',
  notes: null,
}

const answer: FinanceDataQuality = {
  receivables: { normal_balance: '1200.00', reverse_balance: '0.00', account_count: 1, entry_count: 2 },
  payables: { normal_balance: '0.00' },
  prepayments: { net: '0.00' },
  period: {
    status: 'open',
    source: 'accounting_period',
    name: '2026年12月',
    start_date: '2026-12-01',
    end_date: '2026-12-31',
  },
  quality: {
    has_issues: true,
    issue_count: 2,
    unposted_entries: 0,
    approved_entries: 0,
    unmatched_bank_transactions: 4,
    reverse_balance_accounts: 0,
    duplicate_posted_voucher_groups: 1,
    duplicate_posted_voucher_rows: 2,
    duplicate_bank_transaction_groups: 1,
    duplicate_bank_transaction_rows: 2,
    ignored_bank_transactions: 0,
  },
  links: {
    checks_page: '/finance-checks',
    journal_entries_pending: '/journal-entries?status=pending',
    bank_reconciliation: '/reconciliation',
    period_end: '/period-end',
    receivables_ledger: '/ledger',
  },
  issues: {
    reverse_balance_accounts: [],
    duplicate_bank_transactions: [
      {
        transaction_date: '2026-12-03',
        amount: '88.00',
        duplicate_count: 2,
        bank_account_name: null,
        reconciliation_url: '/reconciliation',
        transaction_ids: ['b1', 'b2'],
        statuses: ['matched', 'ignored'],
        counterparties: [null, '甲'],
        descriptions: [],
        reference_numbers: [],
      },
    ],
    ignored_bank_transactions: [],
    duplicate_posted_vouchers: [
      {
        date: '2026-12-05',
        description: '打车',
        total_debit: '30.00',
        voucher_count: 3,
        entry_ids: ['v1', 'v2', 'v4'],
        entry_numbers: ['记-1', '记-2', '记-4'],
        reversed_entry_ids: ['v2'],
      },
    ],
  },
  receivables_by_counterparty: [],
}

const Address = () => <output>{useLocation().search}</output>

function open(permissions: readonly string[], told = answer, path = '/finance-checks?x=1') {
  const sent = serve({
    'GET /api/accounting-periods': () => json([]),
    'GET /api/finance-data-quality': () => json(told),
    'GET /api/bank-transactions/b1': () => json(bankLine),
    'PUT /api/bank-transactions/b2': () => json(bankLine),
    'PUT /api/bank-transactions/b3': () => json(bankLine),
    'GET /api/journal-entries/v9': () => json({ message: '没有权限' }, 403),
    'POST /api/journal-entries/v1/reverse': () => json({ id: 'v3', entry_number: '记-3' }),
  })
  const screen = (
    <>
      <FinanceChecksPage />
      <Address />
    </>
  )
  return { ...openScreen(screen, permissions, { path }), sent }
}

const card = (name: string) => within(screen.getByRole('region', { name }))

it('reverses one of two equal vouchers, and says that it has yet to be posted', async () => {
  const { user, sent } = open(['reports:view', 'entries:view', 'entries:post'])
  await screen.findByText('已冲红')
  await user.click(card('重复凭证').getAllByRole('button', { name: /^红冲这张/ })[0] as HTMLElement)
  const dialog = within(screen.getByRole('alertdialog'))
  expect(dialog.getByText(/「打车 ¥30.00」/)).toBeTruthy()
  await user.click(dialog.getByRole('button', { name: '生成冲红凭证' }))
  await screen.findByText('冲销凭证已生成，但还没有生效')
  expect(pathsOf(sent)).toContain('POST /api/journal-entries/v1/reverse')
})

it('keeps the last of several equal vouchers', async () => {
  const [group] = answer.issues.duplicate_posted_vouchers
  const issues = { ...answer.issues, duplicate_posted_vouchers: [{ ...group, reversed_entry_ids: ['v1', 'v2'] }] }
  open(['reports:view', 'entries:post'], { ...answer, issues } as FinanceDataQuality)
  expect(await screen.findAllByText('已冲红')).toHaveLength(2)
  expect(screen.queryByRole('button', { name: /^红冲这张/ })).toBeNull()
})

it('marks a line as a duplicate, unless it has a voucher, and takes that back', async () => {
  const [group] = answer.issues.duplicate_bank_transactions
  const ignored = { ...bankLine, transaction_id: 'b3', transaction_date: '2026-12-04' }
  const issues = {
    ...answer.issues,
    duplicate_bank_transactions: [{ ...group, statuses: ['matched', 'unmatched'] }],
    ignored_bank_transactions: [ignored],
  }
  const { user, sent } = open(['reports:view', 'entries:edit'], { ...answer, issues } as unknown as FinanceDataQuality)
  const [matched, free] = await screen.findAllByRole<HTMLButtonElement>('button', { name: '标记为重复' })
  expect([matched?.disabled, matched?.title]).toEqual([true, '已匹配流水需先在银行对账中取消匹配'])
  await user.click(free as HTMLElement)
  expect(screen.getByText(/「2026-12-03 ¥88.00」标记为重复/)).toBeTruthy()
  await user.click(within(screen.getByRole('alertdialog')).getByRole('button', { name: '标记为重复' }))
  await waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull())
  await user.click(screen.getByRole('button', { name: '恢复为未匹配流水' }))
  await user.click(screen.getByRole('button', { name: '恢复为未匹配' }))
  await waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull())
  const writes = sent.filter(({ method }) => method === 'PUT').map(({ path, body }) => [path, body])
  expect(writes).toEqual([
    ['/api/bank-transactions/b2', { status: 'ignored' }],
    ['/api/bank-transactions/b3', { status: 'unmatched' }],
  ])
})

it('leaves out what the member may not do', async () => {
  open(['reports:view'])
  const [reverse] = await screen.findAllByRole<HTMLButtonElement>('button', { name: /^红冲这张/ })
  expect([reverse?.disabled, reverse?.title]).toEqual([true, '当前角色没有凭证过账权限，请联系工作区管理员'])
  expect(screen.queryByRole('button', { name: /查看凭证/ })).toBeNull()
  expect(card('结账前检查').getByText('4 条流水未匹配')).toBeTruthy()
})

it('opens a bank line by its address, and its voucher in the same place', async () => {
  const { user } = open(['reports:view', 'entries:view'], answer, '/finance-checks?x=1&peek=bank:b1')
  const drawer = within(await screen.findByRole('dialog', { name: '银行流水详情' }))
  expect(await drawer.findByText('无流水号')).toBeTruthy()
  await user.click(drawer.getByRole('button', { name: '查看对应凭证' }))
  await screen.findByRole('dialog', { name: '凭证详情' })
  expect(screen.getByText('?x=1&peek=entry%3Av9')).toBeTruthy()
})
