/*
 * Shows the legal reminders of a span of days as a card for the phone screen, with a count of
 * those not yet done. The list is fetched here and each row changes its own reminder through the
 * legal feature's mutation. Deadlines are worded by the same urgency helpers as the tax calendar
 * uses.
 */
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useLegalReminders, useUpdateLegalReminderStatus } from '#client/features/legal/index.ts'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ListState } from '#client/ui/list-state.tsx'
import type { Day } from '#domain/dates.ts'
import { type LegalReminder, legalRemindersApi } from '#domain/legal/reminders/api.ts'
import { daysLeftText, dueUrgency } from '#domain/tax/calendar/urgency.ts'
import { DeadlineBadge } from './task-rows.tsx'

/** They come below the tasks, and take no room until there are any. */
export const LegalReminders = ({ range }: { range: { from: Day; to: Day } }) => (
  <ListState list={useLegalReminders(range)} what="法务提醒" loading={false}>
    {(reminders) =>
      reminders.length > 0 && (
        <Card>
          <h2 className="flex min-h-10 items-center justify-between border-b px-3 font-semibold text-base">
            法务提醒
            <span className="font-normal text-muted-foreground text-sm">
              {reminders.filter(({ status }) => status !== 'done').length} 待办
            </span>
          </h2>
          <ul className="divide-y">
            {reminders.map((reminder) => (
              <Reminder key={reminder.id} {...reminder} />
            ))}
          </ul>
        </Card>
      )
    }
  </ListState>
)

/**
 * Every row calls the hook for itself, so a running change disables the button of that row and
 * leaves the others usable.
 */
function Reminder({ id, title, due_date, status }: LegalReminder) {
  // One value of today feeds both the badge and the count of days, so the two cannot disagree
  // around midnight.
  const today = useToday()
  const { may } = usePermissions()
  const change = useUpdateLegalReminderStatus()
  // A done reminder loses its badge and its button but keeps its due date. The change goes one way
  // here: this row offers no reopening.
  const isDone = status === 'done'
  return (
    <li className="flex items-center gap-2 py-2 pr-2 pl-3">
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-2 text-base">
          <span className={cn('truncate', isDone && 'text-muted-foreground line-through')}>{title}</span>
          {!isDone && <DeadlineBadge due={due_date} today={today} />}
        </p>
        <p className="text-muted-foreground text-xs tabular-nums">
          截止：{due_date} （{daysLeftText(dueUrgency(due_date, today).days)}）
        </p>
      </div>
      {!isDone && may(legalRemindersApi.update) && (
        <Button
          type="button"
          variant="ghost"
          className="text-primary"
          disabled={change.isPending}
          onClick={() => change.mutate({ id, status: 'done' })}
        >
          标记完成
        </Button>
      )}
    </li>
  )
}
