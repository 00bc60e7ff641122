/*
 * Reads the platform figures, again each minute, and the tenant ranking, without an interval,
 * under separate query families.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { monitoringApi } from '#domain/admin/platform/monitoring.ts'
import { monitoringFamily, topTenantsFamily } from '../families.ts'

export const useMonitoringOverview = () =>
  useRead(monitoringFamily, monitoringApi.overview, undefined, { refetchInterval: 60_000 })

export const useTopTenants = (limit = 10) => useRead(topTenantsFamily, monitoringApi.topTenants, { query: { limit } })
