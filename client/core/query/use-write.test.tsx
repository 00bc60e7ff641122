/*
 * Renders `useWrite` against served answers and checks what it sends, tells and holds back. The
 * tests cover a lost answer, the life of idempotency keys, the time a step stays busy and the
 * second press of a double click. Each stores a workspace id and serves its own routes before it
 * renders the hook.
 */
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { queryClient } from '../cache/client.ts'
import { storeWorkspaceId } from '../company/current-id.ts'
import { json, pathsOf, type SentRequest, serve } from '../testing/service.ts'
import { useWrite } from './use-write.ts'

/**
 * `vi.mock` is lifted above the imports, so the function that its factory hands out has to be
 * lifted as well.
 */
const said = vi.hoisted(() => vi.fn())
vi.mock('#client/ui/toaster.tsx', () => ({ toast: said }))

it('reads anew what may have changed though no answer came, and says that it may have', async () => {
  storeWorkspaceId('w1')
  serve({})
  queryClient.setQueryData(['vouchers', 'w1'], [])
  const write = { action: '审核凭证', refreshes: ['vouchers'] }
  const { result } = renderHook(() => useWrite(journalEntriesApi.approve, write))
  await act(() => result.current.mutateAsync({ params: { id: 'a' } }).catch(() => undefined))
  expect(queryClient.getQueryState(['vouchers', 'w1'])?.isInvalidated).toBe(true)
  const description = '刚才的操作可能已经生效，请核对后再重试'
  expect(said).toHaveBeenCalledWith('网络连接失败，请检查网络设置', expect.objectContaining({ description }))
})

it('keeps a key for each record until its answer has come, though both are sent the same words', async () => {
  storeWorkspaceId('w1')
  let isReached = false
  // A refusal leaves the remembered key in place, because `useWrite` drops it only after a call
  // that succeeds.
  const answer = () => json({}, isReached ? 200 : 422)
  const sent: SentRequest[] = serve({
    'POST /api/journal-entries/a/reject': answer,
    'POST /api/journal-entries/b/reject': answer,
  })
  const { result } = renderHook(() => useWrite(journalEntriesApi.reject, { action: '驳回凭证' }))
  const reject = (id: string) =>
    result.current.mutateAsync({ params: { id }, body: { reason: '重复' } }).catch(() => undefined)
  await Promise.all([reject('a'), reject('b')])
  isReached = true
  await Promise.all([reject('a'), reject('b')])
  await reject('a')
  const keys = sent.map(({ headers }) => headers.get('idempotency-key'))
  // Calls 0 and 1 are refused, and 2 and 3 repeat their content under the same keys. Those
  // succeed, so call 4 gets a fresh key: three different keys in five calls.
  expect(keys.slice(2, 4)).toEqual(keys.slice(0, 2))
  expect(new Set(keys).size).toBe(3)
})

it('takes a step once, and no other in its place before a double click is over', async () => {
  storeWorkspaceId('w1')
  const sent = serve({ 'POST /api/journal-entries/a/approve': () => json({}) })
  const { result } = renderHook(() => useWrite(journalEntriesApi.approve, { action: '审核凭证', isStep: true }))
  const approve = () => result.current.mutateAsync({ params: { id: 'a' } })
  await act(async () => {
    await approve()
    // The first approval has already settled, but its entry stays under way for another 500 ms, so
    // this call gets the same promise and sends nothing.
    await approve()
  })
  expect(sent).toHaveLength(1)
  expect(result.current.isPendingOn('a')).toBe(true)
  await waitFor(() => expect(result.current.isPendingOn('a')).toBe(false))
  await act(approve)
  expect(sent).toHaveLength(2)
})

it('spares the row that takes the place of one that a double click has done away with', async () => {
  storeWorkspaceId('w1')
  const approval = (id: string) => `POST /api/journal-entries/${id}/approve`
  const done = () => json({})
  const sent = serve({ [approval('first')]: done, [approval('second')]: done, [approval('third')]: done })
  const { result } = renderHook(() => useWrite(journalEntriesApi.approve, { action: '审核凭证' }))
  // `mutate` has to run inside a real click listener, since the hook reads the click count from
  // `window.event`.
  const press = (id: string, detail: number) => {
    const approve = () => result.current.mutate({ params: { id } })
    document.body.addEventListener('click', approve, { once: true })
    act(() => void document.body.dispatchEvent(new MouseEvent('click', { detail })))
  }
  press('first', 1)
  // Another record on a click count of 2 is dropped; the third press counts 1 and goes through.
  press('second', 2)
  press('third', 1)
  await waitFor(() => expect(pathsOf(sent)).toEqual([approval('first'), approval('third')]))
})
