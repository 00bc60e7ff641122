import { CheckIcon } from '@phosphor-icons/react/Check'
import type { ReactNode } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { cn } from '#client/ui/cn.ts'
import { Moment } from '#client/ui/moment.tsx'
import { SheetContent, SheetDescription, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import type { AuditLogEntry } from '#domain/audit/api.ts'
import {
  auditActionLabel,
  auditEntityTypeLabel,
  auditSourceLabel,
  auditStatusLabel,
  auditUserName,
} from '#domain/audit/labels.ts'

/** Most went well, so that word steps back. */
export const EntryStatus = ({ status }: { status: string }) =>
  status === 'success' ? (
    <span className="inline-flex items-center gap-1 text-muted-foreground text-xs">
      <CheckIcon aria-hidden className="size-3" />
      {auditStatusLabel(status)}
    </span>
  ) : (
    <StateBadge>{auditStatusLabel(status)}</StateBadge>
  )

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

/** One act with all that is known of it. */
export const EntryDetails = ({ entry }: { entry: AuditLogEntry }) => (
  <SheetContent className="text-sm max-sm:w-full sm:max-w-xl">
    <SheetHeader>
      <SheetTitle>操作日志详情</SheetTitle>
      <SheetDescription>查看操作的完整信息和变更记录</SheetDescription>
    </SheetHeader>
    <dl className="grid grid-cols-2 gap-3">
      <Fact label="时间">
        <Moment at={entry.created_at} form="second" />
      </Fact>
      <Fact label="操作">{auditActionLabel(entry.action)}</Fact>
      <Fact label="实体类型">{auditEntityTypeLabel(entry.entity_type)}</Fact>
      <Fact label="状态">
        <EntryStatus status={entry.status} />
      </Fact>
      <Fact label="用户">{auditUserName(entry)}</Fact>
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
            <ToneBadge key={field}>{field}</ToneBadge>
          ))}
        </div>
      </section>
    )}
    {entry.changed_fields.length > 0 && !entry.old_values && !entry.new_values && (
      <p className="text-muted-foreground">变更前后的值只对有权查看此类记录的成员显示。</p>
    )}
    <Values title="元数据" values={entry.metadata} />
    <section className="grid gap-1 border-t pt-3">
      <h3 className="font-medium">技术信息</h3>
      <dl className="grid gap-2 sm:grid-cols-2">
        <Fact label="实体ID:">{entry.entity_id || '-'}</Fact>
        <Fact label="请求ID:">{entry.request_id || '-'}</Fact>
        <Fact label="影响行数:">{entry.affected_rows}</Fact>
        <Fact label="来源:">{entry.source ? auditSourceLabel(entry.source) : '-'}</Fact>
      </dl>
    </section>
  </SheetContent>
)
