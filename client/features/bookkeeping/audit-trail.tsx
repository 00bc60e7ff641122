import type { ReactNode } from 'react'
import { cn } from '#client/ui/cn.ts'
import { momentText } from '#client/ui/moment.tsx'
import type { JournalEntry, Person } from '#domain/bookkeeping/api.ts'

const timeOf = (instant: string | null): string => momentText(instant, 'time')
const nameOf = (person: Person | null): string => person?.full_name || person?.email || '-'

/** Who wrote the voucher, and who decided on it. */
export function AuditTrail({ entry }: { entry: JournalEntry }) {
  const { status, approved_at, reviewed_at, reject_reason } = entry
  const isApproved = status === 'approved' || status === 'posted'
  return (
    <ol className="grid gap-3 text-sm">
      <Step tone="bg-info" title="制单人" text={nameOf(entry.creator)} at={entry.created_at} />
      {isApproved && approved_at && (
        <Step tone="bg-success" title="审核人" text={nameOf(entry.approver)} at={approved_at} />
      )}
      {status === 'rejected' && reviewed_at && (
        <Step tone="bg-destructive" title="拒绝人" text={nameOf(entry.reviewer)} at={reviewed_at}>
          {reject_reason && <p className="break-words text-destructive">拒绝原因：{reject_reason}</p>}
        </Step>
      )}
      {status === 'pending_review' && <Step tone="bg-warning" title="审核状态" text="等待审核" />}
    </ol>
  )
}

interface StepProps {
  tone: string
  title: string
  text: string
  at?: string
  children?: ReactNode
}

const Step = ({ tone, title, text, at, children }: StepProps) => (
  <li className="flex gap-2.5">
    <span aria-hidden className={cn('mt-1.5 size-2 shrink-0 rounded-full', tone)} />
    <div className="min-w-0">
      <p>
        <span className="text-muted-foreground">{title}</span> {text}
      </p>
      {at && <p className="text-muted-foreground text-xs tabular-nums">{timeOf(at)}</p>}
      {children}
    </div>
  </li>
)
