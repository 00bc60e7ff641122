import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { Button } from '#client/ui/button.tsx'
import type { CardFact } from '#client/ui/card.tsx'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { FilterBar, FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import type { AuditLogEntry } from '#domain/audit/api.ts'
import { AuditStatusOptions, auditActionLabel, auditEntityTypeLabel } from '#domain/audit/labels.ts'
import { AuditLogTable } from './audit-log-table.tsx'
import {
  type AuditLogFilters,
  useAuditLogCount,
  useAuditLogExport,
  useAuditLogStats,
  useAuditLogs,
} from './audit-logs.ts'

interface BusinessLogProps {
  exportLabel?: string
  /** To begin with. */
  status?: string | undefined
}

/** What people did in the company. */
export function BusinessLog({ exportLabel = '导出', status }: BusinessLogProps) {
  const [filters, setFilters] = useState<AuditLogFilters>(status ? { status } : {})
  const [search, setSearch] = useState('')
  const wanted = { ...filters, search: useDebouncedValue(search).trim() || undefined }
  const entries = useAuditLogs(wanted)
  const total = useAuditLogCount(wanted)
  return (
    <AuditLogTable
      list={entries}
      total={total}
      facts={useCounts(total)}
      search={
        <>
          <FilterSearch placeholder="搜索操作、用户、描述..." value={search} onChange={setSearch} />
          <ExportButton label={exportLabel} filters={wanted} shown={entries.data ?? []} />
        </>
      }
      filters={
        <Filters
          entries={entries.data ?? []}
          filters={filters}
          isNarrowed={Object.keys(filters).length > 0 || search !== ''}
          onFilter={setFilters}
          onReset={() => {
            setFilters({})
            setSearch('')
          }}
        />
      }
    />
  )
}

function useCounts(total: number | undefined): CardFact[] {
  const { todayActivityCount, recentErrorCount } = useAuditLogStats()
  if (todayActivityCount === undefined || recentErrorCount === undefined) return []
  return [
    { name: '总操作数', value: total ?? '…', note: '当前筛选结果' },
    { name: '今日活动', value: todayActivityCount, note: '今天的操作次数' },
    { name: '最近错误', value: recentErrorCount, note: '过去24小时', isOpen: recentErrorCount > 0 },
  ]
}

interface FiltersProps {
  entries: readonly AuditLogEntry[]
  filters: AuditLogFilters
  isNarrowed: boolean
  onFilter: (filters: AuditLogFilters) => void
  onReset: () => void
}

const all = 'all'

/** What is chosen is offered also when nothing matches it any more. */
const optionsFrom = (
  everything: string,
  codes: readonly string[],
  chosen: string | undefined,
  labelOf: (code: string) => string,
) => [
  { value: all, label: everything },
  ...[...new Set(chosen ? [...codes, chosen] : codes)].sort().map((code) => ({ value: code, label: labelOf(code) })),
]

function Filters({ entries, filters, isNarrowed, onFilter, onReset }: FiltersProps) {
  const today = useToday()
  const { action, entity_type, status, date_from = '', date_to = '' } = filters
  const set = (changed: AuditLogFilters) => {
    const kept = Object.entries({ ...filters, ...changed }).filter(([, value]) => value && value !== all)
    onFilter(Object.fromEntries(kept))
  }
  const actions = entries.map((entry) => entry.action)
  const types = entries.map((entry) => entry.entity_type)
  return (
    <FilterBar className="border-b px-3 py-2">
      <FilterChoice
        label="操作类型"
        value={action ?? all}
        options={optionsFrom('全部操作', actions, action, auditActionLabel)}
        onChange={(chosen) => set({ action: chosen })}
      />
      <FilterChoice
        label="实体类型"
        value={entity_type ?? all}
        options={optionsFrom('全部类型', types, entity_type, auditEntityTypeLabel)}
        onChange={(chosen) => set({ entity_type: chosen })}
      />
      <FilterChoice
        label="状态"
        value={status ?? all}
        options={[{ value: all, label: '全部状态' }, ...AuditStatusOptions]}
        onChange={(chosen) => set({ status: chosen })}
      />
      <DateRangeFilter
        value={{ startDate: date_from, endDate: date_to }}
        today={today}
        onChange={({ startDate, endDate }) => set({ date_from: startDate, date_to: endDate })}
      />
      {isNarrowed && (
        <Button type="button" variant="ghost" onClick={onReset}>
          重置筛选
        </Button>
      )}
    </FilterBar>
  )
}

interface ExportButtonProps {
  label: string
  filters: AuditLogFilters
  shown: readonly AuditLogEntry[]
}

function ExportButton({ label, filters, shown }: ExportButtonProps) {
  const { mutate, isPending } = useAuditLogExport(filters, shown)
  return (
    <Button type="button" size="sm" variant="outline" disabled={isPending} onClick={() => mutate()}>
      {isPending ? <LoadingIndicator label="正在导出" /> : <DownloadSimpleIcon aria-hidden />}
      {label}
    </Button>
  )
}
