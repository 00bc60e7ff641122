import { CaretLeftIcon } from '@phosphor-icons/react/CaretLeft'
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { useToday } from '#client/core/today.ts'
import { Button } from '#client/ui/button.tsx'
import { addMonths, type Day, firstOfMonth, monthNumberOf, yearOf } from '#domain/dates.ts'
import { periodName } from '#domain/period/periods.ts'

interface MonthSwitcherProps {
  /** Its first day; none for all of them. */
  month: Day | undefined
  onChange: (month: Day | undefined) => void
}

/** All periods until an arrow chooses a month, the present one first; a tap on the month goes back to all. */
export function MonthSwitcher({ month, onChange }: MonthSwitcherProps) {
  const present = firstOfMonth(useToday())
  const step = (months: number) => onChange(month ? addMonths(month, months) : present)
  return (
    <div className="flex h-11 items-center justify-between">
      <Button type="button" variant="ghost" size="icon" aria-label="上一个期间" onClick={() => step(-1)}>
        <CaretLeftIcon aria-hidden />
      </Button>
      <Button
        type="button"
        variant="ghost"
        className="font-semibold tabular-nums"
        title={month && '查看全部期间'}
        onClick={() => onChange(undefined)}
      >
        {month ? periodName({ year: yearOf(month), month: monthNumberOf(month) }) : '全部期间'}
      </Button>
      <Button type="button" variant="ghost" size="icon" aria-label="下一个期间" onClick={() => step(1)}>
        <CaretRightIcon aria-hidden />
      </Button>
    </div>
  )
}
