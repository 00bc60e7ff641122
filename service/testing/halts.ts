import { onTestFinished, vi } from 'vitest'
import { longestHalt, watchHalts } from '../core/halts.ts'

/**
 * Reads the log of halts from now on. What the test itself computes falls between the requests. Where other tests share
 * the processor's cores, the same work takes up to three times as much of their time.
 */
export function readHalts() {
  const logged = vi.spyOn(console, 'log').mockImplementation(() => {})
  onTestFinished(watchHalts())
  return (): { cause?: string; underWay: string[]; milliseconds: number }[] =>
    logged.mock.calls
      .map(([line]) => String(line))
      .filter((line) => line.includes('"message":"halt"'))
      .map((line) => JSON.parse(line))
      .filter(({ underWay, milliseconds }) => underWay.length > 0 && milliseconds > 3 * longestHalt)
}
