/*
 * Draws the rows of the phone's task list: open tasks that can be finished or deleted, and
 * finished ones as struck-through lines. Filings and custom tasks share the same rows, and
 * taskType decides which fields give the title and note, which write finishes the task and whether
 * it can be deleted. The row that a link names scrolls into view and carries aria-current, from
 * which it also gets its tint.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useEffect, useRef } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { momentText } from '#client/ui/moment.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import type { Day } from '#domain/dates.ts'
import { taxCalendarApi } from '#domain/tax/calendar/api.ts'
import type { PhoneTask } from '#domain/tax/calendar/phone.ts'
import { daysLeftText, dueUrgency } from '#domain/tax/calendar/urgency.ts'
import { useUpdateTaxCalendarTaskStatus } from '../use-tax-calendar.ts'
import { useDeleteUserCustomTask, useToggleUserCustomTask } from '../use-user-custom-tasks.ts'

const titleOf = (task: PhoneTask) => (task.taskType === 'tax' ? task.rule_display_name : task.title)
/**
 * Uses || and not ??, so that an empty description also falls back to the general label.
 */
const noteOf = (task: PhoneTask) => (task.taskType === 'tax' ? task.period_label : task.description || '自定义任务')

export const DeadlineBadge = ({ due, today }: { due: Day; today: Day }) => (
  <StateBadge>{dueUrgency(due, today).label}</StateBadge>
)

/** Brings the task that news speak of into view. */
function useShownRow(isNamed: boolean) {
  const row = useRef<HTMLLIElement>(null)
  // Runs after mounting and when isNamed changes, not on each render, so a reader who has scrolled
  // away is not pulled back by an update of the list.
  useEffect(() => {
    if (isNamed) row.current?.scrollIntoView({ block: 'center' })
  }, [isNamed])
  // False becomes undefined so that React leaves the attribute out. Written as "false" it would
  // still be present, and the tint would fall on every row.
  return { ref: row, 'aria-current': isNamed || undefined }
}

/**
 * Matches the presence of aria-current, whatever its value.
 */
const namedLook = 'aria-[current]:bg-primary/6'

interface OpenTaskProps {
  task: PhoneTask
  today: Day
  amount: string | undefined
  isNamed: boolean
}

export function OpenTask({ task, today, amount, isNamed }: OpenTaskProps) {
  const filing = useUpdateTaxCalendarTaskStatus()
  const own = useToggleUserCustomTask()
  const removal = useDeleteUserCustomTask()
  const { id, due_date, taskType } = task
  const { may } = usePermissions()
  // One's own tasks need no right to be finished; a filing needs the right to update tasks.
  // Without it a narrow spacer takes the place of the button.
  const mayFinish = taskType === 'custom' || may(taxCalendarApi.updateTask)
  const { days } = dueUrgency(due_date, today)
  const title = titleOf(task)
  // A filing is told its new status, while a custom task is sent by id alone, without a target
  // state. The button is disabled while either write is pending, so a second tap cannot send the
  // same task again.
  const finish = () => (taskType === 'tax' ? filing.mutate({ id, status: 'done' }) : own.mutate(id))
  // A filing has no delete button, so once any row in the list is marked data-own, filings get
  // wider padding on the right to keep the deadlines in one column. The mark is left out, not set
  // to false, because its mere presence triggers that padding. Days left are coloured by two
  // tests: 5 stays muted, 2 turns to warning, and -1 passes both, with the destructive class given
  // last.
  return (
    <li
      {...useShownRow(isNamed)}
      data-own={taskType === 'custom' || undefined}
      className={cn('flex min-h-18 items-center py-1 pr-1', namedLook)}
    >
      {mayFinish ? (
        <button
          type="button"
          aria-label={`完成 ${title}`}
          disabled={filing.isPending || own.isPending}
          onClick={finish}
          className="focus-ring group flex size-12 shrink-0 items-center justify-center rounded-full"
        >
          <span className="flex size-6 items-center justify-center rounded-full border-2 border-input/70 text-transparent group-active:text-success">
            <CheckIcon aria-hidden weight="bold" className="size-3.5" />
          </span>
        </button>
      ) : (
        <span className="w-3" />
      )}
      <div className="grid min-w-0 flex-1 grid-cols-1 gap-0.5">
        <p className="line-clamp-2 break-words text-base leading-5">{title}</p>
        <p className="flex flex-wrap items-center gap-x-2 text-muted-foreground text-xs tabular-nums">
          <span className="min-w-0 truncate">{noteOf(task)}</span>
          <span className="whitespace-nowrap">截止：{momentText(due_date, 'day')}</span>
          {amount && <span className="whitespace-nowrap">{amount}</span>}
        </p>
      </div>
      <div
        className={cn(
          'grid shrink-0 justify-items-end gap-0.5 pl-2',
          taskType === 'tax' && 'pr-2 group-has-data-own/tasks:pr-11',
        )}
      >
        <span
          className={cn(
            'text-muted-foreground text-sm tabular-nums',
            days <= 3 && 'font-medium text-warning',
            days < 0 && 'text-destructive',
          )}
        >
          {daysLeftText(days)}
        </span>
        <DeadlineBadge due={due_date} today={today} />
      </div>
      {taskType === 'custom' && (
        <Button
          type="button"
          variant="ghost"
          size="icon"
          aria-label={`删除 ${title}`}
          className="text-muted-foreground"
          disabled={removal.isPending}
          onClick={() => removal.mutate({ params: { id } })}
        >
          <TrashIcon aria-hidden />
        </Button>
      )}
    </li>
  )
}

/**
 * Offers no way to reopen or delete the task, and needs neither today nor an amount because a
 * finished task shows no deadline.
 */
export const DoneTask = ({ task, isNamed }: Omit<OpenTaskProps, 'today' | 'amount'>) => (
  <li {...useShownRow(isNamed)} className={cn('flex min-h-14 items-center gap-3 px-3 py-2 opacity-70', namedLook)}>
    <CheckIcon aria-hidden weight="bold" className="size-4 shrink-0 text-success" />
    <div className="min-w-0">
      <p className="truncate text-base line-through">{titleOf(task)}</p>
      <p className="truncate text-muted-foreground text-xs">{noteOf(task)}</p>
    </div>
  </li>
)
