import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { useMutation } from '@tanstack/react-query'
import { useId, useState } from 'react'
import { reportError } from '#client/core/errors/report.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { OptionalChoice } from '#client/ui/choice.tsx'
import { cn } from '#client/ui/cn.ts'
import { DatePicker } from '#client/ui/date-picker.tsx'
import { DateRangePresetSelect } from '#client/ui/date-range-preset-select.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import {
  type AuditLogEntry,
  AuditStatusOptions,
  auditActionLabel,
  auditEntityTypeLabel,
} from '#domain/workspaces/audit.ts'
import { FieldWithHelp } from '../fields/field-with-help.tsx'
import { AuditLogTable } from './audit-log-table.tsx'
import {
  type AuditLogFilters,
  downloadAuditLogs,
  useAuditLogStats,
  useBusinessAuditLogs,
  useMatchingLogCount,
} from './audit-logs.ts'

function matches(entry: AuditLogEntry, search: string): boolean {
  const texts = [entry.action, entry.entity_type, entry.entity_description, entry.user_email, entry.user_name]
  return texts.some((text) => text?.toLowerCase().includes(search))
}

export function WorkspaceAuditLogTab() {
  const [filters, setFilters] = useState<AuditLogFilters>({})
  const [search, setSearch] = useState('')
  const { data: entries, isPending, isError, refetch } = useBusinessAuditLogs(filters)
  const total = useMatchingLogCount(filters)
  const isComplete = total !== undefined && entries !== undefined && total <= entries.length

  if (isPending) {
    return (
      <div className="flex items-center justify-center gap-2 py-16 text-muted-foreground">
        <LoadingIndicator />
        加载操作日志...
      </div>
    )
  }
  if (isError) return <ErrorState title="无法加载操作日志" onRetry={() => void refetch()} />
  const wanted = search.trim().toLowerCase()
  const found = wanted ? entries.filter((entry) => matches(entry, wanted)) : entries
  return (
    <div className="grid gap-4">
      <Counters total={total} />
      <FilterCard entries={entries} filters={filters} search={search} onFilter={setFilters} onSearch={setSearch} />
      <AuditLogTable entries={found} total={wanted || isComplete ? found.length : (total ?? found.length)} />
    </div>
  )
}

function Counters({ total }: { total: number | undefined }) {
  const { todayActivityCount, recentErrorCount } = useAuditLogStats()
  if (todayActivityCount === undefined || recentErrorCount === undefined) return null
  const cards = [
    { title: '总操作数', count: total ?? '…', caption: '当前筛选结果' },
    { title: '今日活动', count: todayActivityCount, caption: '今天的操作次数' },
    { title: '最近错误', count: recentErrorCount, caption: '过去24小时', isBad: true },
  ]
  return (
    <div className="grid grid-cols-3 gap-2 sm:gap-4">
      {cards.map(({ title, count, caption, isBad }) => (
        <Card key={title} className="p-3 sm:p-4">
          <p className="text-muted-foreground text-sm">{title}</p>
          <p className={cn('font-semibold text-2xl tabular-nums', isBad && 'text-destructive')}>{count}</p>
          <p className="text-muted-foreground text-xs">{caption}</p>
        </Card>
      ))}
    </div>
  )
}

interface FilterCardProps {
  entries: readonly AuditLogEntry[]
  filters: AuditLogFilters
  search: string
  onFilter: (filters: AuditLogFilters) => void
  onSearch: (search: string) => void
}

/** What is chosen is offered also when nothing matches it any more. */
const optionsFrom = (codes: readonly string[], chosen: string | undefined, labelOf: (code: string) => string) =>
  [...new Set(chosen ? [...codes, chosen] : codes)].sort().map((code) => ({ value: code, label: labelOf(code) }))

function FilterCard({ entries, filters, search, onFilter, onSearch }: FilterCardProps) {
  const id = useId()
  const today = useToday()
  const set = (changed: Partial<Record<keyof AuditLogFilters, string | null>>) => {
    const all = Object.entries({ ...filters, ...changed })
    onFilter(Object.fromEntries(all.filter(([, value]) => value)))
  }
  return (
    <Card>
      <CardHeader className="flex-row flex-wrap items-start justify-between gap-3">
        <div>
          <CardTitle>筛选条件</CardTitle>
          <CardDescription>根据操作类型、实体类型、状态和日期筛选日志</CardDescription>
        </div>
        <ExportButton filters={filters} />
      </CardHeader>
      <CardContent className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3">
        <FieldWithHelp label="搜索" htmlFor={`${id}search`}>
          <Input
            id={`${id}search`}
            type="search"
            placeholder="搜索操作、用户、描述..."
            value={search}
            onChange={({ target }) => onSearch(target.value)}
          />
        </FieldWithHelp>
        <FieldWithHelp label="操作类型" htmlFor={`${id}action`}>
          <OptionalChoice
            id={`${id}action`}
            placeholder="全部操作"
            value={filters.action}
            options={optionsFrom(
              entries.map(({ action }) => action),
              filters.action,
              auditActionLabel,
            )}
            onChange={(action) => set({ action })}
          />
        </FieldWithHelp>
        <FieldWithHelp label="实体类型" htmlFor={`${id}type`}>
          <OptionalChoice
            id={`${id}type`}
            placeholder="全部类型"
            value={filters.entity_type}
            options={optionsFrom(
              entries.map(({ entity_type }) => entity_type),
              filters.entity_type,
              auditEntityTypeLabel,
            )}
            onChange={(entity_type) => set({ entity_type })}
          />
        </FieldWithHelp>
        <FieldWithHelp label="状态" htmlFor={`${id}status`}>
          <OptionalChoice
            id={`${id}status`}
            placeholder="全部状态"
            value={filters.status}
            options={AuditStatusOptions}
            onChange={(status) => set({ status })}
          />
        </FieldWithHelp>
        <FieldWithHelp label="开始日期" htmlFor={`${id}from`}>
          <DatePicker
            id={`${id}from`}
            value={filters.date_from ?? ''}
            onChange={({ target }) => set({ date_from: target.value })}
          />
        </FieldWithHelp>
        <FieldWithHelp label="结束日期" htmlFor={`${id}to`}>
          <DatePicker
            id={`${id}to`}
            value={filters.date_to ?? ''}
            onChange={({ target }) => set({ date_to: target.value })}
          />
        </FieldWithHelp>
        <DateRangePresetSelect
          today={today}
          startDate={filters.date_from ?? ''}
          endDate={filters.date_to ?? ''}
          onChange={({ startDate, endDate }) => set({ date_from: startDate, date_to: endDate })}
        />
        <Button
          type="button"
          variant="ghost"
          className="self-end justify-self-start"
          onClick={() => {
            onFilter({})
            onSearch('')
          }}
        >
          重置筛选
        </Button>
      </CardContent>
    </Card>
  )
}

function ExportButton({ filters }: { filters: AuditLogFilters }) {
  const workspaceId = useWorkspaceId()
  const today = useToday()
  const { mutate, isPending } = useMutation({
    mutationFn: () => downloadAuditLogs(workspaceId, filters, `audit-logs-${today}.csv`),
    onSuccess: () => {
      toast('审计日志已从服务器导出', { variant: 'success' })
    },
    onError: (error) => reportError(error, { action: '导出审计日志' }),
  })
  return (
    <Button type="button" variant="outline" disabled={isPending} onClick={() => mutate()}>
      {isPending ? <LoadingIndicator label="正在导出" /> : <DownloadSimpleIcon aria-hidden />}
      导出
    </Button>
  )
}
