/*
 * Checks in what order waiting work begins, and that work which runs out of patience or is aborted
 * leaves the line. `workshop` keeps each piece under way until the test ends it, so the tests
 * decide when a place becomes free.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { fairTurns, type Limits, type Whose } from './fair-turns.ts'

afterEach(() => {
  vi.useRealTimers()
})

/** Work that ends when the test says so, and the order in which it has begun. */
function workshop(limits: Limits) {
  const inTurn = fairTurns('work', limits)
  const begun: string[] = []
  const ends = new Map<string, () => void>()
  const ask = (name: string, whose: Whose, patience?: number) =>
    inTurn(
      whose,
      () =>
        new Promise<void>((end) => {
          begun.push(name)
          ends.set(name, end)
        }),
      patience,
    )
  const end = async (name: string) => {
    ends.get(name)?.()
    // A turn passes on through several promises; these ticks let them settle before `begun` is
    // read. An unknown name ends nothing and only waits.
    await new Promise(process.nextTick)
    await new Promise(process.nextTick)
  }
  return { ask, begun, end }
}

it('lets others past all that one person or company has asked for, and goes on with them in turn', async () => {
  const { ask, begun, end } = workshop({ atOnce: 4, perPerson: 2, perCompany: 3 })
  const busy = { userId: 'wang', workspaceId: 'one' }
  for (const name of ['w1', 'w2', 'w3', 'w4']) void ask(name, busy)
  for (const name of ['l1', 'l2']) void ask(name, { userId: 'li', workspaceId: 'one' })
  void ask('z1', { userId: 'zhao', workspaceId: 'two' })
  void ask('z2', { userId: 'zhao', workspaceId: 'two' })
  await end('')
  expect(begun).toEqual(['w1', 'w2', 'l1', 'z1'])
  await end('w1')
  // Wang and Li now weigh 1 × 4 + 2 = 6 each, Zhao 1 × 4 + 1 = 5.
  expect(begun.slice(4), 'who has less under way comes first').toEqual(['z2'])
  await end('z1')
  // Wang and Li tie at 6, and the line that has stood longer wins.
  expect(begun.slice(5)).toEqual(['w3'])
  await end('w2')
  await end('w3')
  await end('l1')
  expect(begun.slice(6).sort()).toEqual(['l2', 'w4'])
})

it('refuses what has waited too long, and goes on with the rest', async () => {
  // `process.nextTick` stays real, because `end` relies on it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { ask, begun, end } = workshop({ atOnce: 2, perPerson: 1, perCompany: 2 })
  void ask('first', { userId: 'wang' }, 1000)
  // The expectation is attached before the clock moves, so the rejection never goes unhandled.
  const impatient = expect(ask('second', { userId: 'wang' }, 1000)).rejects.toMatchObject({ status: 429 })
  void ask('third', { userId: 'wang' })
  vi.advanceTimersByTime(1000)
  await impatient
  await end('first')
  expect(begun).toEqual(['first', 'third'])
})

it('forgets what somebody has asked for who has left, and goes on with the rest', async () => {
  const { ask, begun, end } = workshop({ atOnce: 1, perPerson: 1, perCompany: 1 })
  const leaving = new AbortController()
  void ask('first', { userId: 'wang' })
  const left = expect(ask('second', { userId: 'li', signal: leaving.signal })).rejects.toThrow('left')
  // Shares a line with `second`, so giving up must take out one entry and leave the other.
  void ask('third', { userId: 'li' })
  leaving.abort(new Error('left'))
  await left
  await end('first')
  expect(begun).toEqual(['first', 'third'])
})
