import { screen, waitFor, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import ReconciliationPage from './reconciliation-page.tsx'
// Loaded beforehand, or a busy machine takes longer for it than a test waits.
import './accounts/bank-account-form.tsx'

const [deposits, first, second] = ['1', '2', '3'].map((end) => `01a2a526-3db7-7bb3-a2c0-e27ccbd1654${end}`)
const ledgerAccount = { parent_id: deposits, account_type: 'asset', balance_direction: 'debit', is_active: true }
const chart = (isSecondThere = false) => [
  { ...ledgerAccount, parent_id: null, id: deposits, code: '1002', name: '银行存款', is_leaf: false },
  { ...ledgerAccount, id: first, code: '1002.01', name: '工行', is_leaf: true },
  ...(isSecondThere ? [{ ...ledgerAccount, id: second, code: '1002.02', name: '建行', is_leaf: true }] : []),
]

const account = {
  id: 'b1',
  account_name: '基本户',
  bank_name: '工商银行',
  account_number: '62220011',
  account_type: 'basic',
  currency: 'CNY',
  ledger_account_id: first,
  current_balance: '100.00',
  book_balance: '90.00',
  last_sync_at: null,
  unmatched_count: 0,
} as BankAccount

it('opens the account that the address names, and sends back no balance that nobody typed', async () => {
  const sent = serve({
    'GET /api/bank-accounts': () => json([account]),
    'GET /api/accounts': () => json(chart()),
    'PATCH /api/bank-accounts/b1': () => json(account),
  })
  const { user } = openScreen(<ReconciliationPage />, ['entries:edit'], { path: '/reconciliation?bankAccountId=b1' })
  const dialog = await screen.findByRole('dialog', { name: '编辑银行账户' })
  const name = within(dialog).getByRole('textbox', { name: /^账户名称/ })
  await user.clear(name)
  await user.type(name, '结算户')
  await user.click(within(dialog).getByRole('button', { name: '保存' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  const { body } = sent.find(({ method }) => method === 'PATCH') ?? {}
  expect(body).toMatchObject({ account_name: '结算户', ledger_account_id: first })
  expect(body).not.toHaveProperty('current_balance')
})

it('fills the form with what was found and ticked, and opens a ledger account where none is free', async () => {
  let isOpened = false
  serve({
    'GET /api/bank-accounts': () => json([account]),
    'GET /api/accounts': () => json(chart(isOpened)),
    'POST /api/accounts': () => {
      isOpened = true
      return json(chart(true)[2])
    },
    'POST /api/bank-accounts/ai-parse': () =>
      json({
        account_name: '工资户',
        bank_name: '建设银行',
        account_number: null,
        account_type: null,
        account_holder: null,
      }),
  })
  const { user } = openScreen(<ReconciliationPage />, ['entries:edit'])
  await user.click(await screen.findByRole('button', { name: /^添加银行账户/ }))
  const form = await screen.findByRole('dialog', { name: '添加银行账户' })
  const field = (name: RegExp) => within(form).getByRole('textbox', { name })
  await user.type(field(/^银行名称/), '建行')
  await user.type(field(/^账户资料/), '工资户 建设银行')
  await user.click(within(form).getByRole('button', { name: '识别并预览' }))
  const apply = await within(form).findByRole('button', { name: '应用到表单草稿' })
  await user.click(within(form).getByRole('checkbox', { name: '采用银行名称' }))
  await user.click(apply)
  expect([field(/^账户名称/), field(/^银行名称/)]).toMatchObject([{ value: '工资户' }, { value: '建行' }])

  await user.click(await within(form).findByRole('button', { name: '新建明细科目' }))
  const creation = await screen.findByRole('dialog', { name: '创建会计科目' })
  expect(within(creation).getByRole('textbox', { name: /^科目编码/ })).toHaveProperty('value', '1002.02')
  await user.type(within(creation).getByRole('textbox', { name: /^科目名称/ }), '建行')
  await user.click(within(creation).getByRole('button', { name: '创建科目' }))
  await waitFor(() => expect(screen.queryByText('暂无可关联的科目')).toBeNull())
  expect(field(/^账户名称/)).toHaveProperty('value', '工资户')
})

it('shows members who may not reconcile what there is, without a form that can only fail', async () => {
  serve({ 'GET /api/bank-accounts': () => json([account]), 'GET /api/accounts': () => json(chart(true)) })
  const { user } = openScreen(<ReconciliationPage />, ['entries:view'])
  expect(await screen.findByRole('button', { name: /^添加银行账户/ })).toHaveProperty('disabled', true)
  await user.click(screen.getByRole('button', { name: '基本户 的更多操作' }))
  for (const name of ['同步', '编辑', '删除']) {
    expect(screen.getByRole('menuitem', { name }).getAttribute('aria-disabled')).toBe('true')
  }
  await user.keyboard('{Escape}')
  await user.click(screen.getByRole('button', { name: '基本户' }))
  const dialog = await screen.findByRole('dialog', { name: '基本户' })
  expect(within(dialog).queryByRole('textbox')).toBeNull()
  expect(within(dialog).getByText('¥90.00')).toBeTruthy()
})
