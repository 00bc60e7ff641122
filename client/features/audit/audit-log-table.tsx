import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { type ReactNode, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar, type CardFact } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { Sheet } from '#client/ui/sheet.tsx'
import type { AuditLogEntry } from '#domain/audit/api.ts'
import { auditActionLabel, auditEntityTypeLabel, auditStatusLabel, auditUserName } from '#domain/audit/labels.ts'
import { EntryDetails, EntryStatus } from './entry-details.tsx'

const shownAtMost = 100

const columns: Column<AuditLogEntry>[] = [
  { title: '时间', value: ({ created_at }) => momentText(created_at, 'plainTimeOfYear'), isQuiet: true, width: 'w-26' },
  { title: '操作', value: ({ action }) => auditActionLabel(action), width: 'w-24' },
  { title: '实体类型', value: ({ entity_type }) => auditEntityTypeLabel(entity_type), width: 'w-24' },
  { title: '描述', value: ({ entity_description }) => entity_description || '-' },
  { title: '用户', value: auditUserName, width: 'w-28' },
  {
    title: '状态',
    value: ({ status }) => auditStatusLabel(status),
    show: ({ status }) => <EntryStatus status={status} />,
    width: 'w-20',
  },
]

interface AuditLogTableProps {
  list: Asked<AuditLogEntry[]>
  /** Of all that match, also those that weren't read. */
  total: number | undefined
  facts: readonly CardFact[]
  /** Stands above the rows, at the right end of the head. */
  search: ReactNode
  filters: ReactNode
}

export function AuditLogTable({ list, total, facts, search, filters }: AuditLogTableProps) {
  const [chosen, setChosen] = useState<AuditLogEntry | null>(null)
  const entries = list.data?.slice(0, shownAtMost)
  const count = total ?? list.data?.length ?? 0
  return (
    <Card className="w-full">
      <CardBar title="操作记录" note={list.data && `共 ${count} 条记录`} facts={facts}>
        <p className="text-muted-foreground text-xs max-md:hidden">
          <strong className="font-medium text-foreground">筛选条件</strong> 根据操作类型、实体类型、状态和日期筛选日志
        </p>
        {search}
      </CardBar>
      {filters}
      <DataTable
        label="操作记录"
        list={{ ...list, data: entries }}
        what="操作日志"
        failure="无法加载操作日志"
        columns={columns}
        keyOf={({ id }) => id}
        actionsWidth="w-20"
        actions={(entry) => (
          <Button
            type="button"
            variant="ghost"
            size="sm"
            aria-label={`查看 ${auditActionLabel(entry.action)} ${entry.entity_description ?? ''}`}
            onClick={() => setChosen(entry)}
          >
            查看
          </Button>
        )}
        empty={<EmptyState variant="bare" icon={ClockCounterClockwiseIcon} title="暂无操作日志" />}
      />
      {count > shownAtMost && entries && (
        <p className="border-t py-2 text-center text-muted-foreground text-sm">
          显示前 {entries.length} 条记录，共 {count} 条
        </p>
      )}
      <Sheet open={chosen !== null} onOpenChange={(open) => !open && setChosen(null)}>
        {chosen && <EntryDetails entry={chosen} />}
      </Sheet>
    </Card>
  )
}
