import { dashboardLayoutApi } from '#domain/dashboard/api.ts'
import { type DashboardLayoutEntry, defaultDashboardLayout } from '#domain/dashboard/layout.ts'
import { CachePolicies, queryClient, refresh } from './cache/client.ts'
import { reportError } from './errors/report.ts'
import { reading, useRead } from './query/use-read.ts'
import { useWrite } from './query/use-write.ts'
import { useWorkspaceId } from './workspace/workspace-provider.tsx'

/* Ledgers add tiles to the home page, and the home page draws ledgers: what both need stands here. */

const family = 'dashboard-layout'

/** How the user has arranged the home page of the present company. Only what has been read may be changed. */
export function useSavedDashboardLayout() {
  const { data, ...query } = useRead(family, dashboardLayoutApi.read)
  return { ...query, data: data && (data.layout ?? defaultDashboardLayout) }
}

/** For whoever wants to change it: read anew, since saving replaces all of it, and another window may have saved since. */
export function useLayoutToChange() {
  const { isFetching, refetch } = useSavedDashboardLayout()
  const read = async () => {
    const { data: answer, error } = await refetch()
    if (error) reportError(error, { action: '读取仪表盘布局' })
    return error || !answer ? undefined : (answer.layout ?? defaultDashboardLayout)
  }
  return { isReading: isFetching, read }
}

/** Pages show at once what was saved; nothing is read anew unless that has failed. */
function useShownLayout() {
  const { queryKey } = reading(family, dashboardLayoutApi.read, useWorkspaceId())
  return {
    show: (layout: DashboardLayoutEntry[] | null) => queryClient.setQueryData(queryKey, { layout }),
    tellFailure: () => {
      void refresh([family])
      return false
    },
  }
}

export function useSaveDashboardLayout() {
  const { show, tellFailure } = useShownLayout()
  return useWrite(dashboardLayoutApi.save, {
    action: '保存仪表盘布局',
    done: '仪表盘布局已保存',
    onDone: (_, { body }) => show(body.layout),
    tellFailure,
  })
}

export function useResetDashboardLayout() {
  const { show, tellFailure } = useShownLayout()
  return useWrite(dashboardLayoutApi.reset, {
    action: '重置仪表盘布局',
    done: '仪表盘已恢复默认布局',
    onDone: () => show(null),
    tellFailure,
  })
}

export function useDashboardTemplates() {
  const { data, ...query } = useRead('dashboard-templates', dashboardLayoutApi.templates, {}, CachePolicies.IMMUTABLE)
  return { ...query, data: data?.templates }
}
