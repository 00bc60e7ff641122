import { screen, waitFor, within } from '@testing-library/react'
import { useNavigate } from 'react-router'
import { expect, it } from 'vitest'
import { AuthProvider } from '#client/core/auth/auth-provider.tsx'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import type { VoucherStatus } from '#domain/bookkeeping/vouchers.ts'
import { addDays, type Day } from '#domain/dates.ts'
import VoucherListPage from './voucher-list-page.tsx'

const line = (id: string, debit_amount: string, credit_amount: string) => ({
  id,
  account_id: id,
  account: { code: id, name: id },
  debit_amount,
  credit_amount,
  description: '',
})

const voucher = (id: string, status: VoucherStatus, entry_date: Day) => ({
  id,
  status,
  entry_number: `记-${id}`,
  entry_date,
  description: `摘要${id}`,
  source_type: 'manual',
  voucher_type: 'general',
  total_debit: '30.00',
  total_credit: '30.00',
  attachment_urls: [],
  lines: [line('5602', '30.00', '0.00'), line('1001', '0.00', '30.00')],
})

const today = new Date().toISOString().slice(0, 10) as Day
const next = { 'submit-review': 'pending_review', approve: 'approved', post: 'posted' } as const

/** Leads to the list as the form for new vouchers does. */
function Saved({ id }: { id: string | undefined }) {
  const navigate = useNavigate()
  const lead = () => void navigate(`/journal-entries?id=${id}`, { state: { isSaved: true } })
  return (
    <button type="button" onClick={lead}>
      已保存
    </button>
  )
}

/** Lists the days that are asked for, and takes each step. */
function open(...vouchers: ReturnType<typeof voucher>[]) {
  const steps = vouchers.flatMap((one) => [
    [`GET /api/journal-entries/${one.id}`, () => json(one)] as const,
    [`GET /api/journal-entries/${one.id}/evidence`, () => json({ evidence: [] })] as const,
    [`GET /api/invoice-entry-links/entry/${one.id}`, () => json({ invoices: [] })] as const,
    ...(['submit-review', 'approve', 'post'] as const).map(
      (step) =>
        [
          `POST /api/journal-entries/${one.id}/${step}`,
          () => {
            one.status = next[step]
            return json(one)
          },
        ] as const,
    ),
  ])
  serve({
    'GET /api/journal-entries': ({ path }) => {
      const days = new URL(path, 'http://localhost').searchParams
      const [first, last] = [days.get('start_date') ?? '', days.get('end_date') ?? '9']
      const status = days.get('status')
      const entries = vouchers.filter(
        (one) => one.entry_date >= first && one.entry_date <= last && (!status || one.status === status),
      )
      return json({ entries, next: null, total: entries.length, sums: {}, status_counts: {} })
    },
    'GET /api/accounts': () => json([]),
    ...Object.fromEntries(steps),
  })
  return openScreen(
    <AuthProvider>
      <Saved id={vouchers[0]?.id} />
      <VoucherListPage />
    </AuthProvider>,
    ['entries:view', 'entries:edit', 'entries:delete', 'entries:approve', 'entries:post'],
    { path: '/journal-entries' },
  )
}

it('shows a voucher that was just saved, however far its day lies from the others', async () => {
  const { user } = open(voucher('1', 'draft', addDays(today, -80)))
  await screen.findByText('还没有凭证')
  await user.click(screen.getByRole('button', { name: '已保存' }))
  await screen.findByRole('dialog', { name: '凭证详情: 记-1' })
  expect(await screen.findByRole('checkbox', { name: '选择凭证 记-1', hidden: true })).toBeTruthy()
})

it.each(['全部', '草稿'])('keeps what is ticked for all three steps, in the list “%s”', async (list) => {
  const { user } = open(voucher('1', 'draft', today), voucher('2', 'draft', today))
  await user.click(screen.getByRole('tab', { name: new RegExp(list) }))
  await user.click((await screen.findAllByRole('checkbox', { name: '全选当前页' }))[0] as HTMLElement)
  for (const step of ['批量提交审核 (2)', '批量审核 (2)', '批量过账 (2)']) {
    await user.click(await screen.findByRole('button', { name: step }))
  }
  await waitFor(() => expect(screen.queryByRole('button', { name: /批量过账/ })).toBeNull())
  expect(screen.queryAllByText('已过账')).toHaveLength(list === '全部' ? 2 : 0)
})

it('opens the form at once, and offers in the details whatever a posted voucher allows', async () => {
  const { user } = open(voucher('1', 'draft', today), voucher('2', 'posted', today))
  await user.click(await screen.findByRole('button', { name: '编辑凭证 记-1' }))
  const form = await screen.findByRole('dialog')
  expect(within(form).getByLabelText<HTMLInputElement>('摘要').value).toBe('摘要1')
  await user.keyboard('{Escape}')
  await user.click(await screen.findByText('记-2'))
  const details = await screen.findByRole('dialog')
  for (const name of ['冲红', '反过账']) within(details).getByRole('button', { name })
})
