import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { type ReactNode, useState } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { FilterBar, FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import type { AgentAuditEvent } from '#domain/audit/api.ts'
import { type AgentEventFilters, useAgentAuditEvents, useAgentEventExport } from './agent-events.ts'

const sites = [
  { value: 'all', label: '全部地区' },
  { value: 'main', label: '中国大陆' },
  { value: 'hk', label: '香港' },
  { value: 'mo', label: '澳门（MO，兼容 AO 入口）' },
  { value: 'us', label: '美国' },
] as const

const decisions = [
  { value: 'all', label: '全部结果' },
  { value: 'allow', label: '允许' },
  { value: 'deny', label: '拒绝 / 失败关闭' },
] as const

const siteLabels: Readonly<Record<string, string>> = {
  main: '中国大陆',
  hk: '香港',
  mo: '澳门',
  us: '美国',
  unresolved: '待解析',
}

const TwoLines = ({ first, second }: { first: ReactNode; second: string }) => (
  <span className="grid min-w-0">
    <span className="truncate">{first}</span>
    <span className="truncate text-muted-foreground text-xs" title={second}>
      {second}
    </span>
  </span>
)

const resourceOf = ({ resource_type, resource_id }: AgentAuditEvent): string =>
  resource_id ? `${resource_type} · ${resource_id}` : resource_type

const columns: Column<AgentAuditEvent>[] = [
  {
    title: '时间',
    value: ({ occurred_at }) => momentText(occurred_at, 'second'),
    isQuiet: true,
    width: 'w-40',
  },
  { title: '地区', value: ({ site_key }) => siteLabels[site_key] ?? site_key, width: 'w-24', isWideOnly: true },
  {
    title: '动作',
    value: ({ action }) => action,
    show: (event) => <TwoLines first={event.action} second={resourceOf(event)} />,
  },
  {
    title: '结果',
    value: ({ decision }) => (decision === 'allow' ? '允许' : '拒绝'),
    show: ({ decision }) => (
      <ToneBadge tone={decision === 'allow' ? 'success' : 'destructive'}>
        {decision === 'allow' ? '允许' : '拒绝'}
      </ToneBadge>
    ),
    width: 'w-20',
  },
  { title: '通道', value: ({ auth_channel }) => auth_channel || '—', width: 'w-28', isWideOnly: true },
  {
    title: 'Run / 原因',
    value: ({ run_id }) => run_id || '—',
    show: ({ run_id, reason_code, policy_version }) => (
      <TwoLines
        first={<span className="font-mono text-xs">{run_id || '—'}</span>}
        second={reason_code || policy_version}
      />
    ),
  },
]

/** What the assistant was allowed and denied; an address may name one of its runs. */
export function AgentAuditTrail({ run }: { run: string | undefined }) {
  const [site, setSite] = useState<(typeof sites)[number]['value']>('all')
  const [decision, setDecision] = useState<(typeof decisions)[number]['value']>('all')
  const [text, setText] = useState('')
  const search = useDebouncedValue(text, 250).trim()
  const filters: AgentEventFilters = { site, decision, ...(run && { run }), ...(search && { search }) }
  const events = useAgentAuditEvents(filters)
  const exporting = useAgentEventExport(filters)
  return (
    <Card className="w-full">
      <CardBar
        title="AI 助手与页面助手审计"
        note="同一 Session、Chat 与 Run 的权限、页面上下文、工具和本地执行证据；记录仅追加。"
      >
        <Button
          type="button"
          size="sm"
          variant="outline"
          disabled={events.isPending || exporting.isPending}
          onClick={() => exporting.mutate()}
        >
          {exporting.isPending ? <LoadingIndicator label="正在导出" /> : <DownloadSimpleIcon aria-hidden />}
          导出证据
        </Button>
      </CardBar>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5 border-b px-3 py-2">
        <FilterBar
          className="min-w-0 flex-1 max-lg:basis-full"
          search={<FilterSearch aria-label="搜索事件" placeholder="动作、原因或资源" value={text} onChange={setText} />}
        >
          <FilterChoice label="地区" value={site} options={sites} onChange={setSite} />
          <FilterChoice label="权限结果" value={decision} options={decisions} onChange={setDecision} />
        </FilterBar>
        <p className="text-muted-foreground text-xs tabular-nums">
          <strong className="font-medium text-foreground">证据流</strong> {events.data?.length ?? 0} 条已加载 ·
          API、MCP、CLI 与 Desktop 使用同一权威事件表
        </p>
        {run && <p className="basis-full break-all text-muted-foreground text-xs">当前 Run：{run}</p>}
      </div>
      <DataTable
        label="证据流"
        list={events}
        what="审计证据"
        failure="Agent 审计证据暂时无法加载"
        columns={columns}
        keyOf={({ id }) => id}
        empty={{ icon: ShieldCheckIcon, title: '当前筛选下暂无 Agent 审计证据' }}
      />
      {events.hasNextPage && (
        <Button
          type="button"
          variant="ghost"
          className="w-full rounded-none border-t"
          disabled={events.isFetchingNextPage}
          onClick={() => void events.fetchNextPage()}
        >
          {events.isFetchingNextPage && <LoadingIndicator />}
          {olderLabel(events)}
        </Button>
      )}
    </Card>
  )
}

function olderLabel({ isFetchingNextPage, isFetchNextPageError }: ReturnType<typeof useAgentAuditEvents>): string {
  if (isFetchingNextPage) return '加载中'
  return isFetchNextPageError ? '更早证据加载失败，点击重试' : '加载更早证据'
}
