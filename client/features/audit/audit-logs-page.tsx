import { Activity } from 'react'
import { useSearchParams } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { PageContainer } from '#client/ui/page-container.tsx'
import { ToggleGroup, ToggleGroupItem } from '#client/ui/toggle.tsx'
import { isId } from '#domain/ids.ts'
import { AgentAuditTrail } from './agent-audit-trail.tsx'
import { BusinessLog } from './business-log.tsx'

export default function AuditLogsPage() {
  const { canViewAudit } = usePermissions()
  const [parameters, setParameters] = useSearchParams()
  const view = canViewAudit && parameters.get('view') === 'agent' ? 'agent' : 'business'
  const run = parameters.get('run') ?? ''
  // Pressed again, the chosen one answers with an empty value.
  const show = (chosen: string) => {
    if (chosen) setParameters(chosen === 'agent' ? { view: chosen } : {}, { replace: true })
  }
  return (
    <PageContainer className="flex flex-wrap content-start items-center gap-3">
      <ToggleGroup type="single" variant="outline" aria-label="审计数据源" value={view} onValueChange={show}>
        <ToggleGroupItem value="business">业务操作</ToggleGroupItem>
        {canViewAudit && <ToggleGroupItem value="agent">AI 助手与页面助手</ToggleGroupItem>}
      </ToggleGroup>
      {/* Its filters stay while the other view is looked at. */}
      <Activity mode={view === 'business' ? 'visible' : 'hidden'}>
        <BusinessLog className="contents" exportLabel="导出日志" />
      </Activity>
      {view === 'agent' && <AgentAuditTrail run={isId(run) ? run : undefined} />}
    </PageContainer>
  )
}
