/*
 * Exercises `inOwnThread` with real threads: first its time limit and the leaving of work through
 * a signal, then the answer for a name that the thread hasn't registered. The contract comparison
 * serves as work that can be made heavy or light.
 */
import { expect, it, vi } from 'vitest'
import { compareContracts } from '../legal/review/compare.ts'
import { inOwnThread } from './own-thread.ts'

/**
 * 2500 different characters, from 0x4e00 up to 0x4e00 + 7497.
 */
const text = String.fromCharCode(...Array.from({ length: 2500 }, (_, number) => 0x4e00 + 3 * number))
const clauses = (count: number, begin: string) =>
  Array.from({ length: count }, (_, number) => ({
    clauseType: 'other' as const,
    place: null,
    content: begin + number + text,
  }))
/** Takes many seconds. */
const heavy = [clauses(390, 'a'), clauses(390, 'b')] as const
const light = [clauses(1, 'a'), clauses(1, 'b')] as const

it('refuses work that takes too long, stops once nobody waits for it, and goes on with the next', async () => {
  const whose = { userId: 'wang' }
  // First among the quick works, then among the slow ones.
  const soon = AbortSignal.timeout.bind(AbortSignal, 1000)
  // Only the first two limits shrink to a second; later calls get the real `AbortSignal.timeout`
  // again.
  vi.spyOn(AbortSignal, 'timeout').mockImplementationOnce(soon).mockImplementationOnce(soon)
  await expect(compareContracts([...heavy], whose)).rejects.toMatchObject({ body: { code: 'TOO_MUCH_TEXT' } })

  const leaving = new AbortController()
  // The expectation is attached before the abort, so that the rejection is never unhandled.
  const left = expect(compareContracts([...heavy], { ...whose, signal: leaving.signal })).rejects.toThrow('left')
  const next = compareContracts([...light], whose)
  leaving.abort(new Error('left'))
  await left
  expect(await next).toMatchObject({ modified: [{ similarity: expect.any(Number) }] })
})

it('says where work is missing that its threads don’t know', async () => {
  // This registers the work in the test's own thread only; the worker loads its modules afresh and
  // has its own `works`.
  const unlisted = inOwnThread('unlisted work', (text: string) => text.length)
  await expect(unlisted('text', { userId: 'wang' })).rejects.toThrow('"service/threads.ts"')
})
