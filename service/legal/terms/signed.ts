import type { Day } from '#domain/dates.ts'
import { dayIn, dayPattern } from './figures.ts'

const day = `(${dayPattern})`

/** When a contract was signed, read in plain signs. */
export function signedIn(plain: string): Day | undefined {
  const behind = new RegExp(`(?:签订|签署|签约)(?:日期|时间)? ?(?:为|:|于)? ?${day}`).exec(plain)?.[1]
  const before = new RegExp(`于 ?${day}[^。\\n]{0,20}(?:签订|签署)(?![了的]?[^。,\\n]{0,10}《)`).exec(plain)?.[1]
  // A contract is signed once both have; each writes a day below the name.
  const edges = plain.length > 1000 ? `${plain.slice(0, 400)}\n${plain.slice(-600)}` : plain
  const below = [
    ...edges.matchAll(
      new RegExp(`(?<![一-鿿])日期 ?: ?(?:[\\w ,.]{1,24}/ ?)?${day}|^ *${day}(?= *(?:$|${dayPattern}))`, 'gm'),
    ),
  ]
  const days = below.flatMap(([, labelled, bare]) => dayIn(labelled ?? bare ?? '') ?? [])
  const found = behind ?? before
  return found ? dayIn(found) : days.sort().at(-1)
}
