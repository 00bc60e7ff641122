import { screen, waitFor, within } from '@testing-library/react'
import { useLocation, useNavigate } from 'react-router'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import LedgerPage from './ledger-page.tsx'
import { readPeek } from './peek.ts'

const accounts = ['a', 'b'].map((id) => ({
  id,
  code: id === 'a' ? '1001' : '1002',
  name: `科目${id}`,
  account_type: 'asset',
  is_leaf: true,
  is_active: true,
}))
const balances = accounts.map(({ id, code, name }) => ({
  account_id: id,
  account_code: code,
  account_name: name,
  account_type: 'asset',
  balance_direction: 'debit',
  total_debit: id === 'a' ? '3.00' : '0.00',
  total_credit: '0.00',
  balance: id === 'a' ? '3.00' : '0.00',
}))
const line = {
  id: 'v1',
  entry_date: '2026-12-02',
  entry_number: '记-202612-0001',
  description: '',
  debit_amount: '3.00',
  credit_amount: '0.00',
  balance: '3.00',
}

const ledgerOf = (path: string) => {
  const { pathname, searchParams } = new URL(path, 'http://x')
  const id = pathname.split('/').at(-1)
  return {
    account: accounts.find((account) => account.id === id),
    summary: {
      opening_balance: '0.00',
      total_debit: '3.00',
      total_credit: '0.00',
      closing_balance: '3.00',
      balance_direction: 'credit',
    },
    entries: [line, line],
    pagination: { total: 450, page: Number(searchParams.get('page')), total_pages: 3 },
  }
}

/** Shows the address, and leads to another one as a link of another page would. */
function Address({ to }: { to: string }) {
  const navigate = useNavigate()
  const { search } = useLocation()
  return (
    <button type="button" onClick={() => void navigate(to)}>
      {`地址 ${search}`}
    </button>
  )
}

const open = (path: string, to = '') => {
  const sent = serve({
    'GET /api/accounts': () => json(accounts),
    'GET /api/reports/account-balances': () => json(balances),
    'GET /api/general-ledger/accounts/a': ({ path }) => json(ledgerOf(path)),
    'GET /api/general-ledger/accounts/b': ({ path }) => json(ledgerOf(path)),
    'GET /api/journal-entries/v1': () => json({ message: '没有权限' }, 403),
  })
  const view = openScreen(
    <>
      <LedgerPage />
      <Address to={to} />
    </>,
    ['reports:view', 'entries:view'],
    { path },
  )
  const address = () => screen.getByRole('button', { name: /^地址/ }).textContent
  return { ...view, sent, address }
}

it('opens at the balances of accounts that moved, and leads from one of them to its lines', async () => {
  const { user, address } = open('/ledger?tab=unknown&x=1')
  await user.click(await screen.findByRole('button', { name: '1001' }))
  expect(screen.queryByText('科目b')).toBeNull()
  expect(address()).toBe('地址 ?tab=detail&x=1&accountId=a')
  expect(await screen.findByText('共 450 条明细，第 1 / 3 页')).toBeTruthy()
  expect(screen.getByText(/期初余额 \+ 贷方 - 借方；/)).toBeTruthy()
  await user.click(screen.getAllByRole('button', { name: '查看凭证 记-202612-0001' })[1] as HTMLElement)
  expect(address()).toContain('peek=entry%3Av1')
})

it('opens the bank’s lines at first, and then those of the account that was read last', async () => {
  localStorage.clear()
  const first = open('/ledger?tab=detail')
  expect(await screen.findByDisplayValue('1002 科目b')).toBeTruthy()
  first.unmount()
  const asked = open('/ledger?tab=detail&accountId=a')
  await screen.findByDisplayValue('1001 科目a')
  asked.unmount()
  open('/ledger?tab=detail')
  expect(await screen.findByDisplayValue('1001 科目a')).toBeTruthy()
})

it('follows the account and the days of a link also when it is open already, and begins their lines at the first page', async () => {
  const link = '/ledger?tab=detail&accountId=b&start_date=2026-03-01&end_date=2026-03-31'
  const { user, sent, address } = open('/ledger?tab=detail&accountIds=a,b', link)
  await screen.findByText('共 450 条明细，第 1 / 3 页')
  await user.click(screen.getByRole('button', { name: '下一页' }))
  await screen.findByText('共 450 条明细，第 2 / 3 页')
  await user.click(screen.getByRole('button', { name: /^地址/ }))
  await waitFor(() =>
    expect(pathsOf(sent).at(-1)).toBe(
      'GET /api/general-ledger/accounts/b?start_date=2026-03-01&end_date=2026-03-31&page=1&page_size=200',
    ),
  )
  const end = within(screen.getByRole('tabpanel')).getByText('2026-03-01 至 2026-03-31')
  expect(end).toBeTruthy()
  expect(address()).toContain('accountId=b')
})

it.each([
  ['entry:A1_b-2', { kind: 'entry', id: 'A1_b-2' }],
  ['entry:', null],
  [':A1', null],
  ['entryA1', null],
  ['invoice:A1', null],
  ['ledger:A:1', null],
  [`bank:${'a'.repeat(65)}`, null],
])('reads %s in an address', (text, peek) => expect(readPeek(text)).toEqual(peek))
