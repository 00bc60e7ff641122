/*
 * Runs useLinkedVoucher in a small host under a router and a stubbed service, and reads its effect
 * from the page. A close button with the entry number shows that a voucher was opened, and the
 * output element shows what is left of address and state. One test opens and closes vouchers named
 * by the address and by navigation state, the other has the service answer with 404.
 */
import { screen } from '@testing-library/react'
import { useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { useLinkedVoucher } from './linked-voucher.ts'

function Host() {
  const [voucher, setVoucher] = useState<JournalEntry | null>(null)
  const { pathname, search, state } = useLocation()
  const navigate = useNavigate()
  useLinkedVoucher(voucher !== null, setVoucher)
  return (
    <>
      <output>{pathname + search + JSON.stringify(state)}</output>
      <button type="button" onClick={() => void navigate('/list', { state: { openEntryId: 'v2' } })}>
        消息
      </button>
      {voucher && (
        <button type="button" onClick={() => setVoucher(null)}>
          关闭 {voucher.entry_number}
        </button>
      )}
      <Toaster />
    </>
  )
}

it('opens what address and news name, and forgets it once it is closed', async () => {
  serve({
    'GET /api/journal-entries/v1': () => json({ id: 'v1', entry_number: '记-1' }),
    'GET /api/journal-entries/v2': () => json({ id: 'v2', entry_number: '记-2' }),
  })
  const { user } = openScreen(<Host />, [], { path: '/list?status=draft&id=v1' })
  await user.click(await screen.findByRole('button', { name: '关闭 记-1' }))
  // The other parameter survives the closing; the null behind it is the state, printed straight
  // after the address.
  screen.getByText('/list?status=draftnull')
  // The second round names v2 again. It opens because the hook remembers the location key it has
  // handled, not the id.
  for (const _ of ['once', 'again']) {
    await user.click(screen.getByRole('button', { name: '消息' }))
    await user.click(await screen.findByRole('button', { name: '关闭 记-2' }))
    screen.getByText('/listnull')
  }
})

it('says that there is no such voucher', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  serve({ 'GET /api/journal-entries/gone': () => json({ code: 'NOT_FOUND', message: '凭证不存在' }, 404) })
  openScreen(<Host />, [], { path: '/list?id=gone' })
  expect(await screen.findByText('凭证不存在')).toBeTruthy()
})
