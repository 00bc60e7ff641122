import {
  type DateRange,
  type DateRangePreset,
  DateRangePresets,
  presetDateRange,
  presetOf,
} from '#domain/date-presets.ts'
import type { Day } from '#domain/dates.ts'
import { FilterChoice, FilterDay } from './filter-bar.tsx'

interface DateRangePresetSelectProps extends DateRange {
  onChange: (range: DateRange) => void
  today: Day
  className?: string
}

export const DateRangePresetSelect = ({
  startDate,
  endDate,
  onChange,
  today,
  className,
}: DateRangePresetSelectProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a look of its own
  <span role="group" aria-label="快速日期筛选" className="contents">
    <FilterChoice
      label="快速日期筛选"
      short="快速筛选"
      placeholder="选择日期范围"
      className={className}
      value={presetOf({ startDate, endDate }, today)}
      options={DateRangePresets}
      onChange={(preset) => preset !== 'custom' && onChange(presetDateRange(preset as DateRangePreset, today))}
    />
  </span>
)

interface DateRangeFilterProps {
  value: DateRange
  onChange: (range: DateRange) => void
  today: Day
}

/** First and last day, and the ranges that people want most. */
export const DateRangeFilter = ({ value, onChange, today }: DateRangeFilterProps) => (
  <>
    <FilterDay label="开始日期" value={value.startDate} onChange={(startDate) => onChange({ ...value, startDate })} />
    <FilterDay label="结束日期" value={value.endDate} onChange={(endDate) => onChange({ ...value, endDate })} />
    <DateRangePresetSelect {...value} today={today} onChange={onChange} />
  </>
)
