/*
 * Checks whom the log of halts names when the thread is kept busy: `own` does the work while
 * `other` wakes every ten milliseconds, and the logged lines are compared.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { expect, it, onTestFinished, vi } from 'vitest'
import { hear, heardAs, watchHalts } from './halts.ts'

const compute = (milliseconds: number) => {
  const { user } = process.cpuUsage()
  while (process.cpuUsage().user - user < milliseconds * 1000);
}
const askAfter = (milliseconds: number) => {
  compute(milliseconds)
  hear('own')
}

// Arguments are evaluated first, so `wait(100, compute(150))` blocks the thread before its timer
// is set. The watch's own timer then fires during the wait and reports the halt without a cause.
it.each<[string, () => Promise<unknown>, { cause?: string }[]]>([
  ['nobody who waits', () => wait(200), []],
  ['nobody for a moment', async () => compute(30), []],
  ['who goes on to the database', () => wait(5, askAfter(150)), [{ cause: 'own' }]],
  ['who ends', async () => compute(150), [{ cause: 'own' }]],
  ['everybody where it may have been any of them', () => wait(100, compute(150)), [{}]],
])('the log of halts names %s', async (_, work, halts) => {
  const logged = vi.spyOn(console, 'log').mockImplementation(() => {})
  onTestFinished(watchHalts())
  let isOver = false
  const other = heardAs('other', async () => {
    while (!isOver) await wait(10)
  })
  await heardAs('own', work)
  isOver = true
  await other
  const told = logged.mock.calls.map(([line]) => JSON.parse(line))
  expect(told).toEqual(halts.map((halt) => expect.objectContaining({ ...halt, underWay: ['other', 'own'] })))
})
