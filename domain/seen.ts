import { z } from 'zod'
import { isRecord } from './records.ts'

/** A record as its writer has read it: what others have changed since isn't written over unseen. */
export const Seen = z.custom<object>(isRecord, '请刷新后重试').optional()

/** A missing field is an empty one, and the order of fields says nothing. */
export function isSame(one: unknown, other: unknown): boolean {
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((item, place) => isSame(item, other[place]))
  }
  if (!isRecord(one) || !isRecord(other)) return (one ?? null) === (other ?? null)
  return Object.keys({ ...one, ...other }).every((name) => isSame(one[name], other[name]))
}

/** The texts of others that stand against typed ones, by the way to each field: "items.0.name". */
export type Theirs = Readonly<Record<string, unknown>>

/**
 * What was typed into a form that began with `start`, on top of what somebody else has `stored` meanwhile. Where both
 * have changed the same text, the typed one stays.
 */
export function carriedOver<Values>(start: Values, typed: Values, stored: Values): { values: Values; theirs: Theirs } {
  const theirs: Record<string, unknown> = {}
  const merge = (from: unknown, own: unknown, other: unknown, way: string[]): unknown => {
    if (isSame(own, from)) return other
    if (isSame(other, from) || isSame(own, other)) return own
    if (Array.isArray(own) && !areRowsAlike([from, own, other])) return mergedList(listOf(from), own, listOf(other))
    if (typeof own !== 'object' || own === null) {
      theirs[way.join('.')] = other
      return own
    }
    const parts = Object.entries(own).map(([name, part]) => [
      name,
      merge(partOf(from, name), part, partOf(other, name), [...way, name]),
    ])
    return Array.isArray(own) ? parts.map(([, part]) => part) : Object.fromEntries(parts)
  }
  return { values: merge(start, typed, stored, []) as Values, theirs }
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const partOf = (value: unknown, name: string): unknown =>
  new Map<string, unknown>(Object.entries(value ?? {})).get(name)

/** Rows of a list that nobody has lengthened or shortened are the same ones. */
const areRowsAlike = (lists: unknown[]): boolean =>
  lists.every((list) => listOf(list).length === listOf(lists[0]).length && listOf(list).every(isRecord))

/** What one has added and taken out, done to the list of the other. */
function mergedList(start: unknown[], typed: unknown[], stored: unknown[]): unknown[] {
  const isIn = (list: unknown[], item: unknown) => list.some((one) => isSame(one, item))
  return [
    ...stored.filter((item) => isIn(typed, item) || !isIn(start, item)),
    ...typed.filter((item) => !isIn(start, item) && !isIn(stored, item)),
  ]
}
