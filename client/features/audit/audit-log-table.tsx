import { CheckIcon } from '@phosphor-icons/react/Check'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { type ReactNode, useState } from 'react'
import { Badge, type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import type { AuditLogEntry } from '#domain/audit/api.ts'
import { AuditSystemName, auditActionLabel, auditEntityTypeLabel, auditStatusLabel } from '#domain/audit/labels.ts'

const shownAtMost = 100

const shortTime = new Intl.DateTimeFormat('zh-CN', {
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
})

const userOf = ({ user_name, user_email }: AuditLogEntry): string => user_name || user_email || AuditSystemName

const statusTones: Readonly<Record<string, Tone>> = { failed: 'destructive', partial: 'warning' }

/** Most went well, so that word steps back. */
const Status = ({ status }: { status: string }) =>
  status === 'success' ? (
    <span className="inline-flex items-center gap-1 text-muted-foreground text-xs">
      <CheckIcon aria-hidden className="size-3" />
      {auditStatusLabel(status)}
    </span>
  ) : (
    <ToneBadge tone={statusTones[status] ?? 'neutral'}>{auditStatusLabel(status)}</ToneBadge>
  )

const columns: Column<AuditLogEntry>[] = [
  { title: '时间', value: ({ created_at }) => shortTime.format(new Date(created_at)), isQuiet: true, width: 'w-26' },
  { title: '操作', value: ({ action }) => auditActionLabel(action), width: 'w-24' },
  { title: '实体类型', value: ({ entity_type }) => auditEntityTypeLabel(entity_type), width: 'w-24' },
  { title: '描述', value: ({ entity_description }) => entity_description || '-' },
  { title: '用户', value: userOf, width: 'w-28' },
  {
    title: '状态',
    value: ({ status }) => auditStatusLabel(status),
    show: ({ status }) => <Status status={status} />,
    width: 'w-20',
  },
]

interface AuditLogTableProps {
  list: Asked<AuditLogEntry[]>
  /** Of all that match, also those that weren't read. */
  total: number | undefined
}

export function AuditLogTable({ list, total }: AuditLogTableProps) {
  const [chosen, setChosen] = useState<AuditLogEntry | null>(null)
  const entries = list.data?.slice(0, shownAtMost)
  const count = total ?? list.data?.length ?? 0
  return (
    <Card>
      <CardBar title="操作记录" note={list.data && `共 ${count} 条记录`} />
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
      <Dialog open={chosen !== null} onOpenChange={(open) => !open && setChosen(null)}>
        {chosen && <EntryDetails entry={chosen} />}
      </Dialog>
    </Card>
  )
}

const fullTime = new Intl.DateTimeFormat('zh-CN', { dateStyle: 'long', timeStyle: 'medium' })

interface FactProps {
  label: string
  className?: string
  children: ReactNode
}

const Fact = ({ label, className, children }: FactProps) => (
  <div className="min-w-0">
    <dt className="text-muted-foreground text-xs">{label}</dt>
    <dd className={cn('break-words', className)}>{children}</dd>
  </div>
)

function Values({ title, values }: { title: string; values: Record<string, unknown> | null }) {
  if (!values || Object.keys(values).length === 0) return null
  return (
    <section className="grid min-w-0 gap-1">
      <h3 className="font-medium">{title}</h3>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a long text scrolls, also by keyboard */}
      <pre tabIndex={0} className="focus-ring max-h-60 overflow-auto rounded-card bg-muted p-3 font-mono text-xs">
        {JSON.stringify(values, null, 2)}
      </pre>
    </section>
  )
}

const EntryDetails = ({ entry }: { entry: AuditLogEntry }) => (
  <DialogContent className="max-w-2xl text-sm">
    <DialogHeader>
      <DialogTitle>操作日志详情</DialogTitle>
      <DialogDescription>查看操作的完整信息和变更记录</DialogDescription>
    </DialogHeader>
    <dl className="grid grid-cols-2 gap-3">
      <Fact label="时间">{fullTime.format(new Date(entry.created_at))}</Fact>
      <Fact label="操作">{auditActionLabel(entry.action)}</Fact>
      <Fact label="实体类型">{auditEntityTypeLabel(entry.entity_type)}</Fact>
      <Fact label="状态">
        <Status status={entry.status} />
      </Fact>
      <Fact label="用户">{userOf(entry)}</Fact>
      <Fact label="IP地址">{entry.ip_address || '-'}</Fact>
    </dl>
    {entry.entity_description && <Fact label="描述">{entry.entity_description}</Fact>}
    {entry.error_message && (
      <Fact label="错误信息" className="text-destructive">
        {entry.error_message}
      </Fact>
    )}
    <Values title="变更前" values={entry.old_values} />
    <Values title="变更后" values={entry.new_values} />
    {entry.changed_fields.length > 0 && (
      <section className="grid gap-1">
        <h3 className="font-medium">变更字段</h3>
        <div className="flex flex-wrap gap-1.5">
          {entry.changed_fields.map((field) => (
            <Badge key={field} variant="outline">
              {field}
            </Badge>
          ))}
        </div>
      </section>
    )}
    <section className="grid gap-1 border-t pt-3">
      <h3 className="font-medium">技术信息</h3>
      <dl className="grid gap-2 sm:grid-cols-2">
        <Fact label="实体ID:">{entry.entity_id || '-'}</Fact>
        <Fact label="请求ID:">{entry.request_id || '-'}</Fact>
        <Fact label="影响行数:">{entry.affected_rows}</Fact>
        <Fact label="来源:">{entry.source || '-'}</Fact>
      </dl>
    </section>
  </DialogContent>
)
