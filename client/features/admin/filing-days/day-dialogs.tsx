/*
 * Holds the two forms in which an operator writes a monthly deadline or a special filing window.
 * Each first works out which months or event types are free, fills the form from the record or
 * from defaults, and hands the body to a save hook. A record keeps its month or type, because that
 * choice is disabled while editing. The form starts with seen as null; on saving, it becomes a
 * copy of the record given at that moment, or stays null for a new one.
 */
import { Controller } from 'react-hook-form'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { BoundField, ChoiceField, DayField, TextField } from '#client/ui/form-fields.tsx'
import { firstDayOf } from '#domain/dates.ts'
import { optionsOf } from '#domain/options.ts'
import {
  mayBeQuarterly,
  NewEvent,
  NewPeriod,
  type TaxCalendarEvent,
  type TaxCalendarPeriod,
} from '#domain/tax/calendar/admin-api.ts'
import { TaxCalendarEventKeys } from '#domain/tax/filings.ts'
import { useCreateTaxCalendarEvent, useCreateTaxCalendarPeriod } from './use-admin-tax-calendar.ts'

/**
 * Calendar numbers from 1 to 12, not array indexes. The page also takes the length as the limit of
 * periods in a year.
 */
export const months = Array.from({ length: 12 }, (_, index) => index + 1)
export const eventTypes = optionsOf(TaxCalendarEventKeys)

/**
 * Shared by both dialogs; whether record is present decides between editing and adding.
 */
interface DialogProps<RecordType> {
  year: number
  /** Without one, a new record, which can only be one that there isn't yet. */
  record?: RecordType | undefined
  /**
   * The year's stored records, used only when adding, to leave out months or types already taken.
   */
  known: readonly RecordType[]
  onClose: () => void
}

/**
 * Proposes the 15th: 2027-01-01 becomes 2027-01-15. The $ ties the match to the end, so the 01 of
 * January's month part is left alone.
 */
const middleOf = (year: number, month: number) => firstDayOf(year, month).replace(/01$/, '15')

export function TaxCalendarPeriodDialog({ year, record, known, onClose }: DialogProps<TaxCalendarPeriod>) {
  const saving = useCreateTaxCalendarPeriod()
  // With January and March known, a new record may choose from 2, 4, 5 and so on, and starts at 2.
  // An edited one is offered just its own month.
  const free = record ? [record.month] : months.filter((month) => !known.some((one) => one.month === month))
  // The 1 steps in only when no month is left, a case in which the table's add button is already
  // disabled.
  const [first = 1] = free
  const start = record ?? { month: first, due_date: middleOf(year, first), is_quarterly: false, note: '' }
  return (
    <FormDialog
      title={record ? '编辑月度税期' : '新增月度税期'}
      description="设置该月的申报截止日"
      schema={NewPeriod}
      start={{
        year,
        month: start.month,
        due_date: start.due_date,
        is_quarterly: start.is_quarterly,
        note: start.note ?? '',
        seen: null,
      }}
      action="保存"
      save={(body) => saving.mutateAsync({ body: { ...body, seen: record ? { ...record } : null } })}
      isShared={record !== undefined}
      onClose={onClose}
    >
      {({ control, setValue, watch }) => (
        <>
          <BoundField control={control} name="month" label="月份">
            {({ value, onChange, ...bound }) => (
              <Choice
                {...bound}
                value={String(value)}
                options={free.map((month) => ({ value: String(month), label: `${month} 月` }))}
                disabled={record !== undefined}
                onChange={(chosen) => {
                  // Choice works with strings while the form holds a number, so the value is
                  // turned back here.
                  onChange(Number(chosen))
                  // Moves the deadline along with the month, replacing a date already typed:
                  // choosing April 2027 gives 2027-04-15.
                  setValue('due_date', middleOf(year, Number(chosen)))
                  // The checkbox is disabled for such a month, so a tick left from January could
                  // no longer be taken off by hand. A move from one quarterly month to another
                  // keeps it.
                  if (!mayBeQuarterly(Number(chosen))) setValue('is_quarterly', false)
                }}
              />
            )}
          </BoundField>
          <DayField control={control} name="due_date" label="申报截止日" />
          <Controller
            control={control}
            name="is_quarterly"
            render={({ field: { value, onChange, ref } }) => (
              <label htmlFor="is-quarterly" className="col-span-full flex items-center gap-2.5 text-sm">
                <Checkbox
                  id="is-quarterly"
                  ref={ref}
                  checked={value === true}
                  disabled={!mayBeQuarterly(watch('month'))}
                  onCheckedChange={(isTicked) => onChange(isTicked === true)}
                />
                本月同时是小规模纳税人季度申报截止日（1/4/7/10 月）
              </label>
            )}
          />
          <TextField control={control} name="note" label="备注" placeholder="可选" className="col-span-full" />
        </>
      )}
    </FormDialog>
  )
}

/**
 * Works like the period dialog, with the event type in the place of the month. Choosing another
 * type overwrites the display name with that type's label, even if a name had been typed.
 */
export function TaxCalendarEventDialog({ year, record, known, onClose }: DialogProps<TaxCalendarEvent>) {
  const saving = useCreateTaxCalendarEvent()
  const free = eventTypes.filter(({ value }) =>
    record ? value === record.event_key : !known.some(({ event_key: key }) => key === value),
  )
  const [first] = free
  // Stored values come first, then the label of the first free type and a window from January 1 to
  // May 31 of the chosen year.
  const start = {
    event_key: first?.value ?? 'cit_annual',
    display_name: record?.display_name ?? first?.label ?? '',
    start_date: record?.start_date ?? `${year}-01-01`,
    end_date: record?.end_date ?? `${year}-05-31`,
    note: record?.note ?? '',
  }
  return (
    <FormDialog
      title={record ? '编辑特殊事项' : '新增特殊事项'}
      description="设置年度/长跨度申报窗口"
      schema={NewEvent}
      start={{ year, ...start, seen: null }}
      action="保存"
      save={(body) => saving.mutateAsync({ body: { ...body, seen: record ? { ...record } : null } })}
      isShared={record !== undefined}
      onClose={onClose}
    >
      {({ control, setValue }) => (
        <>
          <ChoiceField
            control={control}
            name="event_key"
            label="事项类型"
            options={free}
            disabled={record !== undefined}
            onChosen={(key) => setValue('display_name', free.find(({ value }) => value === key)?.label ?? '')}
          />
          <TextField control={control} name="display_name" label="显示名称" />
          <DayField control={control} name="start_date" label="开始日期" />
          <DayField control={control} name="end_date" label="结束日期" />
          <TextField control={control} name="note" label="备注" placeholder="可选" className="col-span-full" />
        </>
      )}
    </FormDialog>
  )
}
