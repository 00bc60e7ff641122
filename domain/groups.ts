/** Rows by what they have in common, in the order in which each group was met. */
export function groupBy<Row, Key>(rows: Iterable<Row>, keyOf: (row: Row) => Key): Map<Key, Row[]> {
  const groups = new Map<Key, Row[]>()
  for (const row of rows) {
    const group = groups.get(keyOf(row))
    if (group) group.push(row)
    else groups.set(keyOf(row), [row])
  }
  return groups
}

/** In an ordered list, the place of the first entry that isn't before what is sought. */
export function placeOfFirst<Entry>(entries: readonly Entry[], isBefore: (entry: Entry) => boolean): number {
  let [low, high] = [0, entries.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (isBefore(entries[middle] as Entry)) low = middle + 1
    else high = middle
  }
  return low
}

/** Those around a number, the nearest first, of entries in the order of that number. */
export function* nearest<Entry>(
  entries: readonly Entry[],
  number: number,
  of: (entry: Entry) => number,
): Generator<Entry> {
  let above = placeOfFirst(entries, (entry) => of(entry) < number)
  let below = above - 1
  while (below >= 0 || above < entries.length) {
    const [last, next] = [entries[below], entries[above]]
    const isNext = last === undefined || (next !== undefined && of(next) - number <= number - of(last))
    yield (isNext ? next : last) as Entry
    if (isNext) above++
    else below--
  }
}
