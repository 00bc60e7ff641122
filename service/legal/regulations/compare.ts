import { diffArrays } from 'diff'

export interface Comparison {
  added: number
  removed: number
  /** What has changed with a line around it; what is the same in both is left out. */
  before: string
  after: string
}

const longestPreview = 6000
const mostEdits = 2000
const gap = '…'

const preview = (lines: readonly string[]): string => lines.join('\n').slice(0, longestPreview)

export const beginningOf = (lines: readonly string[]): string => preview(lines)

/** Of a stretch that is the same in both, the lines next to a change. */
function surroundings(lines: readonly string[], isBeginning: boolean, isEnd: boolean): string[] {
  const first = isBeginning ? [] : lines.slice(0, 1)
  const last = isEnd ? [] : lines.slice(Math.max(first.length, lines.length - 1))
  return [...first, ...(first.length + last.length < lines.length ? [gap] : []), ...last]
}

/** Both texts at the places where they differ. */
export function compareTexts(old: readonly string[], now: readonly string[]): Comparison {
  const parts = diffArrays([...old], [...now], { maxEditLength: mostEdits })
  // Two texts with next to nothing in common.
  if (!parts) return { added: now.length, removed: old.length, before: preview(old), after: preview(now) }
  const [before, after]: [string[], string[]] = [[], []]
  const count = { added: 0, removed: 0 }
  parts.forEach(({ value, added, removed }, place) => {
    if (added) {
      count.added += value.length
      after.push(...value)
    } else if (removed) {
      count.removed += value.length
      before.push(...value)
    } else {
      const same = surroundings(value, place === 0, place === parts.length - 1)
      before.push(...same)
      after.push(...same)
    }
  })
  return { ...count, before: preview(before), after: preview(after) }
}

const sketchSize = 128
const sketched = 20_000

/** The smallest of the numbers into which a text's pieces turn: texts that share much of them are much alike. */
export function sketchOf(lines: readonly string[]): number[] {
  const text = lines.join('').replace(/\s/g, '').slice(0, sketched)
  const numbers = new Set<number>()
  for (let start = 0; start + 4 <= text.length; start++) {
    let number = 0x811c9dc5
    for (let place = start; place < start + 4; place++) number = Math.imul(number ^ text.charCodeAt(place), 0x01000193)
    numbers.add(number)
  }
  return [...numbers].sort((one, other) => one - other).slice(0, sketchSize)
}

/** From 0 to 1. */
export function likenessOf(one: readonly number[], other: readonly number[]): number {
  const smallest = [...new Set([...one, ...other])].sort((left, right) => left - right).slice(0, sketchSize)
  const [inOne, inOther] = [new Set(one), new Set(other)]
  const shared = smallest.filter((number) => inOne.has(number) && inOther.has(number)).length
  return smallest.length === 0 ? 0 : shared / smallest.length
}
