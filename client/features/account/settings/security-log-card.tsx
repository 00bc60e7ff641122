/*
 * Lists the person's latest security events in a table, with the refused ones marked. The events
 * are read when the card is shown, and the columns turn each into a label, an address and a time.
 * Where a workspace is open, a button leads on to its full log.
 */
import { Link } from 'react-router'
import { useRead } from '#client/core/query/use-read.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { type SecurityEvent, securityLogApi } from '#domain/account/api.ts'
import { auditActionLabel } from '#domain/audit/labels.ts'
import { formatLastActive } from './last-active.ts'
import { SettingsCard } from './settings-card.tsx'

const columns: Column<SecurityEvent>[] = [
  {
    title: '活动',
    // The plain-text form of the cell that show draws. A refused password change reads
    // 修改密码（已拒绝）here and carries a badge there; keep the two in step, or text and picture tell
    // different things.
    value: ({ action, is_refused: isRefused }) => auditActionLabel(action) + (isRefused ? '（已拒绝）' : ''),
    show: ({ action, is_refused: isRefused }) => (
      <span className="flex flex-wrap items-center gap-1.5">
        {auditActionLabel(action)}
        {isRefused && <StateBadge>已拒绝</StateBadge>}
      </span>
    ),
  },
  { title: 'IP地址', value: ({ ip_address }) => ip_address ?? '-', isQuiet: true },
  { title: '时间', value: ({ created_at }) => formatLastActive(created_at), isQuiet: true },
]

/** Each person's own; what happens inside a company stands in the company's log. */
export function SecurityLogCard() {
  // Ten events at most. With a staleTime of 0 a cached list counts as stale at once, so a recent
  // event isn't held back by an earlier read.
  const events = useRead('security-events', securityLogApi.own, { query: { limit: 10 } }, { staleTime: 0 })
  // The full log belongs to a workspace, so without a current one there is no page to link to.
  const hasCompany = useWorkspace().currentWorkspace !== null
  return (
    <SettingsCard title="安全日志" description="查看最近的安全相关活动">
      <div className="overflow-clip rounded-card border">
        <DataTable
          label="安全日志"
          list={events}
          what="安全日志"
          columns={columns}
          keyOf={({ id }) => id}
          empty="暂无安全活动"
        />
      </div>
      {hasCompany && (
        <Button asChild variant="outline" className="w-full">
          <Link to="/settings/workspace/audit-logs">查看完整安全日志</Link>
        </Button>
      )}
      <p className="text-muted-foreground text-sm">记录登录、权限变更、密码修改等安全事件</p>
    </SettingsCard>
  )
}
