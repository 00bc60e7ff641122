/*
 * Starts two real processes under `keepRunning` and follows the words they send, to see who gets
 * turns before and after one of them is killed.
 */
import cluster, { type Worker } from 'node:cluster'
import { expect, it, onTestFinished } from 'vitest'
import { keepRunning } from './keep-running.ts'

it('gives turns fairly over all processes, and those of one that ends to the others', async () => {
  const heard: { word: string; worker: Worker }[] = []
  const hear = (worker: Worker, { word }: { word?: string }) => {
    if (word) heard.push({ word, worker })
  }
  const all = (wanted: string) => heard.filter(({ word }) => word === wanted)
  cluster.on('message', hear)
  const house = keepRunning({
    program: new URL('../../testing/busy-process.ts', import.meta.url).pathname,
    count: 2,
    environment: { NODE_OPTIONS: '--import tsx' },
    database: Promise.resolve({}),
  })
  onTestFinished(async () => {
    await house.stop()
    cluster.off('message', hear)
  })

  await expect.poll(() => all('asked').length).toBe(2)
  expect([all('wang').length, all('li').length]).toEqual([1, 1])
  const [first] = all('wang')
  // SIGKILL leaves the process no chance to send `isOver`, so its turn can come free only through
  // the parent's `exit` handler.
  first?.worker.process.kill('SIGKILL')
  await expect.poll(() => all('asked').length).toBe(3)
  // The counts run from the start of the test: 2 means one more turn for each since the kill.
  expect([all('wang').length, all('li').length]).toEqual([2, 2])
  expect(all('wang')[1]?.worker).not.toBe(first?.worker)
})
