import { z } from 'zod'
import {
  alwaysVisibleSectionId,
  DashboardKpiCatalogue,
  DashboardSectionCatalogue,
  type DashboardSectionId,
  dashboardKpiIds,
  dashboardSectionIds,
} from './catalogue.ts'

const tilePrefix = 'custom-ledger:'
const tileId = /^custom-ledger:[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i

/** Somebody's own ledger on the home page. */
export const isCustomLedgerTileId = (id: string): id is `custom-ledger:${string}` => tileId.test(id)
export const customLedgerTileId = (viewId: string): `custom-ledger:${string}` => `${tilePrefix}${viewId}`
export const customLedgerViewIdOf = (id: string): string => id.slice(tilePrefix.length)

const DashboardLayoutEntry = z.object({
  id: z
    .string()
    .refine(
      (id) => dashboardSectionIds.has(id) || dashboardKpiIds.has(id) || isCustomLedgerTileId(id),
      '布局中有无法识别的项目，请刷新后重试',
    ),
  visible: z.boolean(),
  order: z.int(),
})
/** Only `order` places an entry; where it stands in the list means nothing. */
export type DashboardLayoutEntry = z.infer<typeof DashboardLayoutEntry>

/** Tiles of deleted ledgers are valid too, or their owner couldn't save any more. */
export const DashboardLayout = z
  .array(DashboardLayoutEntry)
  .max(200, '首页最多放置200个项目，请先移除一些账本')
  .refine((layout) => new Set(layout.map(({ id }) => id)).size === layout.length, '布局中有重复的项目，请刷新后重试')

/** A section without an entry is shown at its usual place. */
export const defaultDashboardLayout: readonly DashboardLayoutEntry[] = DashboardKpiCatalogue.map(({ id }, order) => ({
  id,
  visible: true,
  order,
}))

/** For the editor, which lists every section. */
export const withMissingSections = (layout: readonly DashboardLayoutEntry[]): DashboardLayoutEntry[] => [
  ...layout,
  ...DashboardSectionCatalogue.map(({ id }, order) => ({ id, visible: true, order })).filter(
    (section) => !layout.some(({ id }) => id === section.id),
  ),
]

/** The sections and ledgers that the page shows, in their order. A page that would be empty shows every section. */
export function resolveDashboardSections(
  layout: readonly DashboardLayoutEntry[] = [],
): (DashboardSectionId | `custom-ledger:${string}`)[] {
  const entries = new Map(layout.map((entry) => [entry.id, entry]))
  const sections = DashboardSectionCatalogue.map(({ id }, place) => {
    const { visible = true, order = place } = entries.get(id) ?? {}
    return { id, order, visible: visible || id === alwaysVisibleSectionId }
  })
  const tiles = layout.flatMap(({ id, ...entry }) => (isCustomLedgerTileId(id) ? { id, ...entry } : []))
  const shown = [...sections, ...tiles]
    .filter(({ visible }) => visible)
    .sort((one, other) => one.order - other.order)
    .map(({ id }) => id)
  return shown.some((id) => id !== alwaysVisibleSectionId) ? shown : DashboardSectionCatalogue.map(({ id }) => id)
}

/** The layout with this ledger behind all that stands there. */
export function appendToDashboard(
  saved: readonly DashboardLayoutEntry[] | undefined,
  viewId: string,
): DashboardLayoutEntry[] {
  const layout = [...(saved?.length ? saved : defaultDashboardLayout)]
  const id = customLedgerTileId(viewId)
  if (layout.some((entry) => entry.id === id)) return layout
  return [...layout, { id, visible: true, order: Math.max(...layout.map(({ order }) => order)) + 1 }]
}
