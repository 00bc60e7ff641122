import { screen, waitFor, within } from '@testing-library/react'
import { expect, it, test, vi } from 'vitest'
import { AuthProvider } from '#client/core/auth/auth-provider.tsx'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import type { VoucherStatus } from '#domain/bookkeeping/vouchers.ts'
import MobileVoucherPage from './mobile-voucher-list.tsx'

const line = (id: string, debit_amount: string, credit_amount: string, name: string) => ({
  id,
  account: { code: '', name },
  debit_amount,
  credit_amount,
  description: '',
})

/**
 * Three lines, one more than a row shows. The second has no name and no amounts, which brings out
 * the fallbacks.
 */
const voucher = (id: string, status: VoucherStatus) => ({
  id,
  status,
  entry_number: `记-${id}`,
  entry_date: '2026-12-24',
  description: '',
  source_type: 'ocr_invoice',
  voucher_type: 'general',
  total_debit: '30.00',
  total_credit: '30.00',
  attachment_urls: [],
  lines: [line('1', '30.00', '0.00', '办公费'), line('2', '0.00', '0.00', ''), line('3', '0.00', '30.00', '库存现金')],
})

/**
 * `everything` is declared further down, which works because a default is evaluated at the call,
 * not at the declaration.
 */
const open = (path: string, permissions: readonly string[] = everything) =>
  openScreen(
    <AuthProvider>
      <MobileVoucherPage />
    </AuthProvider>,
    permissions,
    { path },
  )

const everything = ['entries:view', 'entries:edit', 'entries:delete', 'entries:approve', 'entries:post']

/**
 * List and detail answer with the same object, so a change to it shows in both. A `next` other
 * than null tells the list that more pages follow.
 */
function books(status: VoucherStatus, { next = null as string | null } = {}) {
  const one = voucher('7', status)
  return serve({
    'GET /api/journal-entries': () =>
      json({ entries: [one], next, total: 600, sums: { total_debit: '9000.00', total_credit: '9000.00' } }),
    'GET /api/journal-entries/7': () => json(one),
    'GET /api/journal-entries/7/evidence': () => json({ evidence: [] }),
    'GET /api/journal-entries/7/invoices': () => json({ invoices: [] }),
    'POST /api/journal-entries/7/approve': () => {
      // Changes the shared entry, so that later reads also find it approved.
      one.status = 'approved'
      return json(one)
    },
  })
}

it('approves a voucher that a link has led to, and posts it next', async () => {
  const sent = books('pending_review')
  const { user } = open('/journal-entries?status=pending_review')
  const card = await screen.findByRole('link', { name: '未命名凭证，记-7' })
  // Three lines less the two shown leave one.
  within(card).getByText('还有 1 条分录...')
  // A debit of `0.00` isn't above zero, so the line is shown as a credit.
  expect(card.textContent).toContain('贷：未知科目¥0.00')
  expect(within(card).queryByText('AI'), 'an invoice was read, not written').toBeNull()
  // The status in the link must reach the service, not merely mark the tab.
  expect(sent.some(({ path }) => path.includes('status=pending_review'))).toBe(true)

  await user.click(card)
  await user.click(await screen.findByRole('button', { name: '审核通过' }))
  // Waiting for the post button makes sure that the new status has arrived before the next line
  // looks for a missing one.
  await screen.findByRole('button', { name: '过账' })
  expect(screen.queryByRole('button', { name: '拒绝' })).toBeNull()
})

// The names stand in the order of `steps`, and `toEqual` checks that order too.
test.each<[VoucherStatus, string[]]>([
  ['draft', ['删除', '编辑', '提交审核']],
  ['rejected', ['删除', '编辑']],
  ['approved', ['过账']],
  ['posted', ['反过账', '冲红']],
  ['voided', []],
])('a voucher that is %s offers %j', async (status, names) => {
  books(status)
  open('/journal-entries/detail?id=7')
  // The audit section comes with the loaded entry. Without this wait, a missing foot could just
  // mean that the page is still loading.
  await screen.findByText('审计信息')
  // A voided voucher has no foot at all, which counts as an empty list.
  const foot = document.querySelector<HTMLElement>('[data-page-foot]')
  expect(
    foot
      ? within(foot)
          .queryAllByRole('button')
          .map(({ textContent }) => textContent)
      : [],
  ).toEqual(names)
})

it('counts and adds up what a search found, unless there is more', async () => {
  const sent = books('posted', { next: 'more' })
  // This observer never calls back, so scrolling into view can't fetch the next page and change
  // the count.
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      disconnect() {}
    },
  )
  const { user } = open('/journal-entries', ['entries:view'])
  // 600 is the service's total, though only one entry is listed.
  await screen.findByText('共 600 条')
  screen.getByText('借 ¥9,000.00')
  await user.type(screen.getByLabelText('搜索'), '办公')
  await screen.findByText('共 1+ 条')
  // The sums disappear because the search has further pages.
  expect(screen.queryByText(/^借 ¥/)).toBeNull()
  // No month is chosen yet, so the arrow picks the present one. The pattern leaves the year and
  // month open, as they depend on the day of the run.
  await user.click(screen.getByRole('button', { name: '上一个期间' }))
  await waitFor(() => expect(sent.at(-1)?.path).toMatch(/start_date=\d{4}-\d\d-01/))
  // A tap on the month's name goes back to all periods.
  await user.click(screen.getByRole('button', { name: /^\d{4}年\d+月$/ }))
  await screen.findByText('全部期间')
})
