/*
 * Lists submitted policy links one page at a time, filtered by status, and lets an administrator
 * accept or reject those still open. The chosen tab and the page number go into
 * useAdminPolicySubmissions, whose result fills the rows. A row decides nothing itself: it reports
 * 'accept' or 'reject', the page stores that together with the ticket, and the stored pair mounts
 * the matching dialog. Closing the dialog clears the pair, which takes the dialog off the screen
 * again.
 */
import { TrayIcon } from '@phosphor-icons/react/Tray'
import { useState } from 'react'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import {
  type PolicySubmission,
  type PolicySubmissionStatus,
  PolicySubmissionStatusLabels,
} from '#domain/legal/regulations/submissions.ts'
import { optionsOf } from '#domain/options.ts'
import { ListFoot } from '../admin-list-pagination.tsx'
import { useListPage } from '../use-list-page.ts'
import { AcceptPolicySubmissionDialog, RejectPolicySubmissionDialog } from './decision-dialogs.tsx'
import { useAdminPolicySubmissions } from './use-policy-submissions.ts'

/**
 * The status tabs come from the label map, and 'all' is appended by hand because it is a choice of
 * the filter and not a status that a ticket can have.
 */
const PolicySubmissionStatusTabs = [
  ...optionsOf(PolicySubmissionStatusLabels),
  { value: 'all', label: '全部' },
] as const
type Status = PolicySubmissionStatus | 'all'

/**
 * Reads the first match only. With an empty dedup_match the title falls back to 已有政策 and the
 * similarity to 0.00. An empty title falls back as well, since || is used for it, while a
 * similarity of 0.9134 is shown as 0.91. The list itself must be an array: destructuring null
 * would throw.
 */
const similarTo = ({ dedup_match: [match] }: PolicySubmission): string =>
  `疑似重复：${match?.title || '已有政策'}（相似度 ${(match?.similarity ?? 0).toFixed(2)}），请复核后选择仍然收录或驳回`

type Decision = 'accept' | 'reject'

interface TicketProps {
  ticket: PolicySubmission
  onDecide: (decision: Decision) => void
}

function Ticket({ ticket, onDecide }: TicketProps) {
  const { status, url, submitted_title: title, note, review_note: answer } = ticket
  // A suspected duplicate counts as open, so it can still be accepted or rejected after the
  // warning. With any other status the row is shown without buttons.
  const isOpen = status === 'pending' || status === 'suspected_duplicate'
  // Without a submitted title, the URL serves as link text and as the name in the buttons' labels,
  // so that buttons of different rows can be told apart by a screen reader.
  const name = title || url
  return (
    <li className="flex flex-wrap items-start gap-3 px-table-cell-x py-3 sm:flex-nowrap">
      <div className="grid min-w-0 flex-1 gap-1 text-sm">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1 text-muted-foreground text-xs">
          <StateBadge>{PolicySubmissionStatusLabels[status]}</StateBadge>
          {ticket.submitter_email} · {momentText(ticket.created_at, 'time', '—')}
        </p>
        <ExternalLink href={url} className="font-medium text-primary wrap-anywhere hover:underline">
          {name}
        </ExternalLink>
        <p className="break-all text-muted-foreground text-xs">{url}</p>
        {note && <p className="whitespace-pre-wrap break-words">推荐理由：{note}</p>}
        {status === 'suspected_duplicate' && <p className="text-warning">{similarTo(ticket)}</p>}
        {status === 'duplicate' && <p className="text-muted-foreground">该链接已在知识库或法规源中，自动标记为重复</p>}
        {answer && <p className="whitespace-pre-wrap break-words text-muted-foreground">审核备注：{answer}</p>}
      </div>
      {isOpen && (
        <div className="flex gap-2 max-sm:w-full max-sm:*:flex-1">
          <Button
            type="button"
            size="sm"
            variant="outline"
            aria-label={`驳回 ${name}`}
            onClick={() => onDecide('reject')}
          >
            驳回
          </Button>
          <Button type="button" size="sm" aria-label={`收录 ${name}`} onClick={() => onDecide('accept')}>
            收录
          </Button>
        </div>
      )}
    </li>
  )
}

export default function AdminPolicySubmissionsPage() {
  const [status, setStatus] = useState<Status>('pending')
  const { page, setPage, fromStart } = useListPage()
  // Holds the ticket itself and not its id, so an open dialog keeps its ticket even if a refetch
  // drops the row from the list. A single value for both fields also means that the two dialogs
  // can't be open together; null means neither is.
  const [decided, setDecided] = useState<{ decision: Decision; ticket: PolicySubmission } | null>(null)
  const list = useAdminPolicySubmissions(status, page)
  const close = () => setDecided(null)
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterTabs
        label="线索状态"
        value={status}
        options={PolicySubmissionStatusTabs}
        onChange={fromStart(setStatus)}
      />
      <Card>
        <CardBar title="线索列表" note={list.data && `共 ${list.data.total} 条`} />
        <ListState list={list} what="政策线索">
          {({ tickets, pagination }) => (
            <>
              {tickets.length === 0 ? (
                <EmptyState variant="bare" icon={TrayIcon} title="暂无线索" />
              ) : (
                <ul className="divide-y">
                  {tickets.map((ticket) => (
                    <Ticket key={ticket.id} ticket={ticket} onDecide={(decision) => setDecided({ decision, ticket })} />
                  ))}
                </ul>
              )}
              <ListFoot list={{ ...pagination, limit: pagination.page_size }} onPageChange={setPage} />
            </>
          )}
        </ListState>
      </Card>
      {decided?.decision === 'accept' && <AcceptPolicySubmissionDialog ticket={decided.ticket} onClose={close} />}
      {decided?.decision === 'reject' && <RejectPolicySubmissionDialog ticket={decided.ticket} onClose={close} />}
    </PageContainer>
  )
}
