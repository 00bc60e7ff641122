/*
 * Checks the matching dialog from the outside: choosing on both sides, searching, confirming,
 * being refused and leaving for a new voucher. One helper serves two lines and two vouchers and
 * renders the dialog beside a printout of the address, so tests can vary the answer to the match,
 * the permissions and the line chosen at the start. The record of requests shows what was really
 * sent.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { useLocation } from 'react-router'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { ManualMatchDialog } from './manual-match-dialog.tsx'

const line = (id: string, more: object) => ({
  id,
  bank_account_id: 'a1',
  transaction_date: '2026-12-18',
  transaction_type: 'debit',
  amount: '100.00',
  currency: 'CNY',
  description: '转账',
  counterparty: null,
  reference_number: null,
  status: 'unmatched',
  ...more,
})
/**
 * The digit of the id ends the number, so v1 becomes 记-202612-0001.
 */
const entry = (id: string, description: string) => ({
  id,
  entry_number: `记-202612-000${id.slice(1)}`,
  entry_date: '2026-12-18',
  description,
  total_debit: '100.00',
  total_credit: '100.00',
})

/**
 * Prints the current address, so that a navigation can be checked as text.
 */
const Address = () => {
  const { pathname, search } = useLocation()
  return <output>{pathname + search}</output>
}

/**
 * Any search for vouchers finds nothing, while a request without one gets both. Passing undefined
 * for the answer or the permissions keeps the default.
 */
const open = (answer = () => json({}), permissions = ['entries:view', 'entries:edit'], transactionId?: string) => {
  const sent = serve({
    'GET /api/bank-transactions': () =>
      json({
        items: [line('l1', { counterparty: 'ACME 公司' }), line('l2', { reference_number: 'REF-7' })],
        pagination: { total: 2, page: 1, total_pages: 1 },
      }),
    'GET /api/reconciliation-matches/candidates': ({ path }) =>
      json(
        path.includes('search')
          ? { entries: [], total: 0 }
          : { entries: [entry('v1', '付房租'), entry('v2', '付货款')], total: 2 },
      ),
    'POST /api/reconciliation-matches': answer,
  })
  const done = { onOpenChange: vi.fn(), onMatchSuccess: vi.fn() }
  const dialog = (
    <>
      <ManualMatchDialog open bankAccountId="a1" transactionId={transactionId} {...done} />
      <Address />
    </>
  )
  return { ...openScreen(dialog, permissions), sent, ...done }
}
const radio = (name: RegExp) => screen.findByRole('radio', { name })
const confirm = () => screen.getByRole('button', { name: /确认匹配/ })

it('matches a line with a voucher, chosen by keyboard', async () => {
  const { user, sent, onOpenChange, onMatchSuccess } = open()
  await user.click(await radio(/ACME/))
  // The arrow moves the choice from l1 to l2 without a click.
  await user.keyboard('{ArrowDown}')
  expect((await screen.findAllByRole('radio', { checked: true })).map((one) => one.textContent)).toEqual([
    expect.not.stringContaining('ACME'),
  ])
  // A line alone is not enough, as no voucher has been chosen yet.
  expect(confirm()).toHaveProperty('disabled', true)
  // Those that fit the line are asked for once the arrows rest.
  await waitFor(() => expect(sent.some(({ path }) => path.includes('bank_transaction_id=l2'))).toBe(true))
  // Both sides hold radios, so the search is kept to the vouchers.
  const vouchers = within(screen.getByRole('radiogroup', { name: '记账凭证' }))
  await user.click(await vouchers.findByRole('radio', { name: /付货款/ }))
  await user.type(screen.getByLabelText('备注（可选）'), '已核对')
  await user.click(confirm())
  await waitFor(() => expect(onOpenChange).toHaveBeenCalledWith(false))
  expect(onMatchSuccess).toHaveBeenCalledOnce()
  const post = sent.find(({ method }) => method === 'POST')
  // The line is l2, where the arrow stopped, not l1, which was clicked first.
  expect(post?.body).toEqual({ bank_transaction_id: 'l2', journal_entry_id: 'v2', notes: '已核对' })
})

it('counts a choice only while it is in the list, and stays open with both when the service refuses', async () => {
  const refuse = () => json({ code: 'BANK_MATCH_AMOUNT', message: '流水金额 ¥100.00' }, 422)
  // Permissions stay at their default, and l1 is chosen from the start.
  const { user, onOpenChange, onMatchSuccess } = open(refuse, undefined, 'l1')
  expect(await radio(/ACME/)).toHaveProperty('checked', true)
  await user.click(await radio(/付房租/))
  await waitFor(() => expect(confirm()).toHaveProperty('disabled', false))

  await user.type(screen.getByPlaceholderText('搜索记账凭证...'), '没有')
  await screen.findByText('未找到匹配的凭证')
  // The chosen voucher is no longer listed, so it must not be matched unseen.
  expect(confirm()).toHaveProperty('disabled', true)
  await user.clear(screen.getByPlaceholderText('搜索记账凭证...'))
  // With the search cleared the voucher returns, still chosen; the confirmation below relies on
  // that.
  await radio(/付房租/)

  // Lower case has to find REF-7, which hides the chosen line l1.
  await user.type(screen.getByPlaceholderText('搜索银行流水...'), 'ref-7')
  expect(screen.queryByRole('radio', { name: /ACME/ })).toBeNull()
  expect(confirm()).toHaveProperty('disabled', true)
  await user.clear(screen.getByPlaceholderText('搜索银行流水...'))

  await user.click(confirm())
  // The button works again only when the request has ended and both choices still hold.
  await waitFor(() => expect(confirm()).toHaveProperty('disabled', false))
  expect(screen.getAllByRole('radio', { checked: true })).toHaveLength(2)
  expect(onOpenChange).not.toHaveBeenCalled()
  expect(onMatchSuccess).not.toHaveBeenCalled()
})

it('leads from a line without a fitting voucher to a new one', async () => {
  // Creating vouchers is permitted here but editing is not, so this way out does not depend on the
  // right to match.
  const { user, onOpenChange } = open(undefined, ['entries:view', 'entries:create'], 'l1')
  await radio(/ACME/)
  await user.click(screen.getByRole('button', { name: '据此新建凭证' }))
  expect(onOpenChange).toHaveBeenCalledWith(false)
  // The new voucher learns of its line through the address.
  expect(screen.getByText('/journal-entries/new?bank_transaction_id=l1')).toBeTruthy()
})

it('lets members who may not reconcile look, but not match', async () => {
  const { user } = open(undefined, ['entries:view'], 'l1')
  await user.click(await radio(/付房租/))
  // Both sides are chosen by now, so the missing permission is what keeps the button disabled.
  expect(confirm()).toHaveProperty('disabled', true)
})
