import { Activity } from 'react'
import { useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { AuditStatusOptions } from '#domain/audit/labels.ts'
import { isId } from '#domain/ids.ts'
import { AgentAuditTrail } from './agent-audit-trail.tsx'
import { BusinessLog } from './business-log.tsx'

export default function AuditLogsPage() {
  const { canViewAudit } = usePermissions()
  const [parameters, setParameters] = useSearchParams()
  const view = canViewAudit && parameters.get('view') === 'agent' ? 'agent' : 'business'
  const run = parameters.get('run') ?? ''
  const show = (chosen: string) => setParameters(withParameters({ view: chosen, run: null }), { replace: true })
  const status = AuditStatusOptions.find(({ value }) => value === parameters.get('status'))?.value
  const businessLog = <BusinessLog key={status} status={status} exportLabel="导出日志" />
  if (!canViewAudit) return <PageContainer>{businessLog}</PageContainer>
  return (
    <PageContainer>
      <Tabs value={view} onValueChange={show}>
        <TabsList aria-label="审计数据源">
          <TabsTrigger value="business">业务操作</TabsTrigger>
          <TabsTrigger value="agent">AI 助手与页面助手</TabsTrigger>
        </TabsList>
        {/* Its filters stay while the other view is looked at. */}
        <TabsContent value="business" forceMount className="data-[state=inactive]:hidden">
          <Activity mode={view === 'business' ? 'visible' : 'hidden'}>{businessLog}</Activity>
        </TabsContent>
        <TabsContent value="agent">
          <AgentAuditTrail run={isId(run) ? run : undefined} />
        </TabsContent>
      </Tabs>
    </PageContainer>
  )
}
