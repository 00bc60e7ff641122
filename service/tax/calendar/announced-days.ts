/*
 * Reads and writes the announced filing days: one record for each month of a year, and one for
 * each event key of a year. A save by hand first goes through checkAsSeen, which compares what the
 * editor saw with what is there now. An import goes through readImport, which refuses a faulty
 * document, and then importDays, which saves record by record and counts what happened. Both ways
 * end in the same two upserts and differ in what they may overwrite. Transactions and holds are
 * left to the callers.
 */
import { asc, eq, ne, sql } from 'drizzle-orm'
import type { z } from 'zod'
import { isSame } from '#domain/seen.ts'
import {
  TaxCalendarBulkImport,
  type TaxCalendarEvent,
  type TaxCalendarImportReport,
  type TaxCalendarPeriod,
} from '#domain/tax/calendar/admin-api.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, refuse } from '../../core/refusal.ts'
import { taxCalendarEvents, taxCalendarPeriods } from './tables.ts'

type PeriodRow = typeof taxCalendarPeriods.$inferSelect
type EventRow = typeof taxCalendarEvents.$inferSelect

const toPeriod = ({ id, year, month, dueDate, isQuarterly, note, source }: PeriodRow): TaxCalendarPeriod => ({
  id,
  year,
  month,
  due_date: dueDate,
  is_quarterly: isQuarterly,
  note,
  source,
})

const toEvent: (row: EventRow) => TaxCalendarEvent = fields(
  'id year event_key display_name start_date end_date note source',
).toPayload

export const periodsOf = async (db: Db, year: number): Promise<TaxCalendarPeriod[]> =>
  (
    await db
      .select()
      .from(taxCalendarPeriods)
      .where(eq(taxCalendarPeriods.year, year))
      .orderBy(asc(taxCalendarPeriods.month))
  ).map(toPeriod)

export const eventsOf = async (db: Db, year: number): Promise<TaxCalendarEvent[]> =>
  (
    await db
      .select()
      .from(taxCalendarEvents)
      .where(eq(taxCalendarEvents.year, year))
      .orderBy(asc(taxCalendarEvents.endDate), asc(taxCalendarEvents.eventKey))
  ).map(toEvent)

/**
 * Laying the values over the record must change nothing. Members that the values lack are thus not
 * compared: a due_date of 2027-01-20 alone holds for a record of that day, whatever its note.
 */
const holds = (record: object, values: object): boolean => isSame({ ...record, ...values }, record)

/**
 * Of two editors the second hears that the first has been quicker, unless both say the same. The refusal names the day:
 * whoever announces a new one has no earlier record in the form that could show it.
 */
export function checkAsSeen(
  known: TaxCalendarPeriod | TaxCalendarEvent | undefined,
  { seen, ...wanted }: { seen?: object | null | undefined },
): void {
  // Undefined and null differ: undefined comes from a caller who doesn't say what they saw, and
  // skips the check, while null says that they saw no record.
  if (seen === undefined) return
  if (!known) {
    if (seen === null) return
    throw changedMeanwhile('该记录已被其他人删除，请刷新后重试')
  }
  // Passes if the record is still as the editor saw it, or already says what they want, so that
  // the same save can be sent twice. After a null only the second can hold.
  if ((seen && holds(known, seen)) || holds(known, wanted)) return
  // Only a period has a due_date, which tells the two kinds apart.
  const day = 'due_date' in known ? known.due_date : `${known.start_date} 至 ${known.end_date}`
  throw changedMeanwhile(`其他人已将该记录保存为 ${day}。请核对后再决定是否修改`)
}

/** Where a record of that month or event is there already: whether the new one takes its place. */
type Overwriting = 'always' | 'unless manual' | 'never'

/**
 * Becomes the WHERE of the update on conflict. Undefined sets no condition, so the update takes
 * place; where the condition fails, the row stays as it is and none is returned.
 */
const condition = (
  overwriting: Overwriting,
  source: typeof taxCalendarPeriods.source | typeof taxCalendarEvents.source,
) => (overwriting === 'always' ? undefined : overwriting === 'never' ? sql`false` : ne(source, 'manual'))

/**
 * PostgreSQL leaves xmax at 0 in a row just inserted, while an update on conflict sets it. This
 * tells the two apart without a query beforehand.
 */
const isNew = sql<boolean>`xmax = 0`

/**
 * Answers undefined where a record is there and may not be overwritten.
 */
export async function savePeriod(db: Db, period: Omit<TaxCalendarPeriod, 'id'>, overwriting: Overwriting = 'always') {
  const { year, month, due_date: dueDate, is_quarterly: isQuarterly, note, source } = period
  // Shared by insert and update. The id isn't among them, so an existing record keeps its own when
  // it is overwritten.
  const values = { dueDate, isQuarterly, note, source }
  const [row] = await db
    .insert(taxCalendarPeriods)
    .values({ id: newId(), year, month, ...values })
    .onConflictDoUpdate({
      target: [taxCalendarPeriods.year, taxCalendarPeriods.month],
      set: values,
      setWhere: condition(overwriting, taxCalendarPeriods.source),
    })
    .returning({ id: taxCalendarPeriods.id, isNew })
  return row
}

export async function saveEvent(db: Db, event: Omit<TaxCalendarEvent, 'id'>, overwriting: Overwriting = 'always') {
  const { year, event_key, display_name: displayName, start_date: startDate, end_date: endDate, note, source } = event
  const values = { displayName, startDate, endDate, note, source }
  // The cast is for the column's type alone; nothing is checked here.
  const eventKey = event_key as EventRow['eventKey']
  const [row] = await db
    .insert(taxCalendarEvents)
    .values({ id: newId(), year, eventKey, ...values })
    .onConflictDoUpdate({
      target: [taxCalendarEvents.year, taxCalendarEvents.eventKey],
      set: values,
      setWhere: condition(overwriting, taxCalendarEvents.source),
    })
    .returning({ id: taxCalendarEvents.id, isNew })
  return row
}

/** Names the record behind each fault, as whoever prepared the document needs it. */
export function readImport(document: unknown): z.output<typeof TaxCalendarBulkImport> {
  const result = TaxCalendarBulkImport.safeParse(document)
  if (result.success) return result.data
  // A path of monthly_periods, 1, due_date becomes section, index and field. A path of a single
  // member, such as year, belongs to no section and is the field itself.
  const issues = result.error.issues.map(({ path, message }) => {
    const [section, index, ...field] = path.length > 1 ? path : [null, null, ...path]
    // Messages without a Chinese character, such as the English defaults of Zod, give way to a
    // general one.
    return {
      section: section === null ? null : String(section),
      index: typeof index === 'number' ? index : null,
      field: field.join('.'),
      message: /[一-鿿]/.test(message) ? message : '缺少该字段或格式不正确',
    }
  })
  throw refuse(422, 'VALIDATION_ERROR', '导入文档有误，没有写入任何记录，请修改后重新提交', { ok: false, issues })
}

type Skipped = TaxCalendarImportReport['skipped_reasons']

export async function importDays(
  db: Db,
  { year, source, replace_existing, monthly_periods, special_events }: z.output<typeof TaxCalendarBulkImport>,
): Promise<Omit<TaxCalendarImportReport, 'regenerated_tasks'>> {
  // Even an import that replaces records stops at those entered by hand. The reason for a skipped
  // record follows from the same choice.
  const overwriting = replace_existing ? 'unless manual' : 'never'
  const reason = replace_existing ? '该记录由人工录入，未覆盖' : '该记录已存在，且未选择覆盖已有记录'
  const skipped_reasons: Skipped = []
  // The places count inserted, updated and skipped records, in this order; the report below takes
  // them out by position.
  const counts = { monthly_periods: [0, 0, 0], special_events: [0, 0, 0] } satisfies Record<string, number[]>

  function count(section: keyof typeof counts, key: string, saved: { isNew: boolean } | undefined): void {
    if (!saved) skipped_reasons.push({ section, key, reason })
    const place = saved ? (saved.isNew ? 0 : 1) : 2
    counts[section][place] = (counts[section][place] ?? 0) + 1
  }

  // Saved one after the other, which keeps the skipped records in the order of the document.
  for (const period of monthly_periods)
    count('monthly_periods', String(period.month), await savePeriod(db, { ...period, year, source }, overwriting))
  for (const event of special_events)
    count('special_events', event.event_key, await saveEvent(db, { ...event, year, source }, overwriting))

  const [periods_inserted = 0, periods_updated = 0, periods_skipped = 0] = counts.monthly_periods
  const [events_inserted = 0, events_updated = 0, events_skipped = 0] = counts.special_events
  const ofPeriods = { periods_inserted, periods_updated, periods_skipped }
  return { ok: true, ...ofPeriods, events_inserted, events_updated, events_skipped, skipped_reasons }
}
