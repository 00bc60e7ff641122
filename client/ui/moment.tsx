import { type DateLike, formatDateValue } from '#domain/dates.ts'
import { cn } from './cn.ts'

const forms = {
  day: 'yyyy-MM-dd',
  /** Where the year is plain. */
  dayOfYear: 'MM-dd',
  time: 'yyyy-MM-dd HH:mm',
  timeOfYear: 'MM-dd HH:mm',
  timeOfDay: 'HH:mm',
  /** For logs, where two acts may stand in one minute. */
  second: 'yyyy-MM-dd HH:mm:ss',
  /** In sentences and printed letters. */
  writtenDay: 'yyyy年M月d日',
  writtenDayOfYear: 'M月d日',
}
type MomentForm = keyof typeof forms

/** A day, or an instant by the reader's clock, as one text: for a column, a file or a sentence. */
export const momentText = (at: DateLike, form: MomentForm, none = '-'): string => formatDateValue(at, forms[form], none)

interface MomentProps {
  at: DateLike
  form: MomentForm
  /** What stands where there is none. */
  none?: string
  className?: string
}

export const Moment = ({ at, form, none, className }: MomentProps) => (
  <time dateTime={typeof at === 'string' ? at : undefined} className={cn('whitespace-nowrap tabular-nums', className)}>
    {momentText(at, form, none)}
  </time>
)
