/*
 * Draws the phone screen for tax deadlines: a strip of categories, a button that opens the form
 * for a new task, a warning about urgent tasks, and the list with open tasks above finished ones.
 * One range of days, fixed when the screen mounts, feeds the filings, own to-dos, amounts and
 * legal reminders, so they cover the same period. Filings and to-dos are fetched apart and merged,
 * and the chosen category then narrows both the warning and the list. The draft of a new task
 * lives in the screen, so closing the form loses nothing that was typed.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useVisit } from '#client/shell/phone/use-visit.ts'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { type Day, monthOf } from '#domain/dates.ts'
import { mainlandWorkspaceId } from '#domain/jurisdictions/index.ts'
import { legalRemindersApi } from '#domain/legal/reminders/api.ts'
import { taxCalendarApi } from '#domain/tax/calendar/api.ts'
import { amountTextOf, spanAround } from '#domain/tax/calendar/items.ts'
import { type PhoneTask, phoneTasks, type TaskCategory, TaskCategoryTabs, tasksIn } from '#domain/tax/calendar/phone.ts'
import { dueUrgency } from '#domain/tax/calendar/urgency.ts'
import { useComplianceCalendarEvents } from '../compliance-calendar.ts'
import { useTaxCalendarTasks } from '../use-tax-calendar.ts'
import { useUserCustomTasks } from '../use-user-custom-tasks.ts'
import { LegalReminders } from './legal-reminders.tsx'
import { NewTask, useNewTask } from './new-task.tsx'
import { DoneTask, OpenTask } from './task-rows.tsx'

/** Filings and one's own to-dos, the nearest first. */
function useTasks(range: { from: Day; to: Day }) {
  const { may } = usePermissions()
  const company = useWorkspace().currentWorkspace
  // Left undefined without the right to list filings. The filings then count as an empty list
  // below, and the to-dos show without waiting for them.
  const filingsOf = may(taxCalendarApi.tasks) ? mainlandWorkspaceId(company) : undefined
  const filings = useTaxCalendarTasks(filingsOf, range)
  const own = useUserCustomTasks(range)
  // With an id, the data stays undefined until the filings arrive, and that holds back the merged
  // list, so half a list is not shown as if it were whole.
  const known = filingsOf ? filings.data : []
  return {
    data: known && own.data && phoneTasks(known, own.data),
    error: filings.error ?? own.error,
    // Asks again only for the query that failed; for the other one the expression yields its empty
    // error, which Promise.all accepts like any plain value.
    refetch: () => Promise.all([filings, own].map(({ error, refetch }) => error && refetch())),
  }
}

/** What is to be paid with filings, by the id of their task. */
function useAmounts(range: { from: Day; to: Day }): ReadonlyMap<string, string | undefined> {
  // Until the events arrive the map is empty, so tasks are drawn without amounts instead of
  // waiting. If two events share a source_id, the later one wins.
  const { data = [] } = useComplianceCalendarEvents(range)
  return new Map(data.map((item) => [item.source_id, amountTextOf(item)]))
}

/** Whoever comes by a link finds the task that it speaks of, whichever kind was looked at before. */
function useCategory() {
  // The choice is stored with the visit it was made in and counts only while that visit lasts.
  // With 'tax' chosen in visit 3, visit 4 finds no match and reads 'all', without an effect that
  // resets the state.
  const visit = useVisit()
  const [chosen, setChosen] = useState<{ visit: number; category: TaskCategory }>()
  const choose = (category: TaskCategory) => setChosen({ visit, category })
  return [chosen?.visit === visit ? chosen.category : 'all', choose] as const
}

export default function MobileTasks() {
  const { may } = usePermissions()
  const today = useToday()
  // The initializer runs on the first render only, so the range stays put even if today moves into
  // the next month while the screen is open.
  const [range] = useState(() => spanAround(monthOf(today)))
  const [category, setCategory] = useCategory()
  const [isAdding, setAdding] = useState(false)
  // Held here and not in NewTask, which unmounts whenever isAdding turns false. A successful
  // creation closes the form through this callback.
  const draft = useNewTask(() => setAdding(false))
  const tasks = useTasks(range)
  const amounts = useAmounts(range)
  return (
    <PageContainer className="grid max-w-xl grid-cols-1 gap-2.5">
      <div className="flex flex-wrap items-center gap-2 *:first:min-w-52 *:first:flex-1">
        <FilterTabs isStrip label="任务类别" value={category} options={TaskCategoryTabs} onChange={setCategory} />
        <Button type="button" aria-expanded={isAdding} onClick={() => setAdding(!isAdding)}>
          <PlusIcon aria-hidden />
          新建任务
        </Button>
      </div>
      <UrgentNote tasks={tasksIn(category, tasks.data ?? [])} today={today} />
      {isAdding && <NewTask draft={draft} onClose={() => setAdding(false)} />}
      <ListState list={tasks} what="任务" loading={<Skeleton className="h-96" />}>
        {(all) => <TaskList tasks={tasksIn(category, all)} today={today} amounts={amounts} />}
      </ListState>
      {category === 'all' && may(legalRemindersApi.list) && <LegalReminders range={range} />}
    </PageContainer>
  )
}

/**
 * The tasks have already been narrowed to the chosen category by the caller, so counts and the
 * empty message speak of that category alone.
 */
interface TasksProps {
  tasks: readonly PhoneTask[]
  today: Day
}

function UrgentNote({ tasks, today }: TasksProps) {
  // Only pending tasks can be urgent. A finished task that was due yesterday is not counted,
  // however late its date.
  const isUrgent = ({ status, due_date }: PhoneTask) =>
    status === 'pending' && ['urgent', 'overdue'].includes(dueUrgency(due_date, today).band)
  const count = tasks.filter(isUrgent).length
  // Also covers the time before the tasks have loaded, when the caller passes an empty list.
  if (count === 0) return null
  return (
    <div role="status" className="flex items-center gap-3 rounded-card bg-destructive/8 px-3 py-2 text-sm">
      <WarningCircleIcon aria-hidden className="size-5 shrink-0 text-destructive" />
      <p>
        <span className="font-medium text-destructive">{count} 项紧急任务即将到期</span>
        <span className="block text-muted-foreground text-xs">请在截止日期前完成申报</span>
      </p>
    </div>
  )
}

/** News of a deadline names its task, which may be done by now. */
function useNamedTask(): string | undefined {
  const { state } = useLocation()
  // Location state can be null and may hold anything, hence the optional access and the check that
  // the id is a string before it is compared with task ids.
  const named: unknown = state?.highlightTaskId
  return typeof named === 'string' ? named : undefined
}

function TaskList({ tasks, today, amounts }: TasksProps & { amounts: ReturnType<typeof useAmounts> }) {
  const named = useNamedTask()
  // Whatever is not done counts as open, so a status other than 'pending' is still listed here,
  // although the urgent note leaves it out.
  const open = tasks.filter(({ status }) => status !== 'done')
  const done = tasks.filter(({ status }) => status === 'done')
  // Stays undefined until the reader taps the fold. Until then the fold follows the link: if the
  // named task is among the finished ones it starts open, since its row could not scroll into view
  // otherwise. After a tap the reader's choice wins, so a fold closed by hand stays closed.
  const [unfolded, setUnfolded] = useState<boolean>()
  const isUnfolded = unfolded ?? done.some(({ id }) => id === named)
  // This return has to stay below the hooks, which must run in the same order on every render.
  if (tasks.length === 0)
    return (
      <div className="py-14 text-center text-muted-foreground text-sm">
        <p className="text-base text-foreground">暂无任务</p>
        点击右上角 + 创建自定义任务
      </div>
    )
  // Keys join the kind and the id, so a filing and a to-do with the same id remain two rows. The
  // group name on the open list is what the rows in task-rows.tsx look up to line up their right
  // edges, so both must change together.
  return (
    <Card>
      <h2 className="flex min-h-10 items-center border-b px-3 font-semibold text-base tabular-nums">
        待处理 ({open.length})
      </h2>
      <ul className="group/tasks divide-y">
        {open.map((task) => (
          <OpenTask
            key={`${task.taskType} ${task.id}`}
            task={task}
            today={today}
            amount={amounts.get(task.id)}
            isNamed={task.id === named}
          />
        ))}
      </ul>
      {done.length > 0 && (
        <button
          type="button"
          aria-expanded={isUnfolded}
          onClick={() => setUnfolded(!isUnfolded)}
          className="focus-ring flex min-h-12 w-full items-center justify-between border-t px-3 text-muted-foreground text-sm -outline-offset-2"
        >
          已完成 ({done.length})
          <CaretDownIcon aria-hidden className={cn('size-4', isUnfolded && 'rotate-180')} />
        </button>
      )}
      {isUnfolded && (
        <ul className="divide-y border-t">
          {done.map((task) => (
            <DoneTask key={`${task.taskType} ${task.id}`} task={task} isNamed={task.id === named} />
          ))}
        </ul>
      )}
    </Card>
  )
}
