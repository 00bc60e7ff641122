/*
 * Keeps a company's filing tasks in step with its chosen filings and the announced due days, and
 * reads and ticks them. renewTasks works out what should be listed, compares that with the stored
 * rows by rule and period, and then adds, withdraws or moves pending rows. People change a status
 * through updateTask, which tells other areas by filingTicked; those areas report a filing of
 * their own through tickOff. A task that is done is left alone by renewTasks and tickOff, and only
 * updateTask can open it again.
 */
import { and, asc, eq, gte, inArray, lt, lte, type SQL, sql } from 'drizzle-orm'
import { accountingDay, type Day, firstOfMonth } from '#domain/dates.ts'
import { type TaskStatus, type TaxCalendarTask, taxCalendarApi } from '#domain/tax/calendar/api.ts'
import {
  type AnnouncedDays,
  dueIn,
  type FilingPeriod,
  filingPeriodLabel,
  filingSpan,
  filingsDue,
  lastDayOf,
} from '#domain/tax/calendar/due.ts'
import { concerns, type FilingKey, filingOf } from '#domain/tax/filings.ts'
import type { Db } from '../../core/database/database.ts'
import { announce, happening } from '../../core/events.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import type { MainlandCompany } from '../company.ts'
import { filerOf, foundingInBooks, generalMonths } from './company.ts'
import { taxCalendarConfigs, taxCalendarEvents, taxCalendarPeriods, taxCalendarTasks } from './tables.ts'

type TaskRow = typeof taxCalendarTasks.$inferSelect

/**
 * Both tables are read whole, for all years, and their columns renamed to the form that dueIn and
 * filingsDue take.
 */
async function announcedDays(db: Db): Promise<AnnouncedDays> {
  const [periods, events] = await Promise.all([
    db.select().from(taxCalendarPeriods),
    db.select().from(taxCalendarEvents),
  ])
  return {
    periods: periods.map(({ year, month, dueDate, isQuarterly }) => ({
      year,
      month,
      due_date: dueDate,
      is_quarterly: isQuarterly,
    })),
    events: events.map(({ year, eventKey, endDate }) => ({ year, event_key: eventKey, end_date: endDate })),
  }
}

/**
 * A rule that filingOf does not know drops out here, and so does a filing that does not concern
 * the company as it files now. renewTasks then counts their pending tasks as no longer chosen.
 */
async function chosenFilings(db: Db, company: MainlandCompany) {
  const chosen = await db.select().from(taxCalendarConfigs).where(eq(taxCalendarConfigs.enabled, true))
  return chosen.flatMap(({ ruleId }) => filingOf(ruleId) ?? []).filter((filing) => concerns(filing, filerOf(company)))
}

interface Renewed {
  inserted: number
  /** The due days of all tasks that were added, moved or withdrawn. */
  affected: Day[]
}

/**
 * Brings a company's tasks in line with its choices and the announced days. Done ones stay, and so do open ones of
 * months that have passed. The caller holds the filings.
 */
export async function renewTasks(db: Db, company: MainlandCompany, now: Date): Promise<Renewed> {
  const span = filingSpan(accountingDay(now), await foundingInBooks(db))
  const [filings, days, isGeneral, known] = await Promise.all([
    chosenFilings(db, company),
    announcedDays(db),
    generalMonths(db, company),
    db.select().from(taxCalendarTasks),
  ])
  const keyOf = ({ ruleId, period }: Pick<TaskRow, 'ruleId' | 'period'>) => `${ruleId} ${period}`
  // Leaves out periods that were over before the company was established. With an established date
  // of 2026-08-15, "2026-08" stays because its last day is later, while "2026-Q2" ended on
  // 2026-06-30 and goes.
  const existed = ({ period }: { period: FilingPeriod }) => lastDayOf(period) >= (company.establishedDate ?? '')
  const due = filingsDue(filings, span, days, isGeneral)
    .filter(existed)
    .map(({ filing, period, dueDate }) => ({
      workspaceId: company.id,
      id: newId(now.getTime()),
      ruleId: filing.key,
      period,
      dueDate,
      createdAt: now,
    }))
  const dueDays = new Map(due.map((task) => [keyOf(task), task.dueDate]))
  // Built from all known tasks, done ones included; otherwise a filing already made would be added
  // a second time.
  const knownKeys = new Set(known.map(keyOf))
  const pending = known.filter(({ status }) => status === 'pending')
  const isChosen = ({ ruleId }: TaskRow) => filings.some(({ key }) => key === ruleId)

  const added = due.filter((task) => !knownKeys.has(keyOf(task)))
  // A pending task that is no longer due goes if its day lies in the current span, if it was
  // listed only for the past, or if its filing is not chosen any more. What remains is the open
  // task of a passed month whose filing is still chosen: it simply fell out of the span and
  // somebody still has to deal with it.
  const withdrawn = pending.filter(
    (task) => !dueDays.has(keyOf(task)) && (task.dueDate >= span.from || isOlderThanCalendar(task) || !isChosen(task)),
  )
  // A task that is not in the due list falls back to its own day and so never counts as moved. If
  // the announced day goes from 2026-10-15 to 2026-10-20, the pending task is kept under its id
  // and gets the new day.
  const moved = pending.flatMap((task) => {
    const dueDate = dueDays.get(keyOf(task)) ?? task.dueDate
    return dueDate === task.dueDate ? [] : [{ id: task.id, dueDate }]
  })

  // Repeated in the delete and the update because updateTask does not hold the filings: a task
  // ticked off since the read above must be neither removed nor moved.
  const isPending = eq(taxCalendarTasks.status, 'pending')
  // Drizzle throws on an empty list of values. There is no conflict clause either, so a row for
  // the same rule and period added since the read would break the unique key and fail the call.
  if (added.length > 0) await db.insert(taxCalendarTasks).values(added)
  if (withdrawn.length > 0) {
    const ids = withdrawn.map(({ id }) => id)
    await db.delete(taxCalendarTasks).where(and(inArray(taxCalendarTasks.id, ids), isPending))
  }
  for (const { id, dueDate } of moved) {
    await db
      .update(taxCalendarTasks)
      .set({ dueDate })
      .where(and(eq(taxCalendarTasks.id, id), isPending))
  }
  // A moved task counts with its new day, a withdrawn one with the day it had.
  return { inserted: added.length, affected: [...added, ...withdrawn, ...moved].map(({ dueDate }) => dueDate) }
}

/** Listed because the books went back to the founding. */
const isOlderThanCalendar = ({ dueDate, createdAt }: TaskRow) => dueDate < firstOfMonth(accountingDay(createdAt))

/**
 * A task whose rule filingOf does not know is still shown, under its rule key.
 */
export const toTask = ({ id, ruleId, period, dueDate, status }: TaskRow): TaxCalendarTask => ({
  id,
  rule_id: ruleId,
  rule_display_name: filingOf(ruleId)?.name ?? ruleId,
  period_label: filingPeriodLabel(period),
  due_date: dueDate,
  status,
})

interface TaskFilter {
  from?: Day | undefined
  to?: Day | undefined
  status?: TaskStatus | undefined
}

export const tasksBetween = async (db: Db, filter: TaskFilter): Promise<TaxCalendarTask[]> =>
  (await taskRows(db, filter)).map(toTask)

/**
 * Both days are inclusive, and a filter that is not given is left out of the condition. Up to one
 * row more than mostRows is fetched, so a result of that length shows that the list was cut. The
 * id as last sort key keeps the order stable.
 */
export const taskRows = (db: Db, { from, to, status }: TaskFilter): Promise<TaskRow[]> =>
  db
    .select()
    .from(taxCalendarTasks)
    .where(
      and(
        from ? gte(taxCalendarTasks.dueDate, from) : undefined,
        to ? lte(taxCalendarTasks.dueDate, to) : undefined,
        status ? eq(taxCalendarTasks.status, status) : undefined,
      ),
    )
    .orderBy(asc(taxCalendarTasks.dueDate), asc(taxCalendarTasks.createdAt), asc(taxCalendarTasks.id))
    .limit(taxCalendarApi.tasks.mostRows + 1)

/** Up to which day the filings of a month are made. */
export const filingDayIn = async (db: Db, month: string): Promise<Day> => dueIn(await announcedDays(db), month)

/** What was due before it came into the calendar, others may have filed. */
export const cameInTime = (task: SQL | typeof taxCalendarTasks): SQL =>
  sql`(${task}.created_at at time zone 'Asia/Shanghai')::date <= ${task}.due_date`

/** The earliest first. Where the books begin with the company, nobody else can have made any of them. */
export async function overdueFilings(db: Db, today: Day): Promise<TaxCalendarTask[]> {
  // If the books do not reach back to the founding, a task created on 2026-08-10 for 2026-07-15 is
  // left out. Otherwise isOwn is undefined, which and() ignores, and it counts as overdue.
  const isOwn = (await foundingInBooks(db)) ? undefined : cameInTime(taxCalendarTasks)
  const { status, dueDate, id } = taxCalendarTasks
  const rows = await db
    .select()
    .from(taxCalendarTasks)
    .where(and(eq(status, 'pending'), lt(dueDate, today), isOwn))
    .orderBy(asc(dueDate), asc(id))
  return rows.map(toTask)
}

export async function updateTask({ db, user, params, body, now, record }: CallOf<typeof taxCalendarApi.updateTask>) {
  const id = existingId(params.id, '报税待办')
  // The row stays locked until the transaction ends, so that two people ticking the same task take
  // turns and the status compared below is the current one.
  const [before] = await db.select().from(taxCalendarTasks).where(eq(taxCalendarTasks.id, id)).for('update')
  if (!before) throw notFound('报税待办')
  const isDone = body.status === 'done'
  const task = { ...before, status: body.status }
  const { rule_display_name: name, period_label: period } = toTask(task)
  record({
    action: 'update',
    entityType: 'tax_task',
    entityId: id,
    entityDescription: `${name} ${period}`,
    oldValues: { status: before.status },
    newValues: { status: body.status },
  })
  // Sending the same status again must not replace who did it and when, nor announce a change that
  // did not happen.
  if (before.status === body.status) return toTask(task)
  await db
    .update(taxCalendarTasks)
    .set({ status: body.status, doneBy: isDone ? user.id : null, doneAt: isDone ? now : null })
    .where(eq(taxCalendarTasks.id, id))
  await announce(db, filingTicked, { rule: task.ruleId, period: task.period, isDone, now })
  return toTask(task)
}

/** For areas with filings of their own, whose records then say the same as the calendar. */
export const filingTicked = happening<{ rule: string; period: FilingPeriod; isDone: boolean; now: Date }>()

/** The other way round: such an area knows that a filing has been made. */
export async function tickOff(
  db: Db,
  { rule, period, userId, now }: { rule: FilingKey; period: FilingPeriod; userId: string; now: Date },
): Promise<void> {
  // Only a pending task matches: one already done keeps its person and time, and without a task
  // nothing happens. Unlike updateTask this announces nothing, as the calling area would hear its
  // own news.
  const { ruleId, status } = taxCalendarTasks
  await db
    .update(taxCalendarTasks)
    .set({ status: 'done', doneBy: userId, doneAt: now })
    .where(and(eq(ruleId, rule), eq(taxCalendarTasks.period, period), eq(status, 'pending')))
}
