import {
  type DateRange,
  type DateRangePreset,
  DateRangePresets,
  presetDateRange,
  presetOf,
} from '#domain/date-presets.ts'
import type { Day } from '#domain/dates.ts'
import { cn } from './cn.ts'
import { Label } from './label.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from './select.tsx'

interface DateRangePresetSelectProps extends DateRange {
  onChange: (range: DateRange) => void
  today: Day
  className?: string
}

export function DateRangePresetSelect({ startDate, endDate, onChange, today, className }: DateRangePresetSelectProps) {
  const choose = (preset: string) => {
    if (preset !== 'custom') onChange(presetDateRange(preset as DateRangePreset, today))
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a look of its own
    <div role="group" aria-label="快速日期筛选" className={cn('grid gap-1.5', className)}>
      <Label aria-hidden>快速筛选</Label>
      <Select value={presetOf({ startDate, endDate }, today)} onValueChange={choose}>
        <SelectTrigger aria-label="快速日期筛选">
          <SelectValue placeholder="选择日期范围" />
        </SelectTrigger>
        <SelectContent>
          {DateRangePresets.map(({ value, label }) => (
            <SelectItem key={value} value={value}>
              {label}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </div>
  )
}
