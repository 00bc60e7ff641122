/*
 * Lets operators list, save, delete and import the announced filing days, and has the tasks of the
 * companies renewed after a change. Saving or deleting a single record queues the renewal as a
 * job. Import and regeneration run it themselves, outside a transaction of their own, because they
 * answer how many tasks it touched.
 */
import { eq } from 'drizzle-orm'
import { taxCalendarAdminApi } from '#domain/tax/calendar/admin-api.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { renewAfterChange, renewAllTasks } from './all-companies.ts'
import { checkAsSeen, eventsOf, importDays, periodsOf, readImport, saveEvent, savePeriod } from './announced-days.ts'
import { taxCalendarEvents, taxCalendarPeriods } from './tables.ts'

/**
 * Months and events share one name, so that saves of either kind wait for each other.
 */
const holdDays = (db: Db) => hold(db, 'announced days')

/** The operators keep the announced days; every company's tasks follow them. */
export const calendarAdminRoutes = serve(taxCalendarAdminApi, {
  periods: async ({ db, query }) => ({ periods: await periodsOf(db, query.year) }),
  savePeriod: async ({ db, body: { seen, ...body }, now, record }) => {
    await holdDays(db)
    // Read only after the hold is taken: otherwise two editors could both find no record, and the
    // later save would replace the earlier one unnoticed.
    const known = (await periodsOf(db, body.year)).find(({ month }) => month === body.month)
    checkAsSeen(known, { seen, ...body })
    // Marks the record as entered by hand, which keeps later imports from overwriting it.
    const period = { ...body, source: 'manual' } as const
    // By default the save overwrites what is there, so a row comes back from an insert and an
    // update alike, and none is an error rather than a skipped record.
    const saved = await savePeriod(db, period)
    if (!saved) throw new Error('the saved month is not visible')
    await renewAfterChange(db, now)
    const { id } = saved
    record({ action: 'update', entityType: 'tax_calendar', entityId: id, newValues: body })
    return { id, ...period }
  },
  deletePeriod: async ({ db, params, now }) => {
    const id = existingId(params.id, '月度税期')
    // The returned row tells whether there was one. An id that is already gone ends as not found,
    // and no renewal is queued.
    const [gone] = await db.delete(taxCalendarPeriods).where(eq(taxCalendarPeriods.id, id)).returning()
    if (!gone) throw notFound('月度税期')
    await renewAfterChange(db, now)
    return { id }
  },
  events: async ({ db, query }) => ({ events: await eventsOf(db, query.year) }),
  saveEvent: async ({ db, body: { seen, ...body }, now, record }) => {
    await holdDays(db)
    // Within a year an event is known by its key, as a period is by its month.
    const known = (await eventsOf(db, body.year)).find((event) => event.event_key === body.event_key)
    checkAsSeen(known, { seen, ...body })
    const event = { ...body, source: 'manual' } as const
    const saved = await saveEvent(db, event)
    if (!saved) throw new Error('the saved event is not visible')
    await renewAfterChange(db, now)
    const { id } = saved
    record({ action: 'update', entityType: 'tax_calendar', entityId: id, newValues: body })
    return { id, ...event }
  },
  deleteEvent: async ({ db, params, now }) => {
    const id = existingId(params.id, '特殊事项')
    const [gone] = await db.delete(taxCalendarEvents).where(eq(taxCalendarEvents.id, id)).returning()
    if (!gone) throw notFound('特殊事项')
    await renewAfterChange(db, now)
    return { id }
  },
  bulkImport: apart(async ({ body, now, service, transact }) => {
    // Read before the transaction opens, so that a faulty document is refused with nothing
    // written.
    const document = readImport(body)
    // Days and log entry are written together. The transaction ends before the renewal starts, as
    // that works through the service and has to find the new days.
    const report = await transact(async (db) => {
      const { year, source } = document
      const imported = await importDays(db, document)
      const act = { action: 'import', entityType: 'tax_calendar', newValues: { year, source } } as const
      await logAct(db, act)
      return imported
    })
    return { ...report, regenerated_tasks: (await renewAllTasks(service, now)).length }
  }),
  regenerateAll: apart(async ({ query, now, service, transact }) => {
    const affected = await renewAllTasks(service, now)
    // The renewal covers tasks of any year; only the count is limited. A due day of 2027-01-15
    // begins with 2027 and counts for that year.
    const regenerated = affected.filter((day) => day.startsWith(String(query.year))).length
    const act = { action: 'execute', entityType: 'tax_calendar', affectedRows: regenerated } as const
    await transact((db) => logAct(db, act))
    return { regenerated }
  }),
})
