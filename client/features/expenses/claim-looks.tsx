import type { Icon } from '@phosphor-icons/react'
import { ArrowCounterClockwiseIcon } from '@phosphor-icons/react/ArrowCounterClockwise'
import { ChatTextIcon } from '@phosphor-icons/react/ChatText'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { ClockIcon } from '@phosphor-icons/react/Clock'
import { FileIcon } from '@phosphor-icons/react/File'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { MoneyIcon } from '@phosphor-icons/react/Money'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { ProhibitIcon } from '@phosphor-icons/react/Prohibit'
import { XCircleIcon } from '@phosphor-icons/react/XCircle'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { type ApprovalAction, type ExpenseClaimStatus, ExpenseClaimStatusLabels } from '#domain/expenses/statuses.ts'
import { labelOf } from '#domain/options.ts'

export const statusIcons: Readonly<Record<ExpenseClaimStatus, Icon>> = {
  draft: NotePencilIcon,
  submitted: ClockIcon,
  under_review: MagnifyingGlassIcon,
  approved: CheckCircleIcon,
  rejected: XCircleIcon,
  reimbursed: MoneyIcon,
  cancelled: ProhibitIcon,
}

export const ExpenseClaimStatusBadge = ({ status }: { status: ExpenseClaimStatus }) => (
  <StateBadge icon={statusIcons[status]}>{labelOf(ExpenseClaimStatusLabels, status)}</StateBadge>
)

export const approvalIcons: Readonly<Record<ApprovalAction, Icon>> = {
  approve: CheckCircleIcon,
  reject: ArrowCounterClockwiseIcon,
  comment: ChatTextIcon,
  reimburse: MoneyIcon,
}

interface ClaimFileProps {
  url: string
  name: string
}

export const ClaimFile = ({ url, name }: ClaimFileProps) => (
  <AttachmentLink
    href={url}
    target="_blank"
    title={name}
    className="focus-ring inline-flex min-w-0 items-center gap-1 rounded-button text-primary text-xs underline-offset-4 hover:underline max-md:min-h-8"
  >
    <FileIcon aria-hidden className="size-3.5 shrink-0" />
    <span className="truncate">{name}</span>
  </AttachmentLink>
)
