import type { Icon } from '@phosphor-icons/react'
import { ArrowCounterClockwiseIcon } from '@phosphor-icons/react/ArrowCounterClockwise'
import { BankIcon } from '@phosphor-icons/react/Bank'
import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { ListChecksIcon } from '@phosphor-icons/react/ListChecks'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { useState } from 'react'
import { Link } from 'react-router'
import { CachePolicies } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useCurrentOpenPeriod } from '#client/features/period/index.ts'
import { useFinanceDataQuality } from '#client/features/period-end/index.ts'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { type Todo, type TodoKind, todosOf } from '#domain/dashboard/todos.ts'
import { addDays } from '#domain/dates.ts'
import { useDashboardKpiData } from '../figures/figures.ts'
import { useDueItems } from '../notices/due-items.ts'
import { useTogether } from '../together.tsx'

const icons: Readonly<Record<TodoKind, Icon>> = {
  pending_entries: ReceiptIcon,
  historical_entries: ArrowCounterClockwiseIcon,
  unmatched_bank: BankIcon,
  finance_checks: ListChecksIcon,
  tax: PercentIcon,
  month_end: CalendarDotsIcon,
}

/** Asks for the counts alone. */
const useVoucherCounts = (days: { start_date?: string; end_date?: string }, enabled: boolean) =>
  useRead(
    'journal-entries',
    journalEntriesApi.list,
    { query: { ...days, page_size: 0 } },
    { ...CachePolicies.SHORT, enabled, refetchOnWindowFocus: true },
  )

function useTodos(): { todos: Todo[]; isPending: boolean } {
  const today = useToday()
  const open = useCurrentOpenPeriod(useWorkspaceId())
  // Null stands for two cases, not known yet and no period open. The reads below tell them apart
  // by open.isPending where it matters.
  const period = open.data ?? null
  // Held back until the period is settled; otherwise it would ask without dates first and with
  // them right after. If no period is open, the empty object sets no limit of dates.
  const waiting = useVoucherCounts(
    period ? { start_date: period.start_date, end_date: period.end_date } : {},
    !open.isPending,
  )
  // Ends on the day before the period: one that starts on 2025-03-01 gives 2025-02-28. Today as a
  // fallback only keeps the argument valid, as without a period the read is switched off.
  const earlier = useVoucherCounts({ end_date: addDays(period?.start_date ?? today, -1) }, period !== null)
  const kpis = useDashboardKpiData()
  const quality = useFinanceDataQuality()
  const due = useDueItems()
  // Inputs without an answer go in as undefined, so the list may be incomplete until isPending
  // turns false.
  const todos = todosOf({
    today,
    period,
    waiting: waiting.data?.status_counts,
    earlier: earlier.data?.status_counts,
    kpis: kpis.data,
    quality: quality.data,
    filings: due.filings,
  })
  // The read of earlier vouchers may stay switched off for good, so isLoading is used for it;
  // isPending would then never end. The open period needs no mention of its own, because the
  // waiting count can't be answered before it is settled.
  const isPending = waiting.isPending || earlier.isLoading || kpis.isPending || quality.isPending || due.isPending
  return { todos, isPending }
}

/** The work that is due now, each a click away from where it gets done. */
export function TodayTodos() {
  const { todos, isPending } = useTodos()
  const areAllThere = useTogether(isPending)
  return areAllThere && todos.length > 0 && <TodoCard todos={todos} />
}

/** Alone in its row it stands in two columns. */
function TodoCard({ todos }: { todos: readonly Todo[] }) {
  // Decided once: the cards beside it mustn't change places when something gets done.
  const [isLow] = useState(todos.length <= 2)
  const visitor = useNavContext()
  return (
    <Card data-low={isLow ? '' : undefined} className="@container flex flex-col">
      <CardBar title="今天要做什么" className="pr-3">
        <ToneBadge tone="warning" className="ml-auto">
          {todos.length} 项待处理
        </ToneBadge>
      </CardBar>
      <ul className="flex flex-1 flex-col @min-4xl:grid @min-4xl:grid-cols-2 @min-4xl:content-start">
        {todos.map((todo) => (
          <li
            key={todo.id}
            className="-mb-px grid min-h-9.25 flex-auto border-b md:max-h-16 @min-4xl:odd:not-last:border-r @min-4xl:last:odd:col-span-2"
          >
            <TodoRow todo={todo} isOpen={canOpen(todo.href, visitor)} />
          </li>
        ))}
      </ul>
    </Card>
  )
}

function TodoRow({ todo: { kind, label, href, urgent }, isOpen }: { todo: Todo; isOpen: boolean }) {
  const TodoIcon = icons[kind]
  const content = (
    <>
      <TodoIcon
        aria-hidden
        weight="duotone"
        className={cn('size-icon shrink-0', urgent ? 'text-destructive' : 'text-warning')}
      />
      <span className={cn('flex min-w-0 flex-1', urgent && 'font-semibold text-destructive')}>
        <TodoLabel label={label} />
      </span>
    </>
  )
  const look = 'flex items-center gap-2.5 px-table-cell-x py-0.5 text-sm leading-5 max-md:min-h-11'
  // A member who may not open the page still sees that the work is due, but as plain text without
  // the call to act.
  if (!isOpen) return <div className={look}>{content}</div>
  return (
    <Link to={href} className={cn('focus-ring -outline-offset-2 hover:bg-accent/60', look)}>
      {content}
      <span className="shrink-0 text-primary">去处理</span>
    </Link>
  )
}

/** What is said in brackets steps back, so that a column of labels reads at a glance. */
function TodoLabel({ label }: { label: string }) {
  // Splits only a label that ends in a full-width bracket: '申报（3 天）' gives the name '申报' and the
  // details '（3 天）'. The lazy first group stops at the first opening bracket, so of '甲（乙）（丙）' both
  // brackets land in the details. Without a match the empty array leaves name to its default, the
  // whole label, and details undefined.
  const [, name = label, details] = /^(.*?)(（.*）)$/.exec(label) ?? []
  return (
    <span className="min-w-0 flex-1">
      {name}
      {details && <span className="text-muted-foreground text-xs max-md:-ml-1.5 max-md:block">{details}</span>}
    </span>
  )
}
