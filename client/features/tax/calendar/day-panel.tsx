/*
 * Shows the details of chosen items in a side sheet: source, amount, state, instructions and the
 * actions open to the user. The parent keeps the choice as a date with ids and passes the current
 * items separately; the two are joined on each render. A change made through the mark button
 * therefore shows up in the open sheet as soon as the items are updated.
 */
import { useNavigate } from 'react-router'
import { hasPage } from '#client/shell/pages.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import type { Day } from '#domain/dates.ts'
import type { ComplianceCalendarEvent } from '#domain/tax/calendar/api.ts'
import { amountTextOf, doneWordOf, isComplianceItemDone, SourceLabels } from '#domain/tax/calendar/items.ts'
import type { Marking } from './compliance-calendar.ts'
import { MarkButton } from './compliance-task-list.tsx'

export interface OpenDay {
  date: Day
  /**
   * Ids of the calendar events themselves, not the source_id by which items are marked.
   */
  ids: readonly string[]
}

interface DayPanelProps {
  day: OpenDay
  /** All that are known, so that a marked one is shown as it stands now. */
  items: readonly ComplianceCalendarEvent[]
  marking: Marking
  /**
   * The sheet is open for as long as this component is rendered, so the parent has to stop
   * rendering it when this is called.
   */
  onClose: () => void
}

export function DayPanel({ day, items, marking, onClose }: DayPanelProps) {
  // The order is that of items, not of the ids. An id no longer found among them is passed over,
  // and the count in the header falls with it.
  const shown = items.filter(({ id }) => day.ids.includes(id))
  return (
    <Sheet open onOpenChange={onClose}>
      <SheetContent className="w-full sm:max-w-md">
        <SheetHeader>
          <SheetTitle>{day.date} 合规事项</SheetTitle>
          <SheetDescription>共 {shown.length} 项来源事项</SheetDescription>
        </SheetHeader>
        <ul className="grid gap-3">
          {shown.map((item) => (
            <li key={item.id} className="grid gap-2.5 rounded-card border p-3">
              <ItemDetails item={item} marking={marking} />
            </li>
          ))}
        </ul>
      </SheetContent>
    </Sheet>
  )
}

function ItemDetails({ item, marking }: { item: ComplianceCalendarEvent; marking: Marking }) {
  const navigate = useNavigate()
  const source = SourceLabels[item.source_type]
  const amount = amountTextOf(item)
  // useMarking refuses this source type, so instead of a mark button the item gets a way to its
  // own page, provided the client has a page for the link. When neither button is rendered, the
  // row holding them is empty and hides itself.
  const isContract = item.source_type === 'contract_obligation'
  return (
    <>
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <h3 className="break-words font-semibold text-sm">{item.title}</h3>
          <p className="text-muted-foreground text-xs tabular-nums">
            {source}
            {amount && ` · ${amount}`}
          </p>
        </div>
        <div className="flex shrink-0 gap-1.5">
          {isComplianceItemDone(item) ? (
            <StateBadge>{doneWordOf(item)}</StateBadge>
          ) : (
            <>
              <ToneBadge>{source}</ToneBadge>
              {item.risk?.state === 'overdue' ? <StateBadge>合同逾期</StateBadge> : <ToneBadge>待办</ToneBadge>}
            </>
          )}
        </div>
      </div>
      <Told title="操作指引" text={item.rule_instructions} />
      <Told title="所需资料" text={item.rule_required_docs} />
      <div className="flex justify-end empty:hidden">
        <MarkButton item={item} marking={marking} />
        {isContract && hasPage(item.deep_link) && (
          <Button type="button" variant="outline" size="sm" onClick={() => void navigate(item.deep_link)}>
            查看合同义务
          </Button>
        )}
      </div>
    </>
  )
}

/**
 * A missing or empty text leaves out the heading too. Line breaks within the text are kept as
 * written.
 */
const Told = ({ title, text }: { title: string; text: string | undefined }) =>
  text && (
    <section className="rounded-alert bg-muted/60 px-3 py-2 text-sm">
      <h4 className="mb-0.5 text-muted-foreground text-xs">{title}</h4>
      <p className="whitespace-pre-line break-words">{text}</p>
    </section>
  )
