/*
 * Lists the reminders of one contract, those still to be sent before those already sent, and lets
 * permitted members generate or cancel them. The list is read under one query family, and both
 * writes name that family for refreshing, so the panel changes no list of its own after a write.
 * Rows are drawn by functions passed to a shared group, which supplies the heading, the count and
 * the frame.
 */
import { ArrowsClockwiseIcon } from '@phosphor-icons/react/ArrowsClockwise'
import { BellIcon } from '@phosphor-icons/react/Bell'
import { BellRingingIcon } from '@phosphor-icons/react/BellRinging'
import { XIcon } from '@phosphor-icons/react/X'
import type { ReactNode } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { type ContractReminder, contractRemindersApi } from '#domain/legal/reminders/api.ts'
import { reminderHint } from '#domain/legal/reminders/hint.ts'

/**
 * Shared by the read and by both writes. If they differed, a generated or cancelled reminder
 * wouldn't show up in the list.
 */
const family = 'contract-reminders'

const dayOf = ({ remind_at }: ContractReminder): string => momentText(remind_at, 'dayOfYear')

/**
 * Takes the array out of the response and passes the rest of the query on, so that ListState gets
 * the reminders themselves. Until there is a response, data stays undefined, which is not the same
 * as an empty list.
 */
const useContractReminders = (contractId: string) => {
  const asked = { query: { contract_id: contractId } }
  const { data, ...query } = useRead(family, contractRemindersApi.list, asked)
  return { ...query, data: data?.reminders }
}

const useAutoGenerate = () =>
  useWrite(contractRemindersApi.autoGenerate, { action: '生成提醒', done: '提醒已自动生成', refreshes: [family] })

const useCancel = () => useWrite(contractRemindersApi.cancel, { action: '取消提醒', refreshes: [family] })

/** When people hear of a contract's end and of its payments. */
export function ContractRemindersPanel({ contractId }: { contractId: string; contractTitle: string }) {
  const { may } = usePermissions()
  const reminders = useContractReminders(contractId)
  // The button asks for reminders 30 and 7 days ahead and on the day itself, and is disabled while
  // the request runs, so a second click can't start another.
  const generating = useAutoGenerate()
  return (
    <section className="grid gap-2">
      <div className="flex min-h-button-small items-center justify-between">
        <h3 className="text-muted-foreground text-xs">到期提醒</h3>
        {may(contractRemindersApi.autoGenerate) && (
          <Button
            type="button"
            variant="ghost"
            size="sm"
            disabled={generating.isPending}
            onClick={() => generating.mutate({ body: { contract_id: contractId, days_before: [30, 7, 0] } })}
          >
            <ArrowsClockwiseIcon aria-hidden className={cn(generating.isPending && 'animate-spin')} />
            自动生成
          </Button>
        )}
      </div>
      <ListState list={reminders} what="提醒">
        {(all) => (all.length > 0 ? <Reminders all={all} /> : <NoReminders />)}
      </ListState>
    </section>
  )
}

const NoReminders = () => (
  <div className="grid justify-items-center gap-1 rounded-card border border-dashed py-8 text-center">
    <BellIcon aria-hidden className="size-6 text-muted-foreground" />
    <p className="text-sm">暂无提醒</p>
    <p className="text-muted-foreground text-xs">点击「自动生成」创建到期提醒</p>
  </div>
)

function Reminders({ all }: { all: readonly ContractReminder[] }) {
  const today = useToday()
  // One mutation serves all rows. isPendingOn takes a reminder's id, so cancelling one disables
  // its button and leaves the others usable.
  const cancelling = useCancel()
  const mayCancel = usePermissions().may(contractRemindersApi.cancel)
  // Both lists come from the same array and keep its order. A reminder with any other status
  // appears in neither.
  const [pending, sent] = (['pending', 'sent'] as const).map((wanted) => all.filter(({ status }) => status === wanted))
  return (
    <>
      <Group title="待发送" reminders={pending}>
        {(reminder) => {
          // Gives the words beside the date, and whether the day is near enough for the warning
          // colour.
          const { text, isNear } = reminderHint(reminder.remind_at, today, new Date())
          return (
            <li key={reminder.id} className="flex min-h-11 items-center gap-3 py-1 pr-1 pl-3">
              <BellRingingIcon aria-hidden className="size-icon shrink-0 text-warning" />
              <span className="min-w-0 flex-1">
                <span className="block truncate">{titleOf(reminder)}</span>
                <span className={cn('block text-xs tabular-nums', isNear ? 'text-warning' : 'text-muted-foreground')}>
                  {dayOf(reminder)} · {text}
                </span>
              </span>
              {mayCancel && (
                <RowAction
                  icon={XIcon}
                  title="取消提醒"
                  aria-label="取消提醒"
                  disabled={cancelling.isPendingOn(reminder.id)}
                  onClick={() => cancelling.mutate({ params: { id: reminder.id } })}
                />
              )}
            </li>
          )
        }}
      </Group>
      <Group title="已发送" reminders={sent} className="text-muted-foreground">
        {(reminder) => (
          <li key={reminder.id} className="flex min-h-9 items-center gap-3 px-3">
            <BellIcon aria-hidden className="size-icon shrink-0" />
            <span className="truncate tabular-nums">
              {titleOf(reminder)} · {dayOf(reminder)}
            </span>
          </li>
        )}
      </Group>
    </>
  )
}

/**
 * Compares with null and not for truth, because 0 is a real value: it reads 提前 0 天. A reminder
 * without a number of days is named by its date and what it is about, and filter(Boolean) drops an
 * empty part so that no stray blank remains.
 */
const titleOf = (reminder: ContractReminder): string =>
  reminder.days_before === null
    ? [dayOf(reminder), reminder.about].filter(Boolean).join(' ')
    : `提前 ${reminder.days_before} 天`

/**
 * The function in children draws a whole row and has to set the key on it, since the group adds
 * none. Undefined reminders count as an empty list.
 */
interface GroupProps {
  title: string
  reminders: readonly ContractReminder[] | undefined
  className?: string
  children: (reminder: ContractReminder) => ReactNode
}

/**
 * An empty group yields false, for which React draws nothing, so no heading with a count of 0
 * appears.
 */
const Group = ({ title, reminders = [], className, children }: GroupProps) =>
  reminders.length > 0 && (
    <div className={className}>
      <h4 className="mb-1 font-medium text-xs">
        {title}（{reminders.length}）
      </h4>
      <ul className="divide-y rounded-control-web border text-sm">{reminders.map(children)}</ul>
    </div>
  )
