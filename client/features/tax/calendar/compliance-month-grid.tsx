/*
 * Draws one month as a table of weeks, with the items due on each day inside its cell. The month
 * is owned by the parent: the arrows and the button for the current month only report the month
 * wanted. Each cell receives just its own day's items, counts those still open, and hands the
 * whole set back when pressed. Colours come from the done state first and from the nearness of the
 * due date after that.
 */
import { CaretLeftIcon } from '@phosphor-icons/react/CaretLeft'
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { useToday } from '#client/core/today.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { addMonths, type Day, monthOf } from '#domain/dates.ts'
import type { ComplianceCalendarEvent } from '#domain/tax/calendar/api.ts'
import { isComplianceItemDone, weeksOf } from '#domain/tax/calendar/items.ts'
import { dueUrgency } from '#domain/tax/calendar/urgency.ts'

/**
 * Sunday comes first, and the place in this list is also the place within a week, so weeksOf must
 * give its days in the same order. The names also serve as keys for the blank cells before and
 * after the month.
 */
const weekdays = ['日', '一', '二', '三', '四', '五', '六']
/**
 * Chips per day; a day with 5 items shows 2 of them and "+ 3".
 */
const mostShown = 2

interface ComplianceMonthGridProps {
  items: readonly ComplianceCalendarEvent[]
  /** "2026-12". */
  month: string
  /**
   * Gets the month in the same form as the month property, such as "2027-01".
   */
  onMonth: (month: string) => void
  onOpenDay: (date: Day, items: readonly ComplianceCalendarEvent[]) => void
}

export function ComplianceMonthGrid({ items, month, onMonth, onOpenDay }: ComplianceMonthGridProps) {
  const today = useToday()
  // The first is added because addMonths works on a whole day, and every month has a first. From
  // "2026-12", a move of 1 goes through "2026-12-01" and "2027-01-01" to "2027-01".
  const move = (months: number) => onMonth(monthOf(addMonths(`${month}-01`, months)))
  return (
    <Card className="@container">
      <CardBar title={<h3>{`${month.slice(0, 4)} 年 ${Number(month.slice(5))} 月`}</h3>}>
        <div className="flex gap-2">
          <Button type="button" variant="outline" size="icon-sm" aria-label="上一月" onClick={() => move(-1)}>
            <CaretLeftIcon aria-hidden />
          </Button>
          <Button type="button" variant="outline" size="sm" onClick={() => onMonth(monthOf(today))}>
            本月
          </Button>
          <Button type="button" variant="outline" size="icon-sm" aria-label="下一月" onClick={() => move(1)}>
            <CaretRightIcon aria-hidden />
          </Button>
        </div>
      </CardBar>
      <table className="w-full table-fixed border-collapse text-sm">
        <thead>
          <tr className="border-b bg-sidebar text-muted-foreground text-xs">
            {weekdays.map((weekday) => (
              <th key={weekday} scope="col" className="py-1.5 font-normal">
                {weekday}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {weeksOf(month).map((week) => (
            <tr key={week.find(Boolean)} className="border-b last:border-b-0">
              {week.map((day, weekday) => (
                <td
                  key={day ?? `${month} ${weekdays[weekday]}`}
                  className={cn('h-14 border-r p-0 align-top last:border-r-0 @2xl:h-25', !day && 'bg-sidebar/60')}
                >
                  {day && (
                    <DayCell
                      day={day}
                      today={today}
                      items={items.filter((item) => item.due_date === day)}
                      onOpen={onOpenDay}
                    />
                  )}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </Card>
  )
}

interface DayCellProps {
  day: Day
  today: Day
  /**
   * Already narrowed to this day by the grid, so nothing here compares due dates.
   */
  items: readonly ComplianceCalendarEvent[]
  onOpen: ComplianceMonthGridProps['onOpenDay']
}

/**
 * Shared by the plain cell and the button, so that days with and without items have the same size.
 */
const cell = 'flex size-full min-h-14 flex-col items-stretch gap-0.5 p-1 text-left @2xl:min-h-25'

function DayCell({ day, today, items, onOpen }: DayCellProps) {
  // Counts the whole day, including items that get no chip: with 5 items of which 1 is done, the
  // badge says 4 though only 2 chips show.
  const open = items.filter((item) => !isComplianceItemDone(item)).length
  const isToday = day === today
  const look = cn(cell, isToday && 'outline-2 outline-primary -outline-offset-2')
  // The day is cut from the date text, and Number drops the leading zero: "2026-12-05" gives 5.
  // The badge is left out at zero, so a day whose items are all done shows only its number.
  const number = (
    <span className="flex items-center justify-between gap-1">
      <span aria-current={isToday ? 'date' : undefined} className={cn('px-0.5 tabular-nums', isToday && 'font-bold')}>
        {Number(day.slice(8))}
      </span>
      {open > 0 && (
        <span className="min-w-5 rounded-pill bg-primary/10 px-1.5 text-center text-primary text-xs tabular-nums">
          {open}
        </span>
      )}
    </span>
  )
  // A day without items is no button, so it takes no keyboard focus and never opens an empty
  // panel.
  if (items.length === 0) return <div className={look}>{number}</div>
  // The label replaces the button's contents as its accessible name, so it has to carry the date
  // and both counts itself.
  return (
    <button
      type="button"
      aria-label={`${day}，${items.length} 项，${open} 项待办`}
      className={cn(look, 'focus-ring -outline-offset-2 transition-colors duration-micro hover:bg-accent/60')}
      onClick={() => onOpen(day, items)}
    >
      {number}
      {items.slice(0, mostShown).map((item) => (
        <ItemChip key={item.id} item={item} today={today} />
      ))}
      {items.length > mostShown && (
        <span className="truncate px-1 text-muted-foreground text-xs @max-2xl:hidden">
          + {items.length - mostShown} 更多
        </span>
      )}
    </button>
  )
}

/** With words on a light ground; as a bar alone, stronger. */
const chipLooks = {
  done: 'bg-success/10 text-success line-through @max-2xl:bg-success/50',
  overdue: 'bg-destructive/10 text-destructive @max-2xl:bg-destructive/70',
  urgent: 'bg-warning/10 text-warning @max-2xl:bg-warning/70',
  other: 'bg-info/10 text-info @max-2xl:bg-info/70',
}

/**
 * Done is tested first, because an item finished late would otherwise still be coloured as
 * overdue. Bands other than overdue and urgent share one look.
 */
function lookOf(item: ComplianceCalendarEvent, today: Day): keyof typeof chipLooks {
  if (isComplianceItemDone(item)) return 'done'
  const { band } = dueUrgency(item.due_date, today)
  return band === 'overdue' || band === 'urgent' ? band : 'other'
}

/** A bar of its colour where the day has no room for words. */
const ItemChip = ({ item, today }: { item: ComplianceCalendarEvent; today: Day }) => (
  <span
    title={item.title}
    className={cn(
      'block truncate rounded-sm px-1.5 py-px text-xs @max-2xl:h-1.5 @max-2xl:py-0',
      chipLooks[lookOf(item, today)],
      '@max-2xl:text-transparent',
    )}
  >
    {item.title}
  </span>
)
