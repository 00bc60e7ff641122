/*
 * Provides the two dialogs for a help ticket: one to set its status and reply, one just to read
 * it. Both take the same props and show the same ticket text, so a caller can swap one for the
 * other. The handling dialog turns a blank reply into undefined before it saves, then has the
 * ticket list refreshed.
 */
import { z } from 'zod'
import { useWrite } from '#client/core/query/use-write.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { ChoiceField, LongTextField } from '#client/ui/form-fields.tsx'
import { momentText } from '#client/ui/moment.tsx'
import {
  type HelpTicket,
  helpFeedbackApi,
  TicketCategoryLabels,
  TicketHandling,
  TicketStatusLabels,
} from '#domain/admin/content/feedback.ts'
import { labelOf, optionsOf } from '#domain/options.ts'

/**
 * Exported so that the list is read under the very key that a save refreshes; with two different
 * names the table would keep its old rows.
 */
export const ticketsFamily = 'admin-help-tickets'

interface TicketProps {
  ticket: HelpTicket
  onClose: () => void
}

/**
 * The || also catches an empty address, which then reads as an unknown user. The contact address
 * gets a line of its own, and none when it is blank.
 */
const TicketText = ({ ticket }: Pick<TicketProps, 'ticket'>) => (
  <div className="col-span-full grid gap-2">
    <p className="flex flex-wrap items-center gap-2 text-muted-foreground text-xs">
      <ToneBadge>{labelOf(TicketCategoryLabels, ticket.category)}</ToneBadge>
      来自 {ticket.user_email || '未知用户'} · {momentText(ticket.created_at, 'time')}
    </p>
    <h3 className="break-words font-semibold text-base">{ticket.subject}</h3>
    <p className="max-h-64 overflow-y-auto whitespace-pre-wrap break-words rounded-card bg-muted p-3 text-sm">
      {ticket.description}
    </p>
    {ticket.contact_email && <p className="text-sm">联系邮箱：{ticket.contact_email}</p>}
  </div>
)

/** An empty reply is left out, and the one that stands stays. */
const Typed = TicketHandling.extend({
  admin_reply: z
    .string()
    .max(10_000, '回复最多10000个字符')
    .transform((text) => text.trim() || undefined),
})

export function TicketHandleDialog({ ticket, onClose }: TicketProps) {
  const handling = useWrite(helpFeedbackApi.handleTicket, {
    action: '处理反馈',
    done: '已保存',
    refreshes: [ticketsFamily],
  })
  // Either address is enough. This only picks the hint below the reply and does not change what is
  // sent.
  const hasAddress = ticket.contact_email || ticket.user_email
  // The reply stored so far is the starting text, so an untouched form sends it again along with
  // the status. A reply of ' 好的 ' goes out as '好的', one of spaces as undefined. The length limit
  // runs before the trim and so counts the outer spaces too.
  return (
    <FormDialog
      title="处理反馈"
      schema={Typed}
      start={{ status: ticket.status, admin_reply: ticket.admin_reply ?? '' }}
      isShared
      save={(body) => handling.mutateAsync({ params: { id: ticket.id }, body: { ...body, seen: ticket } })}
      action="保存"
      busy="保存中…"
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <TicketText ticket={ticket} />
          <ChoiceField control={control} name="status" label="状态" options={optionsOf(TicketStatusLabels)} />
          <LongTextField
            control={control}
            name="admin_reply"
            label="客服回复"
            rows={5}
            placeholder="回复用户的内容（可选，留空只更新状态）"
            hint={hasAddress ? '保存后，新的回复会通过邮件发给用户' : '用户没有留下邮箱，回复只保存在这里'}
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}

/** For those who may only read. */
export const TicketView = ({ ticket, onClose }: TicketProps) => (
  <Dialog open onOpenChange={onClose}>
    <DialogContent aria-describedby={undefined}>
      <DialogHeader>
        <DialogTitle>查看反馈</DialogTitle>
      </DialogHeader>
      <TicketText ticket={ticket} />
      {ticket.admin_reply && <p className="whitespace-pre-wrap text-sm">客服回复：{ticket.admin_reply}</p>}
    </DialogContent>
  </Dialog>
)
