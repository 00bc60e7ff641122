/*
 * Declares what an administrator may send to set the tax calendar, and the endpoints that take it.
 * A month's due day and a yearly filing's window are each built from a shared set of fields, so
 * that saving one record and importing a whole year ask the same of every field. Rules that need
 * the year are plain functions: the single forms call them with their own year, the import with
 * the one year at its top. Days are compared as text, which works because they are written year
 * first.
 */
import { z } from 'zod'
import { addMonths, type Day as DayText, firstDayOf, lastOfMonth } from '../../dates.ts'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { Day, inOrder, wrongOrder } from '../../inputs.ts'
import { keysOf } from '../../options.ts'
import { TaxCalendarEventKeys } from '../filings.ts'

/**
 * The one list behind both the type and the check of an import, so a source added here reaches
 * both.
 */
const CalendarSources = ['ai', 'official', 'manual'] as const
export type CalendarSource = (typeof CalendarSources)[number]

/** By which day a month's returns are due. */
export interface TaxCalendarPeriod {
  id: string
  year: number
  /**
   * The month in which returns are filed, not the one they cover: the return for December 2026
   * goes by the record of 2027, month 1.
   */
  month: number
  due_date: string
  /**
   * Whether the day also holds for the quarter's returns. `quarterDue` takes the first of the
   * three months after a quarter that has this set, and the month right after it where none has.
   */
  is_quarterly: boolean
  note: string | null
  source: CalendarSource
}

/** When a yearly filing can be made. */
export interface TaxCalendarEvent {
  id: string
  /**
   * The year in which the filing is made. What it covers may be the year before, as with a yearly
   * return made in the following spring.
   */
  year: number
  /**
   * Matched with the key of a filing in `filingsDue`; a window under another key gives no filing a
   * due day.
   */
  event_key: string
  display_name: string
  start_date: string
  /**
   * Becomes the due day of the filing and takes the place of the filing's own last day, if it has
   * one.
   */
  end_date: string
  note: string | null
  source: CalendarSource
}

/** Days are compared with the month that these name, so one that is none ends the check. */
const ending = (error: string) => ({ error, abort: true })
/**
 * Coerced because the same check reads the year from a query, where it comes as text: "2027"
 * passes as 2027.
 */
const Year = z.coerce
  .number('请填写年份')
  .int('请填写年份')
  .min(2000, ending('年份不能早于2000年'))
  .max(2100, ending('年份不能晚于2100年'))
/**
 * Not coerced, unlike the year: it comes in JSON bodies, where "3" as text is refused.
 */
const Month = z
  .number('请填写月份')
  .int('月份应为1至12')
  .min(1, ending('月份应为1至12'))
  .max(12, ending('月份应为1至12'))
/**
 * Missing, null and blank notes all end as null, so there is one form for "no note". Spaces at the
 * ends are cut before the 500 characters are counted.
 */
const Note = z
  .string()
  .trim()
  .max(500, '备注最多500个字符')
  .nullish()
  .transform((text) => text || null)
/**
 * Used twice: as the keys that a window may have, and as the most windows that one import can
 * hold, since no key may come twice.
 */
const eventKeys = keysOf(TaxCalendarEventKeys)

/**
 * Has no year, as an import gives it once for all its rows; `NewPeriod` adds it. A row without
 * `is_quarterly` counts as false.
 */
const dueFields = { month: Month, due_date: Day, is_quarterly: z.boolean().default(false), note: Note }
/**
 * Checks each field by itself only. That the start is not after the end, and that both fit the
 * year, is added by the schemas that use these fields.
 */
const windowFields = {
  event_key: z.enum(eventKeys, '事项编码不在允许的范围内'),
  display_name: z.string('请填写显示名称').trim().min(1, '请填写显示名称').max(100, '显示名称最多100个字符'),
  start_date: Day,
  end_date: Day,
  note: Note,
}

/** A day may be put off into the next month; one further away is a slip, and would hide the month's filings. */
function isDueDayOf(year: number, month: number, dueDate: DayText): boolean {
  // For December 2026 the due day may lie from 2026-12-01 to 2027-01-31. Stepping from the first
  // of the month avoids the trouble of a 31st that the next month lacks, and carries over the end
  // of the year.
  const first = firstDayOf(year, month)
  return dueDate >= first && dueDate <= lastOfMonth(addMonths(first, 1))
}
const wrongMonth = '截止日应在所选年月或其次月内'

/** The quarter before is due with these months; any other would move every small company's deadline. */
const quarterlyMonths = [1, 4, 7, 10]
/**
 * Exported on its own, so that a month can be asked about before there is a record to check.
 */
export const mayBeQuarterly = (month: number): boolean => quarterlyMonths.includes(month)
/**
 * A month that is not marked passes whatever it is: month 5 is accepted with false and refused
 * with true.
 */
const isQuarterFitting = ({ month, is_quarterly }: { month: number; is_quarterly: boolean }): boolean =>
  !is_quarterly || mayBeQuarterly(month)
const wrongQuarter = '只有 1、4、7、10 月同时是季度申报截止日'

/**
 * A window must begin in its year but may run on to the end of the next: for 2027 it can end on
 * 2028-12-31 at the latest. Whether it ends before it begins is not asked here.
 */
const isWindowOf = (year: number, { start_date, end_date }: { start_date: DayText; end_date: DayText }) =>
  start_date.startsWith(String(year)) && end_date <= `${year + 1}-12-31`
const wrongYear = '开始日期应在所选年份内'

/** The record that the editor has before him, null where there was none: what another has saved since stays. */
const Seen = z.looseObject({}).nullable().optional()

/**
 * Both rules hang on a field of the form, so the message appears beside the day or the quarterly
 * mark. `seen` is passed on with whatever keys it has, for the handler to compare.
 */
export const NewPeriod = z
  .object({ year: Year, seen: Seen, ...dueFields })
  .refine(({ year, month, due_date }) => isDueDayOf(year, month, due_date), { path: ['due_date'], message: wrongMonth })
  .refine(isQuarterFitting, { path: ['is_quarterly'], message: wrongQuarter })

const inWindowOrder = ({ start_date, end_date }: { start_date: DayText; end_date: DayText }) =>
  inOrder(start_date, end_date)

/**
 * The order of the two days and the year are separate rules, both shown at the start date.
 */
export const NewEvent = z
  .object({ year: Year, seen: Seen, ...windowFields })
  .refine(inWindowOrder, { path: ['start_date'], message: wrongOrder })
  .refine((event) => isWindowOf(event.year, event), { path: ['start_date'], message: wrongYear })

/**
 * Given a field, makes a check that no two rows share its value. Two rows for month 1 leave one
 * value in the set against two rows, so they fail; an empty list passes.
 */
const distinct =
  (field: string) =>
  (rows: readonly Record<string, unknown>[]): boolean =>
    new Set(rows.map((row) => row[field])).size === rows.length

/** A whole year in one document, as an AI assistant can prepare it. */
export const TaxCalendarBulkImport = z
  .object({
    year: Year,
    replace_existing: z.boolean().default(false),
    source: z.enum(CalendarSources, '来源应为 ai、official 或 manual').default('ai'),
    monthly_periods: z
      .array(z.object(dueFields), 'monthly_periods 应为列表')
      .max(12, '一年最多12个月')
      .refine(distinct('month'), '同一月份出现了多次')
      .default([]),
    special_events: z
      .array(
        z.object(windowFields).refine(inWindowOrder, { path: ['start_date'], message: wrongOrder }),
        'special_events 应为列表',
      )
      .max(eventKeys.length, '特殊事项过多')
      .refine(distinct('event_key'), '同一事项出现了多次')
      .default([]),
  })
  .superRefine(({ year, monthly_periods, special_events }, context) => {
    // These checks wait until here because a row does not know its year. The path carries the
    // row's index, so that a fault can be traced to its record in the document.
    monthly_periods.forEach((period, index) => {
      const report = (field: string, message: string) =>
        context.addIssue({ code: 'custom', path: ['monthly_periods', index, field], message })
      // The two are asked independently, so one row can report both a wrong day and a wrong
      // quarter.
      if (!isDueDayOf(year, period.month, period.due_date)) report('due_date', wrongMonth)
      if (!isQuarterFitting(period)) report('is_quarterly', wrongQuarter)
    })
    special_events.forEach((event, index) => {
      // The order of start and end was already checked row by row; only the fit with the year is
      // left.
      if (isWindowOf(year, event)) return
      context.addIssue({ code: 'custom', path: ['special_events', index, 'start_date'], message: wrongYear })
    })
  })

/**
 * Counts for months and windows are kept apart, and each row left out can be explained by its
 * section, key and reason.
 */
export interface TaxCalendarImportReport {
  ok: boolean
  periods_inserted: number
  periods_updated: number
  periods_skipped: number
  events_inserted: number
  events_updated: number
  events_skipped: number
  regenerated_tasks: number
  skipped_reasons: { section: string; key: string; reason: string }[]
  /**
   * Section and index may be null, since a fault such as a wrong year lies in neither list.
   */
  issues?: { section: string | null; index: number | null; field: string; message: string }[]
}

const OfYear = z.object({ year: Year })

/**
 * Reading needs `rules:read`, and whatever changes the calendar needs `rules:manage` and names its
 * act. The saves have no id in their path, while the deletes do.
 */
export const taxCalendarAdminApi = {
  periods: endpoint('GET /api/admin/tax-calendar/periods', 'rules:read', {
    query: OfYear,
    reply: reply<{ periods: TaxCalendarPeriod[] }>(),
  }),
  savePeriod: endpoint('POST /api/admin/tax-calendar/periods', 'rules:manage', {
    act: ['update', 'tax_calendar'],
    body: NewPeriod,
    reply: reply<TaxCalendarPeriod>(),
  }),
  deletePeriod: endpoint('DELETE /api/admin/tax-calendar/periods/:id', 'rules:manage', {
    act: ['delete', 'tax_calendar'],
    reply: reply<{ id: string }>(),
  }),
  events: endpoint('GET /api/admin/tax-calendar/events', 'rules:read', {
    query: OfYear,
    reply: reply<{ events: TaxCalendarEvent[] }>(),
  }),
  saveEvent: endpoint('POST /api/admin/tax-calendar/events', 'rules:manage', {
    act: ['update', 'tax_calendar'],
    body: NewEvent,
    reply: reply<TaxCalendarEvent>(),
  }),
  deleteEvent: endpoint('DELETE /api/admin/tax-calendar/events/:id', 'rules:manage', {
    act: ['delete', 'tax_calendar'],
    reply: reply<{ id: string }>(),
  }),
  /** Checked by its handler, which names the record behind each fault. */
  bulkImport: endpoint('POST /api/admin/tax-calendar/bulk-import', 'rules:manage', {
    act: ['import', 'tax_calendar'],
    largestBody: longBody,
    body: z.looseObject({}, '需要一个 JSON 对象'),
    reply: reply<TaxCalendarImportReport>(),
  }),
  regenerateAll: endpoint('POST /api/admin/tax-calendar/regenerate-all', 'rules:manage', {
    act: ['execute', 'tax_calendar'],
    query: OfYear,
    reply: reply<{ regenerated: number }>(),
  }),
}
