/*
 * Runs the hook that listens for colleagues' changes against a fake socket and a fake clock, and
 * counts how often two lists are read. The tests play the service: they open the line, send
 * messages over it and let time pass.
 */
import { useQuery } from '@tanstack/react-query'
import { act } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { noteOwnWrite } from '#client/core/request/own-writes.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { useColleaguesChanges } from './colleagues-changes.ts'
import { connectRealtime, disconnectRealtime } from './realtime-socket.ts'

let line: { onopen: () => void; onmessage: (event: { data: string }) => void; close: () => void }
class Socket {
  close = () => undefined
  constructor() {
    // Keeps the socket built last, so after connecting again line is the new one.
    line = this as unknown as typeof line
  }
}

const reads = { accounts: 0, employees: 0 }
function Lists() {
  useColleaguesChanges('w1')
  // Each reading raises the count and answers with it, so the counts tell how often a list was
  // asked for.
  const read = (family: keyof typeof reads) => ({ queryKey: [family, 'w1'], queryFn: () => ++reads[family] })
  useQuery(read('accounts'))
  useQuery(read('employees'))
  return null
}

const tell = (message: object) => line.onmessage({ data: JSON.stringify({ type: 'changed', ...message }) })
const pass = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds))

beforeEach(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', Socket)
  Object.assign(reads, { accounts: 0, employees: 0 })
  openScreen(<Lists />)
  connectRealtime('w1', 'token')
  line.onopen()
  await pass(2000)
})
afterEach(async () => {
  // What is under way is kept by the module and outlives a test. A message waits up to 300 ms, and
  // two rounds of reading take 800 ms each: 1900 in all, so 2000 lets them end while the clock is
  // still the fake one.
  await pass(2000)
  disconnectRealtime()
  vi.useRealTimers()
})

it('reads anew what colleagues have changed, not for each change anew, and nothing else', async () => {
  expect(reads).toEqual({ accounts: 1, employees: 1 })
  for (let i = 0; i < 20; i++) tell({ families: ['accounts'], requests: [`request ${i}`] })
  await pass(3000)
  expect(reads.employees).toBe(1)
  // One reading came first, then one or two for all twenty messages, depending on their random
  // waits.
  const { accounts } = reads
  // What came while it was being read is read once more.
  expect([2, 3]).toContain(accounts)
  tell({ families: ['accounts'] })
  // Longer than the longest random wait of 300 ms, so the reading must have begun.
  await pass(400)
  expect(reads.accounts).toBe(accounts + 1)
})

it('leaves alone what the page has written itself, and waits until somebody looks', async () => {
  noteOwnWrite(new Response('', { headers: { 'x-request-id': 'own' } }))
  tell({ families: ['accounts'], requests: ['own'] })
  await pass(2000)
  expect(reads.accounts).toBe(1)
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  // One request that isn't the page's own is enough to have the list read anew.
  tell({ families: ['accounts'], requests: ['own', 'of a colleague'] })
  await pass(5000)
  expect(reads.accounts).toBe(1)
  // This must come before the event, whose listener looks at document.hidden and goes on waiting
  // if it is still true.
  hidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
  await pass(10)
  expect(reads.accounts).toBe(2)
})

it('reads everything in sight when the line is back', async () => {
  // The hook has seen a line before, so this time every query is invalidated, without a random
  // wait.
  connectRealtime('w1', 'token')
  line.onopen()
  await pass(10)
  expect(reads).toEqual({ accounts: 2, employees: 2 })
})
