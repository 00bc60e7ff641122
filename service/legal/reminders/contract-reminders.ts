/*
 * Keeps a contract's reminder rows in step with its end date and its payments, and serves the
 * routes that list, add and cancel them. A saved contract goes through moveReminders, which renews
 * its deadlines and its pending end reminders; moved payments go to remindOfPayments. Both paths
 * delete pending rows first and then upsert, so rows already sent survive and open again only when
 * their due date differs. Rows with daysBefore belong to the end, rows with obligationId to a
 * payment.
 */
import { and, asc, eq, inArray, isNotNull, isNull, sql } from 'drizzle-orm'
import { addDays, type Day, daysBetween } from '#domain/dates.ts'
import { type ContractReminder, contractRemindersApi } from '#domain/legal/reminders/api.ts'
import {
  afterRenewal,
  contractDeadlines,
  endRemindersOf,
  paymentReminderOn,
  reminderDaysOf,
} from '#domain/legal/reminders/days.ts'
import { logAct } from '../../core/audit/audit.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import type { AnswerTo } from '../../core/events.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, refuse } from '../../core/refusal.ts'
import { findContract, holdContract, openContracts } from '../contracts/find.ts'
import type { contractRemoved, contractSaved, StoredContract } from '../contracts/happenings.ts'
import { contracts } from '../contracts/tables.ts'
import { isOwed } from '../duties/owed.ts'
import type { paymentsMoved } from '../duties/plan.ts'
import { ofContracts } from '../duties/read-duties.ts'
import { contractObligations } from '../duties/tables.ts'
import { dropDeadlines, keepDeadlines } from './deadlines.ts'
import { contractReminders as reminders } from './tables.ts'

const sourceOf = ({ workspaceId, id }: StoredContract) =>
  ({ workspaceId, sourceType: 'contract', sourceId: id }) as const

export const moveReminders: AnswerTo<typeof contractSaved> = async (db, { contract, before, now }) => {
  // A save that leaves these terms alone must not lay the rows again, or a reminder cancelled by
  // hand would come back. A contract without a former state goes on in any case.
  if (before && termOf(before) === termOf(contract)) return
  const today = await companyDay(db, now)
  // For a contract that is not active the empty list clears its pending deadlines.
  await keepDeadlines(
    db,
    sourceOf(contract),
    contract.status === 'active' ? contractDeadlines(contract, today) : [],
    now,
  )
  await moveEndReminders(db, contract, before, { today, now })
  // A change of status concerns all payments, hence no ids. Changes to the payments themselves
  // arrive through movePaymentReminders.
  if (before && before.status !== contract.status) await remindOfPayments(db, contract, undefined, now)
}

export const movePaymentReminders: AnswerTo<typeof paymentsMoved> = (db, { contract, ids, now }) =>
  remindOfPayments(db, contract, ids, now)

export const dropReminders: AnswerTo<typeof contractRemoved> = (db, { contract }) =>
  dropDeadlines(db, sourceOf(contract))

/** What the reminders of an end rest on. */
const termOf = ({ title, status, expiryDate, autoRenewal, renewalNoticeDays, alertDays }: StoredContract): string =>
  JSON.stringify([title, status, expiryDate, autoRenewal, renewalNoticeDays, alertDays])

/**
 * The company's day decides which dates have passed; the instant stamps the rows and goes into
 * their ids.
 */
interface Time {
  today: Day
  now: Date
}

/** Those that were added by hand move along; those of alert days that are no more go. */
async function moveEndReminders(
  db: Db,
  contract: StoredContract,
  before: StoredContract | undefined,
  time: Time,
): Promise<void> {
  // Payment reminders are inserted without daysBefore, so this condition leaves them alone.
  const ofEnd = and(eq(reminders.contractId, contract.id), isNotNull(reminders.daysBefore))
  const pending = await db
    .delete(reminders)
    .where(and(ofEnd, eq(reminders.status, 'pending')))
    .returning({ days: reminders.daysBefore })
  const former = before ? reminderDaysOf(before) : []
  // Say the alert days go from 30 and 7 to 60 while rows for 7 and 0 are pending: 7 was a former
  // alert day and drops out, 0 was not and is laid again beside 60. This works only because the
  // delete above returns the rows it removes.
  const added = pending.flatMap(({ days }) => (days === null || former.includes(days) ? [] : [days]))
  if (contract.status === 'active') await addEndReminders(db, contract, [...reminderDaysOf(contract), ...added], time)
}

/**
 * In the upsert, excluded is the row that was to be inserted. With an equal due date the stored
 * row stays untouched, so a sent reminder is not sent again; with another date it becomes pending
 * and loses its sentAt, but keeps its id.
 */
const whenMoved = {
  set: { remindOn: sql`excluded.remind_on`, dueDate: sql`excluded.due_date`, status: 'pending', sentAt: null },
  setWhere: sql`contract_reminders.due_date <> excluded.due_date`,
} as const

async function addEndReminders(
  db: Db,
  { workspaceId, id: contractId, expiryDate }: StoredContract,
  days: readonly number[],
  { today, now }: Time,
): Promise<void> {
  if (!expiryDate) return
  const shared = { workspaceId, contractId, dueDate: expiryDate, createdAt: now }
  const rows = endRemindersOf(expiryDate, days, today).map((row) => ({ ...row, ...shared, id: newId(now.getTime()) }))
  // Drizzle throws on an insert without values, and there may be no row to lay once the chosen
  // days are over.
  if (rows.length === 0) return
  // Postgres needs a unique index on exactly these columns to detect the conflict, so a change
  // here has to go with one in the table.
  const target = [reminders.workspaceId, reminders.contractId, reminders.daysBefore]
  await db
    .insert(reminders)
    .values(rows)
    .onConflictDoUpdate({ target, ...whenMoved })
}

/** Each payment that is still to come has one. */
async function remindOfPayments(
  db: Db,
  contract: StoredContract,
  ids: readonly string[] | undefined,
  now: Date,
): Promise<void> {
  const today = await companyDay(db, now)
  const these = ids && inArray(contractObligations.id, [...ids])
  const duties = await db
    .select({ duty: contractObligations })
    .from(contractObligations)
    .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
    .where(and(ofContracts([contract.id]), these, isOwed, isNull(contractObligations.resolution)))
  const rows = duties.flatMap(({ duty: { id: obligationId, dueDate } }) => {
    // A draft yields no rows, yet the delete below still runs and takes away what was pending
    // before.
    const remindOn = contract.status === 'draft' ? undefined : paymentReminderOn(dueDate, today)
    const { workspaceId, id: contractId } = contract
    return remindOn
      ? [{ workspaceId, id: newId(now.getTime()), contractId, obligationId, remindOn, dueDate, createdAt: now }]
      : []
  })
  // This has to come before the early return: a payment that is settled or no longer listed gets
  // no new row, and its pending reminder must still go.
  await db
    .delete(reminders)
    .where(
      and(
        eq(reminders.contractId, contract.id),
        eq(reminders.status, 'pending'),
        ids ? inArray(reminders.obligationId, [...ids]) : isNotNull(reminders.obligationId),
      ),
    )
  if (rows.length === 0) return
  const target = [reminders.workspaceId, reminders.obligationId]
  await db
    .insert(reminders)
    .values(rows)
    .onConflictDoUpdate({ target, ...whenMoved })
}

async function remindersOf(db: Db, contractId: string): Promise<ContractReminder[]> {
  const rows = await db
    .select({ reminder: reminders, payment: contractObligations.title })
    .from(reminders)
    .leftJoin(contractObligations, eq(contractObligations.id, reminders.obligationId))
    .where(eq(reminders.contractId, contractId))
    .orderBy(asc(reminders.remindOn), asc(reminders.id))
  return rows.map(({ reminder: { id, status, remindOn, dueDate, daysBefore }, payment }) => {
    // afterRenewal marks the reminder that asks for a new end date. It is not a number of days
    // ahead, so days_before is null for it, as for payments.
    const isRenewed = daysBefore === afterRenewal
    const about = isRenewed ? '填写续约后的到期日' : payment
    // Counted from the two dates and not read from the stored value: a reminder on 2026-12-23 for
    // an end on 2026-12-27 shows 4.
    const ahead = isRenewed || daysBefore === null ? null : daysBetween(remindOn, dueDate)
    return { id, status, remind_at: remindOn, days_before: ahead, about }
  })
}

export const contractReminderRoutes = serve(contractRemindersApi, {
  list: async ({ db, member, query }) => {
    const contract = await findContract(db, member, query.contract_id)
    return { reminders: await remindersOf(db, contract.id) }
  },
  autoGenerate: async ({ db, member, body, now }) => {
    const contract = await holdContract(db, member, body.contract_id)
    // moveEndReminders lays nothing for a contract that is not active, so none can be added by
    // hand either.
    if (contract.status !== 'active') {
      throw refuse(422, 'CONTRACT_NOT_ACTIVE', '只有生效中的合同才能设置到期提醒，请先修改合同状态')
    }
    const { expiryDate } = contract
    if (!expiryDate) throw refuse(422, 'CONTRACT_WITHOUT_END', '合同没有到期日，请先编辑合同并填写到期日')
    const today = await companyDay(db, now)
    // One day still to come is enough. On 2026-12-23, an end on 2026-12-24 with days 30 and 0
    // passes, because 0 gives the 24th. An empty list would be refused, since every holds for it.
    if (body.days_before.every((days) => addDays(expiryDate, -days) < today)) {
      throw refuse(422, 'REMINDERS_IN_PAST', '这些提醒日都已过去，请检查合同的到期日')
    }
    // Asking twice for the same days does no harm: the due date is equal, so the upsert leaves the
    // stored rows as they are.
    await addEndReminders(db, contract, body.days_before, { today, now })
    await logAct(db, {
      action: 'create',
      entityType: 'contract_reminder',
      entityId: contract.id,
      entityDescription: `到期提醒：${contract.title}`,
    })
    return { reminders: await remindersOf(db, contract.id) }
  },
  cancel: async ({ db, member, params }) => {
    const id = existingId(params.id, '提醒')
    // The join holds the lookup to what openContracts admits; a reminder outside it gets the same
    // answer as one already gone.
    const [found] = await db
      .select({ title: contracts.title })
      .from(reminders)
      .innerJoin(contracts, eq(contracts.id, reminders.contractId))
      .where(and(eq(reminders.id, id), openContracts(member)))
    // Whoever cancels it a second time has what was wanted.
    if (!found) return { id }
    // The status is tested in the delete itself, so a reminder sent since the lookup stays, and
    // zero removed rows turn into a refusal.
    const removed = await db.delete(reminders).where(and(eq(reminders.id, id), eq(reminders.status, 'pending')))
    if (removed.rowCount === 0) throw changedMeanwhile('这条提醒已经发送，无需取消')
    await logAct(db, {
      action: 'delete',
      entityType: 'contract_reminder',
      entityId: id,
      entityDescription: `取消提醒：${found.title}`,
    })
    return { id }
  },
})
