/*
 * Drives the queue with fake timers, so that waiting a minute costs nothing. `answer` opens a
 * request that stays open until `arrive` is called, and tasks made by `slowly` note their name
 * when they begin and take 500 ms.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

// Its own: what the files before still had to fetch would stand in the same queue.
let { awaitedNow, whenIdle } = await import('./when-idle.ts')
beforeEach(async () => {
  vi.resetModules()
  ;({ awaitedNow, whenIdle } = await import('./when-idle.ts'))
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

it('fetches ahead one after the other, in order of use, and stands back for what somebody waits for', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  const begun: string[] = []
  let arrive = () => {}
  const answer = () => awaitedNow(new Promise<void>((done) => (arrive = done)))
  const slowly = (name: string) => () => {
    begun.push(name)
    return new Promise((done) => setTimeout(done, 500))
  }

  answer()
  whenIdle(slowly('dictionaries'), 'rarely-used')
  whenIdle(slowly('reports'), 'next-page')
  whenIdle(slowly('dialog'))
  whenIdle(slowly('taken back'))()
  whenIdle(async () => {
    begun.push('failing')
    throw new Error('offline')
  })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(begun).toEqual([])

  arrive()
  await vi.advanceTimersByTimeAsync(900)
  // 900 of the 1000 ms of rest are over: when the timer fires, it finds this new request open and
  // starts nothing.
  answer()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(begun, 'one answer led to the next request').toEqual([])

  arrive()
  await vi.advanceTimersByTimeAsync(1100)
  expect(begun).toEqual(['dialog'])
  // The dialog began at 1000 ms and ends at 1500, with this request open, so nothing follows it
  // yet.
  answer()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(begun).toEqual(['dialog'])

  arrive()
  await vi.advanceTimersByTimeAsync(5000)
  expect(begun).toEqual(['dialog', 'failing', 'reports', 'dictionaries'])
})
