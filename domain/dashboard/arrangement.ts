import {
  DashboardKpiCatalogue,
  type DashboardKpiId,
  type DashboardSectionId,
  dashboardSectionIds,
} from './catalogue.ts'
import type { DashboardLayoutEntry } from './layout.ts'

/** How much room a section takes beside others; a notice is a line among others. */
type Width = 'notice' | 'half' | 'whole'

const widths: Readonly<Record<DashboardSectionId, Width>> = {
  'taxpayer-threshold-alert': 'notice',
  'tax-compliance-alert': 'notice',
  'onboarding-checklist': 'whole',
  todos: 'half',
  'financial-health': 'half',
  'smart-recommendations': 'half',
  'period-init-alert': 'notice',
  'tax-reminders': 'notice',
  'annual-settlement': 'notice',
  'kpi-cards': 'whole',
  'main-chart': 'whole',
}

/** Ledgers stand beside sections, half the page wide. */
const widthOf = (id: string): Width => widths[id as DashboardSectionId] ?? 'half'

/** What stands beside each other should end together: these two are half as high as to-dos and ledgers. */
const heightOf = (id: string): number => (id === 'financial-health' || id === 'smart-recommendations' ? 1 : 2)

/** What stands together on the home page: notices below each other, halves in two columns, anything else by itself. */
type DashboardBlock<Id extends string = string> =
  { width: 'notice'; ids: Id[] } | { width: 'whole'; ids: Id[] } | { width: 'half'; left: Id; right: Id[] }

/**
 * The columns fill up in the saved order, the right one until it is as high as the left, so that the order in the
 * document stays that of the layout.
 */
export function dashboardBlocks<Id extends string>(ids: readonly Id[]): DashboardBlock<Id>[] {
  const blocks: DashboardBlock<Id>[] = []
  for (const id of ids) {
    const width = widthOf(id)
    const last = blocks.at(-1)
    if (width === 'half') {
      const hasRoom =
        last?.width === 'half' && last.right.reduce((sum, other) => sum + heightOf(other), 0) < heightOf(last.left)
      if (hasRoom) last.right.push(id)
      else blocks.push({ width, left: id, right: [] })
    } else if (width === 'notice' && last?.width === 'notice') last.ids.push(id)
    else blocks.push({ width, ids: [id] })
  }
  return blocks
}

/** The cards with key figures that are shown, in their order; one without an entry comes first. */
export function resolveDashboardCards(layout: readonly DashboardLayoutEntry[] = []): DashboardKpiId[] {
  const entries = new Map(layout.map((entry) => [entry.id, entry]))
  return DashboardKpiCatalogue.map(({ id }) => ({ id, visible: true, order: 0, ...entries.get(id) }))
    .filter(({ visible }) => visible)
    .sort((one, other) => one.order - other.order)
    .map(({ id }) => id as DashboardKpiId)
}

/** Rows of the same length: five stand in one, six in two of three, seven and eight in two of four. */
export const cardColumns = (count: number): number => (count <= 5 ? count : Math.ceil(count / 2))

/** The editor has two lists: ledgers stand among the cards there. */
export type LayoutList = 'sections' | 'cards'

const listOf = ({ id }: DashboardLayoutEntry): LayoutList => (dashboardSectionIds.has(id) ? 'sections' : 'cards')

export const entriesIn = (layout: readonly DashboardLayoutEntry[], list: LayoutList): DashboardLayoutEntry[] =>
  layout.filter((entry) => listOf(entry) === list).sort((one, other) => one.order - other.order)

export const withToggled = (layout: readonly DashboardLayoutEntry[], id: string): DashboardLayoutEntry[] =>
  layout.map((entry) => (entry.id === id ? { ...entry, visible: !entry.visible } : entry))

/** The entry has changed places with its neighbour in the list, above it by -1 and below it by 1. */
export function withMoved(layout: readonly DashboardLayoutEntry[], id: string, by: -1 | 1): DashboardLayoutEntry[] {
  const entry = layout.find((candidate) => candidate.id === id)
  const list = entry ? entriesIn(layout, listOf(entry)) : []
  const neighbour = entry && list[list.indexOf(entry) + by]
  if (!neighbour) return [...layout]
  return layout.map((other) => {
    if (other === entry) return { ...other, order: neighbour.order }
    return other === neighbour ? { ...other, order: entry.order } : other
  })
}
