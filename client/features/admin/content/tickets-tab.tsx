/*
 * Lists the tickets that users sent in, filtered by status, and opens one of them in a dialog. The
 * filter shapes the read, and a row's action puts its ticket into state, which mounts the dialog.
 * The right to handle tickets decides between the handling dialog and the one for reading, as well
 * as the label of the action.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { newestOf } from '#client/shell/newest-of.ts'
import { Card } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { Segments } from '#client/ui/segments.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import {
  type HelpTicket,
  helpFeedbackApi,
  TicketCategoryLabels,
  type TicketStatus,
  TicketStatusLabels,
} from '#domain/admin/content/feedback.ts'
import { HelpSiteLabels } from '#domain/admin/content/help.ts'
import { labelOf, optionsOf } from '#domain/options.ts'
import { TicketHandleDialog, TicketView, ticketsFamily } from './ticket-dialogs.tsx'

const columns: Column<HelpTicket>[] = [
  { title: '标题', value: ({ subject }) => subject },
  {
    title: '时间',
    value: ({ created_at: at }) => momentText(at, 'time'),
    isQuiet: true,
    width: 'w-40',
  },
  { title: '地区', value: ({ site_key: site }) => labelOf(HelpSiteLabels, site), width: 'w-20', isWideOnly: true },
  { title: '用户', value: ({ user_email: email }) => email || '—', width: 'w-44', isWideOnly: true },
  { title: '类型', value: ({ category }) => labelOf(TicketCategoryLabels, category), width: 'w-24' },
  {
    title: '状态',
    value: ({ status }) => labelOf(TicketStatusLabels, status),
    show: ({ status }) => <StateBadge>{labelOf(TicketStatusLabels, status)}</StateBadge>,
    width: 'w-20',
  },
  {
    title: '已回复',
    // The tick stands for any reply that is not empty; null and '' both give the dash.
    value: ({ admin_reply: reply }) => (reply ? '✓' : '—'),
    show: ({ admin_reply: reply }) => (reply ? <CheckIcon aria-label="✓" className="text-success" /> : '—'),
    width: 'w-18',
  },
]

/**
 * 'all' is no ticket status, so it is put in front of those that are. The const assertion keeps it
 * a literal; as a plain string it would not fit Filter.
 */
const filters = [{ value: 'all', label: '全部状态' }, ...optionsOf(TicketStatusLabels)] as const
type Filter = 'all' | TicketStatus

export function TicketsTab() {
  const mayHandle = usePermissions().may(helpFeedbackApi.handleTicket)
  const [status, setStatus] = useState<Filter>('all')
  // Holds the ticket as it was when clicked; null means that no dialog is open.
  const [opened, setOpened] = useState<HelpTicket | null>(null)
  // Choosing 'all' sends no status at all, while any other choice goes out as it stands and
  // becomes part of the query.
  const list = useRead(ticketsFamily, helpFeedbackApi.tickets, { query: status === 'all' ? {} : { status } })
  // Both dialogs take a ticket and onClose, so either fits below. The capital letter is needed for
  // JSX to treat the variable as a component.
  const Opened = mayHandle ? TicketHandleDialog : TicketView
  // The dialog depends on `opened` and not on the list, so it stays up even if the ticket drops
  // out of the filtered rows, for instance after its status changed. newestOf gets the current
  // rows together with the clicked ticket, as the rows may have been read again since; they are
  // undefined while there is no data.
  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <p className="text-muted-foreground text-sm">用户提交的反馈、缺陷报告与功能建议</p>
        <Segments label="状态" value={status} options={filters} onChange={setStatus} className="w-full md:w-96" />
      </div>
      <Card>
        <DataTable
          label="用户反馈工单"
          what="反馈"
          list={{ ...list, data: list.data && (list.data.tickets ?? []) }}
          columns={columns}
          keyOf={({ id }) => id}
          actions={(ticket) => (
            <RowActs of={ticket.subject} next={{ label: mayHandle ? '处理' : '查看', run: () => setOpened(ticket) }} />
          )}
          actionsWidth="w-18"
          empty="暂无反馈"
        />
      </Card>
      {opened && <Opened ticket={newestOf(list.data?.tickets, opened)} onClose={() => setOpened(null)} />}
    </div>
  )
}
