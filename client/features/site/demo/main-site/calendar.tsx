/*
 * Draws a month grid from given day numbers and marks the current day.
 */
import { cn } from '#client/ui/cn.ts'
import { today } from './examples.ts'

/**
 * Days flow in unpadded, so the first must be a Monday. They are also keys, so none may repeat.
 * Spreading false adds no attribute.
 */
export const DemoCalendar = ({ days }: { days: readonly number[] }) => (
  <div className="grid grid-cols-7 gap-1 p-3 text-center text-sm tabular-nums">
    {['一', '二', '三', '四', '五', '六', '日'].map((weekday) => (
      <span key={weekday} className="text-muted-foreground text-xs">
        {weekday}
      </span>
    ))}
    {days.map((day) => (
      <span
        key={day}
        {...(day === today && { 'aria-current': 'date' })}
        className={cn(
          'rounded-control-web py-1.5',
          day === today && 'bg-warning font-semibold text-warning-foreground',
        )}
      >
        {day}
      </span>
    ))}
  </div>
)
