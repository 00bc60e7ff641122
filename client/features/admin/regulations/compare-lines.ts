import { diffArrays } from 'diff'

export interface Piece {
  text: string
  isChanged: boolean
}
/** A paragraph of both texts beside each other; a side without it is empty. */
interface ComparedRow {
  before: Piece[]
  after: Piece[]
}

/** Figures and foreign words change as a whole. */
const wordsOf = (line: string): string[] => line.match(/[\d.,%]+|[a-z]+|./giu) ?? []

const whole = (text: string, isChanged: boolean): Piece[] => [{ text, isChanged }]

/** Two lines that say something else altogether are clearer unmarked within. */
const leastShared = 0.4

function compareLine(old: string, now: string): ComparedRow {
  const parts = diffArrays(wordsOf(old), wordsOf(now))
  const shared = parts
    .filter(({ added, removed }) => !added && !removed)
    .flatMap(({ value }) => value)
    .join('').length
  if (shared < Math.max(old.length, now.length) * leastShared)
    return { before: whole(old, true), after: whole(now, true) }
  const side = (isOther: 'added' | 'removed', isOwn: 'added' | 'removed') =>
    parts.filter((part) => !part[isOther]).map((part) => ({ text: part.value.join(''), isChanged: part[isOwn] }))
  return { before: side('added', 'removed'), after: side('removed', 'added') }
}

export function compareLines(before: string, after: string): ComparedRow[] {
  const parts = diffArrays(before.split('\n'), after.split('\n'))
  return parts.flatMap(({ value, added, removed }, place) => {
    if (!added && !removed) return value.map((line) => ({ before: whole(line, false), after: whole(line, false) }))
    const next = parts[place + 1]
    const previous = parts[place - 1]
    // A replaced stretch comes as two: its lines stand beside those that took their place.
    if (added && previous?.removed) return []
    const [old, now] = removed ? [value, next?.added ? next.value : []] : [[], value]
    return Array.from({ length: Math.max(old.length, now.length) }, (_, line) => {
      const [was, is] = [old[line], now[line]]
      if (was !== undefined && is !== undefined) return compareLine(was, is)
      return { before: was === undefined ? [] : whole(was, true), after: is === undefined ? [] : whole(is, true) }
    })
  })
}
