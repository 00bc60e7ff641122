/*
 * Shows a list whose read keeps failing and checks both the notice and the retry button. The click
 * reaches readAgain, which cancels the pending query and fetches it anew, so the answer arrives
 * without waiting out the pause.
 */
import { act, fireEvent, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingSkeleton } from '#client/ui/skeleton.tsx'
import { ReadAgain } from '#client/ui/slow-note.tsx'
import { accountsApi } from '#domain/bookkeeping/api.ts'
import { useRead } from '../query/use-read.ts'
import { openScreen } from '../testing/open-screen.tsx'
import { json, serve } from '../testing/service.ts'
import { readAgain } from './client.ts'

const List = () => (
  <ListState list={useRead('accounts', accountsApi.list)} loading={<LoadingSkeleton />}>
    {(accounts) => accounts.length}
  </ListState>
)

it('says after five seconds that a read is tried again, and tries at once when somebody asks for it', async () => {
  vi.useFakeTimers()
  // Looked up at each request, so flipping it later lets the next try succeed.
  let isDown = true
  const sent = serve({ 'GET /api/accounts': () => (isDown ? json({}, 503) : json(['一', '二'])) })
  openScreen(
    <ReadAgain value={() => void readAgain()}>
      <List />
    </ReadAgain>,
  )
  await act(() => vi.advanceTimersByTimeAsync(5000))
  screen.getByText('服务器暂时没有响应，正在继续尝试…')
  isDown = false
  const before = sent.length
  fireEvent.click(screen.getByRole('button', { name: '重试' }))
  await act(() => vi.advanceTimersByTimeAsync(10))
  // Exactly one: the cancelled read must not send a further try beside the new one.
  expect(sent.length - before).toBe(1)
  // The number of accounts in the successful answer, as List renders it.
  screen.getByText('2')
  vi.useRealTimers()
})
