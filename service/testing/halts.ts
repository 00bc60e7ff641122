import { onTestFinished, vi } from 'vitest'
import { watchHalts } from '../core/halts.ts'

/** Reads the log of halts from now on. What the test itself computes falls between the requests. */
export function readHalts() {
  const logged = vi.spyOn(console, 'log').mockImplementation(() => {})
  onTestFinished(watchHalts())
  return (): { cause?: string; underWay: string[]; milliseconds: number }[] =>
    logged.mock.calls
      .map(([line]) => String(line))
      .filter((line) => line.includes('"message":"halt"'))
      .map((line) => JSON.parse(line))
      .filter(({ underWay }) => underWay.length > 0)
}
