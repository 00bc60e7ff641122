/*
 * Runs `forAll` over ten items whose work fails for each multiple of five, and checks the limit,
 * the progress and the tally.
 */
import { expect, it } from 'vitest'
import { forAll } from './for-all.ts'

it('goes on after a failure, four at a time, and names what failed', async () => {
  let [underWay, most] = [0, 0]
  const progress: number[] = []
  const work = async (item: number) => {
    most = Math.max(most, ++underWay)
    await new Promise((resolve) => setTimeout(resolve, 1))
    underWay -= 1
    if (item % 5 === 0) throw Object.assign(new Error('已过账'), { status: 409, code: 'CONFLICT' })
  }
  const outcome = await forAll([1, 2, 3, 4, 5, 6, 7, 8, 9, 10], work, {
    action: '过账',
    nameOf: (item) => `第 ${item} 号`,
    refreshes: [],
    onProgress: (done) => progress.push(done),
  })
  // Items 5 and 10 throw, so 10 - 2 = 8 succeed; failed ones still count as done.
  expect(outcome).toEqual({ succeeded: 8, failures: ['第 5 号：已过账', '第 10 号：已过账'] })
  expect([most, progress.at(-1)]).toEqual([4, 10])
})
