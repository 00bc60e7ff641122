/*
 * Gives the editor and its sketch one function from a layout id to a readable name. Built-in
 * sections and cards come from the catalogues, custom ledger tiles from the views the dashboard
 * query returns.
 */
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useCustomLedgerDashboardViews } from '#client/features/ledgers/index.ts'
import { DashboardKpiCatalogue, DashboardSectionCatalogue } from '#domain/dashboard/catalogue.ts'
import { customLedgerViewIdOf, isCustomLedgerTileId } from '#domain/dashboard/layout.ts'
import { customLedgersApi } from '#domain/ledgers/custom/api.ts'

/**
 * Sections and cards share one map, so an id has to be unique across both catalogues; a later
 * duplicate would replace the earlier label.
 */
const labels: ReadonlyMap<string, string> = new Map(
  [...DashboardSectionCatalogue, ...DashboardKpiCatalogue].map(({ id, label }) => [id, label]),
)

/** What the editor calls the items of a layout. */
export function useLayoutLabels(): (id: string) => string {
  const { may } = usePermissions()
  // Until the views are there the list is empty, and a ledger tile gets the general name instead
  // of its own.
  const { data: views = [] } = useCustomLedgerDashboardViews(may(customLedgersApi.list))
  return (id) => {
    if (isCustomLedgerTileId(id))
      return views.find((view) => view.id === customLedgerViewIdOf(id))?.name ?? '自定义账本视图'
    const label = labels.get(id)
    if (!label) console.warn('Unknown layout item ID:', id)
    return label ?? `未知项目 (${id})`
  }
}
