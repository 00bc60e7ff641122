/*
 * Lists the items in two sections, open ones before done ones, each row opening its details and
 * offering the one status change allowed for it. Whether a change is allowed, running or carried
 * out is left to the Marking object that the parent passes down. With no items at all, a text
 * chosen by the parent explains why. The mark button is exported, so that other views offer the
 * same change under the same conditions.
 */
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { useNavigate } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import type { Day } from '#domain/dates.ts'
import type { ComplianceCalendarEvent } from '#domain/tax/calendar/api.ts'
import { amountTextOf, doneWordOf, isComplianceItemDone, SourceLabels } from '#domain/tax/calendar/items.ts'
import { daysLeftText, dueUrgency } from '#domain/tax/calendar/urgency.ts'
import type { Marking } from './compliance-calendar.ts'

interface ComplianceTaskListProps {
  items: readonly ComplianceCalendarEvent[]
  marking: Marking
  /**
   * Only read when items is empty, so the parent may pass a reason at any time.
   */
  emptyBecause: keyof typeof emptyTexts
  onOpenDay: (date: Day, items: readonly ComplianceCalendarEvent[]) => void
}

/**
 * Each entry is a title and a description. The undefined keeps the first one a pair like the rest,
 * and "as const" keeps them tuples, so that taking them apart gives exact types.
 */
const emptyTexts = {
  beginning: ['正在初始化默认税种…', undefined],
  choices: ['还没有报税任务', '前往税务设置启用适用税种'],
  filter: ['当前类别下没有事项', '选择“全部”查看其他事项'],
  nothing: ['还没有待办事项', '点击“新建事项”添加需要按时完成的事项'],
} as const

export function ComplianceTaskList({ items, marking, emptyBecause, onOpenDay }: ComplianceTaskListProps) {
  const navigate = useNavigate()
  const done = items.filter(isComplianceItemDone)
  const open = items.filter((item) => !isComplianceItemDone(item))
  // Sections without rows are dropped, so no heading stands over an empty list, and zero sections
  // means there are no items whatever. That is the condition for the empty state below.
  const sections = [
    { title: '待办', rows: open, className: '' },
    { title: '已完成', rows: done, className: 'opacity-70' },
  ].filter(({ rows }) => rows.length > 0)
  // These names belong to the empty state; inside the section loop, title is the section's own.
  const [title, description] = emptyTexts[emptyBecause]
  return (
    <Card className="@container">
      <CardBar title={<h3>{`待办 (${open.length}) · 已完成 (${done.length})`}</h3>} />
      {sections.length === 0 && (
        <EmptyState
          variant="bare"
          icon={CalendarCheckIcon}
          title={title}
          description={description}
          action={
            emptyBecause === 'choices'
              ? { label: '去设置税种', onClick: () => void navigate('/settings/workspace/tax-calendar') }
              : undefined
          }
        />
      )}
      {sections.map(({ title, rows, className }) => (
        <section key={title} aria-label={title} className={className}>
          <h4 className="border-b bg-sidebar px-table-cell-x py-1.5 text-muted-foreground text-xs">{title}</h4>
          <ul>
            {rows.map((item) => (
              <ItemRow key={item.id} item={item} marking={marking} onOpen={() => onOpenDay(item.due_date, [item])} />
            ))}
          </ul>
        </section>
      ))}
    </Card>
  )
}

interface ItemRowProps {
  item: ComplianceCalendarEvent
  marking: Marking
  onOpen: () => void
}

function ItemRow({ item, marking, onOpen }: ItemRowProps) {
  // The band's label appears once: as a badge while the date is near or past, or as plain text on
  // the second line when the band is "later". The count of days left is added only for items not
  // yet done.
  const { days, band, label } = dueUrgency(item.due_date, useToday())
  const isDone = isComplianceItemDone(item)
  const source = SourceLabels[item.source_type]
  const amount = amountTextOf(item)
  return (
    <li className="flex items-center gap-3 border-b px-table-cell-x py-1.5 last:border-b-0">
      <button type="button" className="focus-ring grid min-w-0 flex-1 gap-0.5 rounded-sm text-left" onClick={onOpen}>
        <span className="flex flex-wrap items-center gap-x-2 gap-y-1 text-sm">
          <span className={cn('font-medium', isDone && 'line-through')}>{item.title}</span>
          <RiskBadge item={item} />
          {band !== 'later' && <StateBadge>{label}</StateBadge>}
          {isDone && <StateBadge icon={CheckCircleIcon}>{doneWordOf(item)}</StateBadge>}
        </span>
        <span className="text-muted-foreground text-xs tabular-nums">
          {source} · 截止：{item.due_date}
          {!isDone && `（${daysLeftText(days)}）`}
          {band === 'later' && label}
          {amount && ` · ${amount}`}
        </span>
      </button>
      <MarkButton item={item} marking={marking} />
    </li>
  )
}

/**
 * An overdue risk gets its own words and any other risk state the second badge. An item without a
 * risk yields undefined, which renders nothing.
 */
const RiskBadge = ({ item: { risk } }: { item: ComplianceCalendarEvent }) => {
  if (risk?.state === 'overdue') return <StateBadge>合同逾期</StateBadge>
  return risk && <StateBadge>待补证</StateBadge>
}

/**
 * Offers at most one direction. Marking done is tried first, then reopening, and an item that
 * permits neither gets no button.
 */
export function MarkButton({ item, marking }: { item: ComplianceCalendarEvent; marking: Marking }) {
  const isOpen = marking.mayMark(item)
  if (!isOpen && !marking.mayReopen(item)) return null
  const label = isOpen ? `标记${doneWordOf(item)}` : '重新打开'
  // The button rests while its source is still saving. This matters most for custom tasks, which
  // are toggled by id alone: a second request would undo the first.
  return (
    <RowAction
      isNext={isOpen}
      aria-label={`${label} ${item.title}`}
      disabled={marking.isMarking(item)}
      onClick={() => marking.mark(item, isOpen ? 'done' : 'pending')}
    >
      {label}
    </RowAction>
  )
}
