/*
 * Shows the platform's running figures and, for operators who may see it, a table of the most
 * active tenants. The overview query comes first: its state decides between loader, error and
 * content, and the figures are drawn from its answer. The tenant table has a query of its own that
 * starts only once the table is mounted, so its loading or failure does not touch the figures
 * above it.
 */
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { DevicesIcon } from '@phosphor-icons/react/Devices'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { UsersIcon } from '@phosphor-icons/react/Users'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { monitoringApi, type PlatformStats, type TopTenantRow } from '#domain/admin/platform/monitoring.ts'
import { formatCount } from '#domain/money.ts'
import { useMonitoringOverview, useTopTenants } from './monitoring.ts'
import { AdminStatCard } from './stat-card.tsx'

const columns: Column<TopTenantRow>[] = [
  {
    title: '工作区',
    value: ({ name }) => name,
    // The legal name gets a second line only where it differs from the display name; null leaves
    // that line out.
    below: ({ name, legal_name: legalName }) => (legalName === name ? null : legalName),
  },
  figureColumn({ title: '成员数', value: ({ member_count: count }) => count, width: 'w-20' }),
  figureColumn({ title: '总凭证', value: ({ entry_count: count }) => count, width: 'w-24' }),
  figureColumn({ title: '近7天凭证', value: ({ entries_7d: count }) => count, width: 'w-24' }),
]

/**
 * Zero is written out as "+0", so a quiet week still has its line.
 */
const lastWeek = (count: number) => `近7天 +${formatCount(count)}`

/**
 * Three cards pair a total with its growth in seven days. The session card has no such count and
 * carries the banned users and suspended workspaces instead.
 */
const Figures = ({ stats }: { stats: PlatformStats }) => (
  <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
    <AdminStatCard title="总用户" value={stats.total_users} line={lastWeek(stats.new_users_7d)} icon={UsersIcon} />
    <AdminStatCard
      title="总工作区"
      value={stats.total_workspaces}
      line={lastWeek(stats.new_workspaces_7d)}
      icon={BuildingsIcon}
    />
    <AdminStatCard
      title="总凭证"
      value={stats.total_entries}
      line={lastWeek(stats.new_entries_7d)}
      icon={ReceiptIcon}
    />
    <AdminStatCard
      title="活跃会话"
      value={stats.active_sessions}
      line={`封禁 ${formatCount(stats.banned_users)} / 停用 ${formatCount(stats.suspended_workspaces)}`}
      icon={DevicesIcon}
    />
  </div>
)

/**
 * The hook is called in here and not in the page, so an operator without the permission never
 * sends the request.
 */
const TopTenants = () => (
  <Card>
    <CardBar title="最活跃租户 (Top 10)" />
    <DataTable
      label="最活跃租户"
      list={useTopTenantRows()}
      what="租户"
      columns={columns}
      keyOf={({ id }) => id}
      empty="暂无数据"
    />
  </Card>
)

/**
 * Keeps the loading and error state of the query and swaps its data for the bare rows the table
 * takes. Before the answer arrives the rows are undefined, not an empty list, so waiting is not
 * mistaken for "no tenants".
 */
const useTopTenantRows = () => {
  // The number is also written in the card's title; change both together.
  const list = useTopTenants(10)
  return { ...list, data: list.data?.tenants }
}

export default function MonitoringPage() {
  const { may } = usePermissions()
  const overview = useMonitoringOverview()
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <ListState
        list={overview}
        what="运行数据"
        loading={<LoadingIndicator size="large" tone="primary" className="h-64" />}
      >
        {({ stats }) => (
          <>
            <Figures stats={stats} />
            {may(monitoringApi.topTenants) && <TopTenants />}
          </>
        )}
      </ListState>
    </PageContainer>
  )
}
