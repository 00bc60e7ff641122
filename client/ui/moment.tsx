import { type DateLike, formatDateValue } from '#domain/dates.ts'
import { cn } from './cn.ts'

/** The first five are the usual ones; the others are for places whose form is laid down. */
const forms = {
  day: 'yyyy-MM-dd',
  /** Where the year is plain. */
  dayOfYear: 'MM-dd',
  time: 'yyyy-MM-dd HH:mm',
  timeOfYear: 'MM-dd HH:mm',
  timeOfDay: 'HH:mm',

  plainDay: 'yyyy/M/d',
  plainTime: 'yyyy/M/d HH:mm:ss',
  plainTimeOfYear: 'MM/dd HH:mm',
  evenDay: 'yyyy/MM/dd',
  writtenDay: 'yyyy年M月d日',
  writtenDayOfYear: 'M月d日',
  writtenTime: 'yyyy年M月d日 HH:mm',
  writtenTimeOfYear: 'M月d日 HH:mm',
  writtenSecond: 'yyyy年M月d日 HH:mm:ss',
  evenWrittenDay: 'yyyy年MM月dd日',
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
