/*
 * Sends pretend work of known length through both lanes at once, and checks that the short piece
 * ends before the long ones.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { TookTooLong, twoLanes } from './lanes.ts'

it('serves quick work soon, however many accounts send what takes long', async () => {
  const inLane = twoLanes('work', { atOnce: 2, perPerson: 1, perCompany: 1 })
  const ended: string[] = []
  const work = (name: string, time: number) =>
    inLane({ userId: name }, 20_000, async (limit) => {
      // Runs twenty times faster: work of 10,000 gives up after 100 ms, then takes 500 ms among
      // the slow.
      await wait(Math.min(time, limit) / 20)
      if (time > limit) throw new TookTooLong()
      ended.push(name)
    })
  const slow = ['a', 'b', 'c', 'd'].map((name) => work(name, 10_000))
  await Promise.all([work('quick', 100), ...slow, expect(work('endless', 30_000)).rejects.toThrow(TookTooLong)])
  expect(ended[0]).toBe('quick')
  expect(ended.slice(1).sort()).toEqual(['a', 'b', 'c', 'd'])
})
