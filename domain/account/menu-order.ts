/*
 * Computes a new menu customization when a person hides, shows or moves something. The functions
 * change none of their arguments: they copy `present` and replace only the lists concerned. The
 * order is always taken from the groups on the screen, and a move that isn't possible gives
 * undefined.
 */
import type { NavGroup } from '../navigation.ts'
import type { NavCustomization } from '../preferences.ts'

const idsOf = (groups: readonly NavGroup[]): string[] => groups.flatMap(({ items }) => items.map(({ id }) => id))
const unique = (ids: readonly string[]): string[] => [...new Set(ids)]

function swapped<T>(list: readonly T[], one: number, other: number): T[] | undefined {
  // An index outside the list, -1 included, reads as undefined, which is how a move past either
  // end is caught.
  const [first, second] = [list[one], list[other]]
  if (first === undefined || second === undefined) return undefined
  return list.map((entry, index) => (index === one ? second : index === other ? first : entry))
}

/** `groups` are those on the screen, hidden entries included. */
export const showItem = (
  groups: readonly NavGroup[],
  present: NavCustomization,
  id: string,
  isShown: boolean,
): NavCustomization => ({
  ...present,
  hidden: unique(isShown ? present.hidden.filter((hidden) => hidden !== id) : [...present.hidden, id]),
  order: idsOf(groups),
})

/** Undefined when the entry would leave its group. */
export function moveItem(
  groups: readonly NavGroup[],
  present: NavCustomization,
  id: string,
  step: 1 | -1,
): NavCustomization | undefined {
  const group = groups.find(({ items }) => items.some((item) => item.id === id))
  // An unknown id stays at -1 and ends as undefined below.
  const index = group?.items.findIndex((item) => item.id === id) ?? -1
  const items = group && swapped(group.items, index, index + step)
  if (!items) return undefined
  // Moving `a` down in `[a, b]`, `[c]` gives `b, a, c`: one group is replaced, then all are
  // flattened.
  const order = idsOf(groups.map((other) => (other === group ? { ...group, items } : other)))
  return { ...present, hidden: unique(present.hidden), order }
}

export function moveGroup(
  groups: readonly NavGroup[],
  present: NavCustomization,
  label: string,
  step: 1 | -1,
): NavCustomization | undefined {
  const labels = groups.map((group) => group.label)
  const index = labels.indexOf(label)
  const groupOrder = swapped(labels, index, index + step)
  return groupOrder && { ...present, hidden: unique(present.hidden), groupOrder }
}
