import type { NavGroup } from '#domain/navigation.ts'
import type { NavCustomization } from '#domain/preferences.ts'

export interface DragSource {
  type: 'group' | 'item'
  id: string
}

function moved(ids: readonly string[], id: string, target: string): string[] {
  const at = ids.indexOf(target)
  return ids.filter((other) => other !== id).toSpliced(at, 0, id)
}

/** The customisation after a drop; nothing when the drop means nothing. Only what is on display enters the lists. */
export function reorderNavigation(
  groups: readonly NavGroup[],
  customization: NavCustomization,
  dragged: DragSource,
  target: DragSource,
): NavCustomization | undefined {
  if (dragged.type !== target.type || dragged.id === target.id) return undefined
  if (dragged.type === 'group') {
    const labels = groups.map((group) => group.label)
    if (!labels.includes(dragged.id)) return undefined
    return { ...customization, groupOrder: moved(labels, dragged.id, target.id) }
  }
  const idsOf = (group: NavGroup) => group.items.map((item) => item.id)
  const home = groups.find((group) => idsOf(group).includes(dragged.id))
  if (!home || !idsOf(home).includes(target.id)) return undefined
  return {
    ...customization,
    order: groups.flatMap((group) => (group === home ? moved(idsOf(group), dragged.id, target.id) : idsOf(group))),
  }
}
