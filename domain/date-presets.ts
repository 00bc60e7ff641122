/*
 * Turns named presets into date ranges and recognises a range as a preset again. Both directions
 * use one table of start rules, so what a preset yields is also what it is recognised by, provided
 * the same `today` is passed.
 */
import { addDays, addMonths, type Day, firstOfMonth, firstOfYear } from './dates.ts'

/**
 * Both days belong to the range, which is why seven days start only six days back.
 */
export interface DateRange {
  startDate: Day
  endDate: Day
}

/** Every range ends on the day it is asked for. */
const starts = {
  today: { label: '今天', start: (day) => day },
  last_7_days: { label: '近7天', start: (day) => addDays(day, -6) },
  last_30_days: { label: '近30天', start: (day) => addDays(day, -29) },
  this_month: { label: '本月', start: firstOfMonth },
  last_month: { label: '近一月', start: (day) => addMonths(day, -1) },
  last_3_months: { label: '近三月', start: (day) => addMonths(day, -3) },
  last_6_months: { label: '近半年', start: (day) => addMonths(day, -6) },
  last_year: { label: '近一年', start: (day) => addMonths(day, -12) },
  this_year: { label: '今年', start: (day) => firstOfYear(day) },
} as const satisfies Record<string, { label: string; start: (day: Day) => Day }>

export type DateRangePreset = keyof typeof starts

/**
 * Key order is the order of the choices and also settles ties: on the first of a month, `today` is
 * found before `this_month`.
 */
const presets = Object.keys(starts) as DateRangePreset[]

export const DateRangePresets: readonly { value: DateRangePreset | 'custom'; label: string }[] = [
  ...presets.map((value) => ({ value, label: starts[value].label })),
  { value: 'custom', label: '自定义' },
]

export const presetDateRange = (preset: DateRangePreset, today: Day): DateRange => ({
  startDate: starts[preset].start(today),
  endDate: today,
})

/** Of several presets that mean the same days, the first. */
export const presetOf = ({ startDate, endDate }: DateRange, today: Day): DateRangePreset | 'custom' =>
  endDate === today ? (presets.find((preset) => starts[preset].start(today) === startDate) ?? 'custom') : 'custom'
