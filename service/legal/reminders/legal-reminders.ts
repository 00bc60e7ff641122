/*
 * Lists legal reminders, ticks them off and supplies them to the compliance calendar. The list
 * route and the calendar source both read through remindersBetween, which applies the member's
 * limits from openReminders. The update route applies the same limits when it locks a row, so a
 * hidden reminder is answered as not found.
 */
import { and, asc, eq, gte, lte, ne, notInArray, or, type SQL } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { addressOfContract } from '#domain/legal/address.ts'
import { type LegalReminder, legalRemindersApi } from '#domain/legal/reminders/api.ts'
import type { Member } from '../../core/access/access.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { seesTerms } from '../../payroll/index.ts'
import type { CalendarSource } from '../../tax/index.ts'
import { contracts } from '../contracts/tables.ts'
import { legalReminders } from './tables.ts'

type Row = typeof legalReminders.$inferSelect

/** What belongs to labour contracts is only for whom payroll lets see those. */
const openReminders = (db: Db, member: Member): SQL | undefined =>
  seesTerms(member)
    ? undefined
    : notInArray(
        legalReminders.sourceId,
        db.select({ id: contracts.id }).from(contracts).where(eq(contracts.contractType, 'labor')),
      )

interface Span {
  from?: Day | undefined
  to?: Day | undefined
  /** Those before it, too, that nobody has ticked off. */
  withOverdue?: boolean
}

/**
 * A missing bound adds no condition. withOverdue loosens only the lower one: from 2027-01-01, a
 * pending row due on 2026-12-20 is included and a done one is not, while the upper bound holds for
 * both. One row beyond mostRows is read, so that too long a result can be told from a full one.
 */
const remindersBetween = (db: Db, member: Member, { from, to, withOverdue }: Span) =>
  db
    .select()
    .from(legalReminders)
    .where(
      and(
        from
          ? or(gte(legalReminders.dueDate, from), withOverdue ? ne(legalReminders.status, 'done') : undefined)
          : undefined,
        to ? lte(legalReminders.dueDate, to) : undefined,
        openReminders(db, member),
      ),
    )
    .orderBy(asc(legalReminders.dueDate), asc(legalReminders.id))
    .limit(legalRemindersApi.list.mostRows + 1)

const toReminder = ({ id, title, dueDate, status }: Row): LegalReminder => ({ id, title, due_date: dueDate, status })

export const legalReminderRoutes = serve(legalRemindersApi, {
  list: async ({ db, member, query }) => ({ items: (await remindersBetween(db, member, query)).map(toReminder) }),
  update: async ({ db, member, user, params, body: { status }, now }) => {
    const id = existingId(params.id, '法务提醒')
    const wanted = and(eq(legalReminders.id, id), openReminders(db, member))
    // The lock lasts until the transaction ends, so of two simultaneous changes the second sees
    // the status left by the first.
    const [before] = await db.select().from(legalReminders).where(wanted).for('update')
    if (!before) throw notFound('法务提醒')
    // Repeating a status writes nothing and logs nothing, which keeps the first doneBy and doneAt.
    if (before.status === status) return toReminder(before)
    const isDone = status === 'done'
    // Reopening clears person and time, so neither is left beside a status other than done.
    await db
      .update(legalReminders)
      .set({ status, doneBy: isDone ? user.id : null, doneAt: isDone ? now : null })
      .where(eq(legalReminders.id, id))
    await logAct(db, {
      action: 'update',
      entityType: 'legal_reminder',
      entityId: id,
      entityDescription: before.title,
      oldValues: { status: before.status },
      newValues: { status },
    })
    return toReminder({ ...before, status })
  },
})

export const legalReminderSource: CalendarSource = {
  type: 'legal_reminder',
  permissions: ['legal_reminder:view'],
  // The prefix marks the event's id as that of a legal reminder; source_id carries the bare id
  // that the update route takes. Sources other than contracts link to the demand tab.
  find: async (db, { member, ...span }) =>
    (await remindersBetween(db, member, span)).map(({ id, title, dueDate, status, sourceType, sourceId }) => ({
      id: `legal_reminder:${id}`,
      title,
      source_id: id,
      category: 'legal',
      due_date: dueDate,
      status,
      deep_link: sourceType === 'contract' ? addressOfContract(sourceId) : '/legal?tab=demand',
    })),
}
