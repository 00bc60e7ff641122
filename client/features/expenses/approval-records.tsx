/*
 * Draws the approval history of an expense claim, one row per record in the order given. Each
 * record's action selects its label, tone and icon from shared tables, and the tone then selects
 * the colour.
 */
import { cn } from '#client/ui/cn.ts'
import { Moment } from '#client/ui/moment.tsx'
import type { ExpenseApprovalRecord } from '#domain/expenses/api.ts'
import { ApprovalActions } from '#domain/expenses/statuses.ts'
import { approvalIcons } from './claim-looks.tsx'

const colours = { success: 'text-success', destructive: 'text-destructive', neutral: 'text-muted-foreground' }

/**
 * For an empty list this yields false, which React renders as nothing, so no lone heading appears.
 */
export const ApprovalRecords = ({ records }: { records: readonly ExpenseApprovalRecord[] }) =>
  records.length > 0 && (
    <section className="grid gap-2">
      <h3 className="font-medium text-sm">审批记录</h3>
      <ul className="grid gap-2">
        {records.map((record) => (
          <ApprovalRecordRow key={record.id} {...record} />
        ))}
      </ul>
    </section>
  )

function ApprovalRecordRow({ action, approver_name, approver_email, comment, created_at }: ExpenseApprovalRecord) {
  const { label, tone } = ApprovalActions[action]
  // The capital letter matters: JSX would take a lower-case name for an HTML tag.
  const ActionIcon = approvalIcons[action]
  // An empty name falls back to the email address too, not just a missing one. Line breaks in the
  // comment are kept.
  return (
    <li className="flex gap-2 text-sm">
      <ActionIcon aria-hidden className={cn('mt-0.5 size-icon shrink-0', colours[tone])} />
      <div className="min-w-0">
        <p className="flex flex-wrap gap-x-2">
          <span>{approver_name || approver_email}</span>
          <span className={colours[tone]}>{label}</span>
          <Moment at={created_at} form="time" className="text-muted-foreground" />
        </p>
        {comment && <p className="whitespace-pre-wrap break-words text-muted-foreground">{comment}</p>}
      </div>
    </li>
  )
}
