import { screen, waitFor, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import ReconciliationPage from '../reconciliation-page.tsx'

const lineOf = (id: string) => ({
  id,
  bank_account_id: 'a1',
  transaction_date: '2026-12-18',
  transaction_type: 'debit',
  amount: '100.00',
  currency: 'CNY',
  description: `付款${id}`,
  status: 'unmatched',
})

it('matches an account at once, and keeps the choices of a closed dialog for the same account only', async () => {
  const sent = serve({
    'GET /api/bank-accounts': () =>
      json([
        {
          id: 'a1',
          account_name: '基本户',
          account_number: '6222',
          current_balance: '0.00',
          currency: 'CNY',
          unmatched_count: 2,
        },
      ]),
    'GET /api/bank-transactions': () => json([lineOf('l1'), lineOf('l2')]),
    'GET /api/bank-transactions/payroll-candidates': () => json({ items: [] }),
    'GET /api/reconciliation-matches/candidates': () =>
      json({
        entries: [
          {
            id: 'v1',
            entry_number: '记-1',
            entry_date: '2026-12-18',
            description: '房租',
            total_debit: '100.00',
            total_credit: '100.00',
          },
        ],
        total: 1,
      }),
    'POST /api/rpc/auto_match_transactions': () => json({ totalMatched: 3, exactMatches: 2, fuzzyMatches: 1 }),
  })
  const { user } = openScreen(<ReconciliationPage />, ['entries:view', 'entries:edit'])
  await user.click(await screen.findByRole('button', { name: '自动匹配 基本户' }))
  await waitFor(() => expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({ bankAccountId: 'a1' }))

  const dialog = () => screen.findByRole('dialog', { name: '手动匹配银行流水与凭证' })
  const chosen = async () =>
    within(await dialog())
      .queryAllByRole('radio', { checked: true })
      .map((radio) => radio.closest('label')?.textContent)
  const choose = async (name: RegExp) => user.click(await within(await dialog()).findByRole('radio', { name }))
  await user.click(screen.getByRole('button', { name: '手动对账' }))
  await choose(/付款l1/)
  await choose(/房租/)
  await user.click(within(await dialog()).getByRole('button', { name: '取消' }))
  await user.click(screen.getByRole('button', { name: '手动对账' }))
  await waitFor(async () =>
    expect(await chosen()).toEqual([expect.stringContaining('付款l1'), expect.stringContaining('房租')]),
  )
  await user.keyboard('{Escape}')

  await user.click(screen.getByRole('tab', { name: '待匹配流水' }))
  await user.click(
    within(await screen.findByRole('row', { name: /付款l2/ })).getByRole('button', { name: '匹配 付款l2' }),
  )
  await waitFor(async () => expect(await chosen()).toEqual([expect.stringContaining('付款l2')]))
})
