import { useRead } from '#client/core/query/use-read.ts'
import { useToday } from '#client/core/today.ts'
import { useIsMemberKnown, usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { dashboardApi } from '#domain/dashboard/api.ts'
import { type Deadline, phoneDueSpan } from '#domain/dashboard/phone.ts'
import { mainlandWorkspaceId } from '#domain/jurisdictions/index.ts'
import { taxCalendarApi, userCustomTasksApi } from '#domain/tax/calendar/api.ts'
import { useDashboardKpiData } from '../figures/figures.ts'
import { useRevenueStatus } from '../notices/revenue.ts'

export interface HomeRead {
  label: string
  error: Error | null
  refetch: () => Promise<unknown>
}

const recentVouchers = 5

/** Nobody is asked about what they may not see: their page would report a failure for good. */
export function useHomeReads() {
  const { may } = usePermissions()
  const workspace_id = mainlandWorkspaceId(useWorkspace().currentWorkspace)
  const isMemberKnown = useIsMemberKnown()
  const today = useToday()
  const span = phoneDueSpan(today)
  const mayRead = {
    kpis: may(dashboardApi.kpis),
    vouchers: may(journalEntriesApi.list),
    revenue: may(dashboardApi.revenueStatus),
    filings: may(taxCalendarApi.tasks) && workspace_id !== undefined,
    todos: may(userCustomTasksApi.list),
  }
  const kpis = useDashboardKpiData({ enabled: mayRead.kpis })
  const vouchers = useRead(
    'journal-entries',
    journalEntriesApi.list,
    { query: { page_size: recentVouchers } },
    { enabled: mayRead.vouchers },
  )
  const revenue = useRevenueStatus({ enabled: mayRead.revenue })
  const filings = useRead(
    'tax-calendar',
    taxCalendarApi.tasks,
    { query: { workspace_id, from: today, to: span.to, with_overdue: 'true' } },
    { enabled: mayRead.filings },
  )
  const todos = useRead('user-custom-tasks', userCustomTasksApi.list, { query: span }, { enabled: mayRead.todos })

  const isOpen = ({ status }: { status: string }) => status === 'pending'
  const deadlines: Deadline[] = [
    ...(filings.data?.tasks ?? []).filter(isOpen).map(({ rule_display_name, period_label, due_date }) => ({
      title: rule_display_name,
      period: period_label,
      due_date,
    })),
    ...(todos.data?.tasks ?? []).filter(isOpen),
  ]
  const reads: HomeRead[] = [
    { ...kpis, label: '关键指标' },
    { ...vouchers, label: '最近凭证' },
    { ...revenue, label: '收入状况' },
    { ...filings, label: '申报任务' },
    { ...todos, label: '自定义待办' },
  ]
  const asked = Object.values(mayRead)
  return {
    reads: reads.filter((_, place) => asked[place]),
    /** What decides how much room the sections take. */
    isPending: [kpis, revenue, filings, todos].some(({ isLoading }) => isLoading),
    kpis: mayRead.kpis || !isMemberKnown ? kpis : undefined,
    vouchers: mayRead.vouchers ? vouchers : undefined,
    revenue: revenue.data,
    deadlines,
  }
}
