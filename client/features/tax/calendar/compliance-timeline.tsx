/*
 * Lays the items out as bars over a row of days, one line per item, and reports a pressed item to
 * the parent. The placing is computed by timelineOf from the items and the first day; the
 * component only turns its numbers into a grid. The column of names stays in view while the days
 * scroll sideways. Nothing can be marked here, so no Marking object is taken.
 */
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Day, monthNumberOf } from '#domain/dates.ts'
import type { ComplianceCalendarEvent } from '#domain/tax/calendar/api.ts'
import { doneWordOf, isComplianceItemDone, SourceLabels, timelineOf } from '#domain/tax/calendar/items.ts'

/**
 * Looked up by the item's category. The key type is any string, so a category without an entry
 * compiles and gives undefined, and its bar is drawn with a border but no fill.
 */
const colours: Readonly<Record<string, string>> = {
  tax: 'bg-primary',
  compliance: 'bg-info',
  legal: 'bg-secondary',
  contract: 'bg-warning',
  custom: 'bg-info',
}

interface ComplianceTimelineProps {
  items: readonly ComplianceCalendarEvent[]
  from: Day
  onOpen: (item: ComplianceCalendarEvent) => void
}

export function ComplianceTimeline({ items, from, onOpen }: ComplianceTimelineProps) {
  // Each day becomes one column after the names, so 30 days make 31 columns. Only every seventh
  // day has its date written out, at places 0, 7, 14, 21 and 28, since the text is wider than a
  // column.
  const { days, rows } = timelineOf(items, from)
  return (
    <Card>
      <CardHeader>
        <CardTitle>时间轴</CardTitle>
        <CardDescription>与日历、列表共享同一批合规事项；时间轴仅负责展示。</CardDescription>
      </CardHeader>
      <CardContent>
        {rows.length === 0 ? (
          <p className="text-muted-foreground text-sm">当前范围内没有可展示的事项</p>
        ) : (
          <div className="overflow-x-auto rounded-card border">
            <div
              className="grid w-max min-w-full text-sm [--name:9rem] md:[--name:15rem]"
              style={{ gridTemplateColumns: `var(--name) repeat(${days.length}, minmax(2.75rem, 1fr))` }}
            >
              <div className="sticky left-0 z-1 border-r border-b bg-sidebar px-3 py-1.5 text-muted-foreground text-xs">
                事项
              </div>
              {days.map((day, place) => (
                <div key={day} className="border-b bg-sidebar py-1.5 text-xs">
                  {place % 7 === 0 && (
                    // Longer than its day is wide.
                    <span className="relative block w-0 whitespace-nowrap font-bold tabular-nums">
                      {`${monthNumberOf(day)}月${Number(day.slice(8))}日`}
                    </span>
                  )}
                </div>
              ))}
              {rows.map(({ item, left, width }) => {
                const isDone = isComplianceItemDone(item)
                // Names both buttons of the line. The bar has no text of its own, and the visible
                // title may be cut off, so the full title and due date are given here.
                const label = `${item.title} ${item.due_date}`
                return (
                  <div key={item.id} className="contents">
                    <div className="sticky left-0 z-1 grid justify-items-start gap-1 border-r border-b bg-card px-3 py-2">
                      <button
                        type="button"
                        aria-label={label}
                        className="focus-ring max-w-full truncate rounded-sm text-left font-medium hover:underline"
                        onClick={() => onOpen(item)}
                      >
                        {item.title}
                      </button>
                      <span className="flex items-center gap-1.5 text-muted-foreground text-xs">
                        <ToneBadge>{SourceLabels[item.source_type]}</ToneBadge>
                        {isDone && doneWordOf(item)}
                      </span>
                    </div>
                    <div className="relative border-b" style={{ gridColumn: '2 / -1' }}>
                      <button
                        type="button"
                        aria-label={label}
                        title={label}
                        className={cn(
                          'focus-ring absolute top-1/2 h-5 -translate-y-1/2 rounded-sm border border-input/60',
                          colours[item.category],
                          isDone && 'opacity-50',
                        )}
                        style={{ left: `${left}%`, width: `${width}%` }}
                        onClick={() => onOpen(item)}
                      />
                    </div>
                  </div>
                )
              })}
            </div>
          </div>
        )}
      </CardContent>
    </Card>
  )
}
