import { cleanup, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import type { VoucherEdit } from '../vouchers.ts'
import { EditVoucherDialog } from './edit-voucher-dialog.tsx'
import { hasKeptEdit } from './kept-edit.ts'

const line = (account_id: string, debit_amount: string, credit_amount: string) => ({
  ...{ id: account_id, account_id, debit_amount, credit_amount, description: '' },
  account: { code: '', name: '' },
})

const voucher = (updated_at: string, description: string) =>
  ({
    ...{ id: '7', entry_number: '记-7', entry_date: '2026-12-24', status: 'draft', source_type: 'manual' },
    ...{ updated_at, description, total_debit: '30.00' },
    lines: [line('a', '30.00', '0.00'), line('b', '0.00', '30.00')],
  }) as unknown as JournalEntry

function open(entry: JournalEntry) {
  serve({ 'GET /api/accounts': () => json([]) })
  const onSave = vi.fn(async ({ entry: { updated_at } }: VoucherEdit) => updated_at === entry.updated_at)
  const onClose = vi.fn()
  const dialog = <EditVoucherDialog entry={entry} isSaving={false} onSave={onSave} onClose={onClose} />
  const { user } = openScreen(dialog, ['entries:edit'])
  const press = (name: string) => user.click(screen.getByRole('button', { name }))
  const summary = () => screen.getAllByLabelText<HTMLInputElement>('摘要')[0] as HTMLInputElement
  return { user, press, summary, onSave, onClose }
}

async function typeAndLosePage() {
  const { user, summary } = open(voucher('v1', '车票'))
  await user.type(summary(), '和住宿')
  cleanup()
}

it('a half-typed change outlives its page until it is saved', async () => {
  await typeAndLosePage()
  const { summary, press, onSave, onClose } = open(voucher('v1', '车票'))
  expect(summary().value).toBe('车票和住宿')
  expect(screen.queryByText(/已被修改/)).toBeNull()
  await press('保存凭证')
  expect(onSave.mock.lastCall?.[0].content.description).toBe('车票和住宿')
  expect(onClose).toHaveBeenCalled()
  expect(hasKeptEdit('7')).toBe(false)
})

it('what somebody else has saved meanwhile is told, and replaced only on purpose', async () => {
  await typeAndLosePage()
  const { summary, press, onClose } = open(voucher('v2', '机票'))
  screen.getByText(/最新内容：2026-12-24 机票，¥30.00/)
  await press('保存凭证')
  expect(onClose, 'sent as a change of what was read').not.toHaveBeenCalled()
  await press('保留我填写的内容')
  expect(summary().value).toBe('车票和住宿')
  await press('保存凭证')
  expect(onClose).toHaveBeenCalled()
})

it('the latest content takes the place of what was typed when asked to', async () => {
  await typeAndLosePage()
  const { summary, press } = open(voucher('v2', '机票'))
  await press('载入最新内容')
  expect(summary().value).toBe('机票')
  expect(hasKeptEdit('7')).toBe(false)
})
