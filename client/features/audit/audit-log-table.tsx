import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { type ReactNode, useState } from 'react'
import { Card, CardBar, type CardFact } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { Moment, momentText } from '#client/ui/moment.tsx'
import { RowName } from '#client/ui/row-action.tsx'
import { Sheet } from '#client/ui/sheet.tsx'
import type { AuditLogEntry } from '#domain/audit/api.ts'
import { auditActionLabel, auditEntityTypeLabel, auditStatusLabel, auditUserName } from '#domain/audit/labels.ts'
import { EntryDetails, EntryStatus } from './entry-details.tsx'

const shownAtMost = 100

const columns: Column<AuditLogEntry>[] = [
  { title: '时间', value: ({ created_at }) => momentText(created_at, 'timeOfYear'), isQuiet: true, width: 'w-26' },
  { title: '操作', value: ({ action }) => auditActionLabel(action), width: 'w-24' },
  { title: '实体类型', value: ({ entity_type }) => auditEntityTypeLabel(entity_type), width: 'w-24' },
  {
    title: '描述',
    value: ({ entity_description }) => entity_description ?? '',
    show: ({ entity_description }) => entity_description || '-',
    isRowName: true,
  },
  { title: '用户', value: auditUserName, width: 'w-28' },
  {
    title: '状态',
    value: ({ status }) => auditStatusLabel(status),
    show: ({ status }) => <EntryStatus status={status} />,
    width: 'w-20',
  },
]

const ActCard = ({ entry, onOpen }: { entry: AuditLogEntry; onOpen: () => void }) => (
  <div className="grid gap-0.5">
    <p className="flex items-baseline justify-between gap-3">
      <RowName onClick={onOpen}>{entry.entity_description || '-'}</RowName>
      <Moment at={entry.created_at} form="timeOfYear" className="text-muted-foreground text-xs" />
    </p>
    <p className="flex items-center justify-between gap-3 text-muted-foreground text-xs">
      {[auditActionLabel(entry.action), auditEntityTypeLabel(entry.entity_type), auditUserName(entry)].join(' · ')}
      <EntryStatus status={entry.status} />
    </p>
  </div>
)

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
        {search}
      </CardBar>
      <section aria-label="筛选条件" title="根据操作类型、实体类型、状态和日期筛选日志">
        {filters}
      </section>
      <DataTable
        label="操作记录"
        list={{ ...list, data: entries }}
        what="操作日志"
        failure="无法加载操作日志"
        columns={columns}
        keyOf={({ id }) => id}
        onOpen={setChosen}
        card={(entry) => <ActCard entry={entry} onOpen={() => setChosen(entry)} />}
        cardHeight={70}
        empty={{ icon: ClockCounterClockwiseIcon, title: '暂无操作日志' }}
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
