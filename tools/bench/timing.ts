/**
 * Times asynchronous works and reduces each one's times to a median. A short pass whose times are
 * dropped warms everything up before the measured pass. With an even count the median is the upper
 * of the middle two, so [4, 1, 3, 2] gives 3; an empty list gives NaN.
 */
export const median = (numbers: number[]): number => {
  const sorted = numbers.toSorted((one, other) => one - other)
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN
}

const enough = { runs: 300, milliseconds: 8000 }
const fewest = 7

type Works<Name extends string> = Record<Name, () => Promise<unknown>>

/** Medians in milliseconds. The works take turns, so that whatever else the machine does meets them alike. */
export async function mediansOf<Name extends string>(works: Works<Name>): Promise<Record<Name, number>> {
  await timesOf(works, { runs: 50, milliseconds: 1500 })
  const times = await timesOf(works, enough)
  return mapValues(times, median)
}

async function timesOf<Name extends string>(works: Works<Name>, most: typeof enough): Promise<Record<Name, number[]>> {
  const times = mapValues(works, (): number[] => [])
  const end = performance.now() + most.milliseconds
  // At least `fewest` rounds run even past the deadline. The limits are checked only between
  // rounds, so each work ends up with equally many times.
  for (let run = 0; run < most.runs && (run < fewest || performance.now() < end); run++) {
    for (const name in works) {
      const start = performance.now()
      await works[name]()
      times[name].push(performance.now() - start)
    }
  }
  return times
}

const mapValues = <Name extends string, From, To>(record: Record<Name, From>, to: (value: From) => To) =>
  Object.fromEntries(Object.entries<From>(record).map(([name, value]) => [name, to(value)])) as Record<Name, To>
