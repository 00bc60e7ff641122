import type { Icon } from '@phosphor-icons/react'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { CircleIcon } from '@phosphor-icons/react/Circle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { XCircleIcon } from '@phosphor-icons/react/XCircle'
import { useState } from 'react'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { useLinkedFilter } from '#client/shell/phone/use-linked-filter.ts'
import { useVisit } from '#client/shell/phone/use-visit.ts'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { FactLine } from '#client/ui/fact.tsx'
import { FilterSearch } from '#client/ui/filter-bar.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { FullPanel } from '#client/ui/full-panel.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import type { AuditLogEntry } from '#domain/audit/api.ts'
import { auditActionLabel, auditEntityTypeLabel } from '#domain/audit/labels.ts'
import { formatCount } from '#domain/money.ts'
import { useAuditLogCount, useAuditLogs } from '../audit-logs.ts'

interface State {
  label: string
  look: string
  icon: Icon
}

const states: Readonly<Record<string, State>> = {
  success: { label: '成功', look: 'text-success', icon: CheckCircleIcon },
  failed: { label: '失败', look: 'text-destructive', icon: XCircleIcon },
  partial: { label: '警告', look: 'text-warning', icon: WarningIcon },
}
const stateOf = (status: string): State =>
  states[status] ?? { label: status, look: 'text-muted-foreground', icon: CircleIcon }

const AuditStatusFilters = [
  { value: 'all', label: '全部' },
  ...Object.entries(states).map(([value, { label }]) => ({ value, label })),
]

/** What people did in the company, for a look on the road. */
export default function MobileAuditLogPage() {
  return <MobileAuditLogs key={useVisit()} />
}

function MobileAuditLogs() {
  const [search, setSearch] = useState('')
  const [status, setStatus] = useLinkedFilter('status', AuditStatusFilters, 'all')
  const [opened, setOpened] = useState<AuditLogEntry>()
  const list = useAuditLogs({
    search: useDebouncedValue(search).trim() || undefined,
    status: status === 'all' ? undefined : status,
  })
  return (
    <PhonePage>
      <Counters />
      <FilterSearch className="w-full" placeholder="搜索操作、用户、实体..." value={search} onChange={setSearch} />
      <FilterTabs isStrip label="状态" value={status} options={AuditStatusFilters} onChange={setStatus} />
      <ListState list={list} what="操作日志" loading={<Skeleton className="h-96" />}>
        {(entries) =>
          entries.length === 0 ? (
            <p className="py-16 text-center text-muted-foreground text-sm">暂无操作日志</p>
          ) : (
            <Card>
              <ul className="divide-y">
                {entries.map((entry) => (
                  <EntryRow key={entry.id} entry={entry} onOpen={() => setOpened(entry)} />
                ))}
              </ul>
            </Card>
          )
        }
      </ListState>
      {opened && <EntryPanel entry={opened} onClose={() => setOpened(undefined)} />}
    </PhonePage>
  )
}

/** Of the whole log, whatever is filtered below. */
function Counters() {
  const counts = [
    { label: '总计', count: useAuditLogCount({}), look: '' },
    { label: '成功', count: useAuditLogCount({ status: 'success' }), look: '' },
    { label: '失败', count: useAuditLogCount({ status: 'failed' }), look: 'text-destructive' },
    { label: '警告', count: useAuditLogCount({ status: 'partial' }), look: 'text-warning' },
  ]
  return (
    <Card>
      <p className="px-3 pt-2 text-muted-foreground text-xs">操作记录与安全审计</p>
      <dl className="grid grid-cols-4 gap-2 px-3 pt-1 pb-2.5">
        {counts.map(({ label, count, look }) => (
          <div key={label} className="flex min-w-0 flex-col-reverse">
            <dt className="text-muted-foreground text-xs">{label}</dt>
            <dd className={cn('truncate font-semibold text-lg tabular-nums', count !== 0 && look)}>
              {count === undefined ? '—' : formatCount(count)}
            </dd>
          </div>
        ))}
      </dl>
    </Card>
  )
}

const AuditStatusBadge = ({ status }: { status: string }) => <StateBadge>{stateOf(status).label}</StateBadge>

function EntryRow({ entry, onOpen }: { entry: AuditLogEntry; onOpen: () => void }) {
  const { action, status, entity_description, user_name, user_email, created_at } = entry
  const { icon: StateIcon, look, label } = stateOf(status)
  return (
    <li className="[contain-intrinsic-height:auto_3.75rem] [content-visibility:auto]">
      <button
        type="button"
        onClick={onOpen}
        className="focus-ring flex min-h-15 w-full items-center gap-3 px-3 py-2 text-left -outline-offset-2 active:bg-accent"
      >
        <StateIcon aria-hidden className={cn('size-5 shrink-0', look)} />
        <span className="min-w-0 flex-1">
          <span className="flex items-center gap-2 text-base">
            <span className="truncate">{auditActionLabel(action)}</span>
            {status === 'success' ? (
              <span className="shrink-0 text-muted-foreground text-xs">{label}</span>
            ) : (
              <AuditStatusBadge status={status} />
            )}
          </span>
          <span className="block truncate text-muted-foreground text-xs tabular-nums">
            {entity_description || user_name || user_email}
          </span>
        </span>
        <Moment at={created_at} form="dayOfYear" className="text-muted-foreground text-xs" />
      </button>
    </li>
  )
}

function EntryPanel({ entry, onClose }: { entry: AuditLogEntry; onClose: () => void }) {
  const { action, status, entity_type, entity_description, user_name, user_email, created_at } = entry
  const { icon: StateIcon, look } = stateOf(status)
  return (
    <FullPanel title="日志详情" onClose={onClose}>
      <Card className="mx-auto max-w-xl">
        <div className="flex items-center gap-3 border-b p-3">
          <StateIcon aria-hidden className={cn('size-6 shrink-0', look)} />
          <div className="min-w-0">
            <p className="font-semibold text-base">{action ? auditActionLabel(action) : '操作'}</p>
            <Moment at={created_at} form="second" className="text-muted-foreground text-xs" />
          </div>
        </div>
        <dl className="grid gap-3 p-3 text-sm">
          <FactLine name="操作人">{user_name || user_email || '—'}</FactLine>
          <FactLine name="实体类型">{entity_type ? auditEntityTypeLabel(entity_type) : '—'}</FactLine>
          <FactLine name="实体描述">{entity_description || '—'}</FactLine>
          <FactLine name="状态">
            <AuditStatusBadge status={status} />
          </FactLine>
        </dl>
      </Card>
    </FullPanel>
  )
}
