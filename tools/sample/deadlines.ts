/*
 * Gives a sample company its tax filings and a contract that soon runs out. The filings are set up
 * as of the start of last month, so that some can already be past due; those are marked done
 * except the latest. The lease is then inserted and announced through the same database handle,
 * with the company's name from the filings as its second party.
 */
import { and, desc, lt, ne } from 'drizzle-orm'
import { addDays, addMonths, type Day, firstOfMonth, momentOf } from '#domain/dates.ts'
import type { Author } from '#service/bookkeeping/index.ts'
import type { Db } from '#service/core/database/database.ts'
import { announce } from '#service/core/events.ts'
import { newId } from '#service/core/ids.ts'
import { takePart } from '#service/happenings.ts'
import { contractSaved } from '#service/legal/contracts/happenings.ts'
import { contracts } from '#service/legal/contracts/tables.ts'
import { chooseDefaults } from '#service/tax/calendar/choices.ts'
import { holdFilings } from '#service/tax/calendar/company.ts'
import { taxCalendarTasks } from '#service/tax/calendar/tables.ts'
import { renewTasks } from '#service/tax/calendar/tasks.ts'

// Runs on import, and so before anything here is announced.
takePart()

/** Filings since last month, of which one has been forgotten, and a lease that ends within the week. */
export async function keepDeadlines(db: Db, author: Author, today: Day, now: Date): Promise<void> {
  // For today at 2027-01-05 this is nine o'clock on 2026-12-01.
  const begun = momentOf(firstOfMonth(addMonths(today, -1)), 9)
  const company = await holdFilings(db)
  await chooseDefaults(db, company, begun)
  await renewTasks(db, company, begun)
  const isPast = lt(taxCalendarTasks.dueDate, today)
  // The filing due most recently is the one left open; `ruleId` decides between filings due on the
  // same day, so the choice doesn't depend on the order of the rows.
  const [forgotten] = await db
    .select({ id: taxCalendarTasks.id })
    .from(taxCalendarTasks)
    .where(isPast)
    .orderBy(desc(taxCalendarTasks.dueDate), desc(taxCalendarTasks.ruleId))
    .limit(1)
  if (forgotten) {
    const done = { status: 'done', doneBy: author.userId, doneAt: now } as const
    await db
      .update(taxCalendarTasks)
      .set(done)
      .where(and(isPast, ne(taxCalendarTasks.id, forgotten.id)))
  }
  await endLease(db, author, company.name, today, now)
}

async function endLease(
  db: Db,
  { workspaceId, userId }: Author,
  company: string,
  today: Day,
  now: Date,
): Promise<void> {
  // With today at 2027-01-05 the lease runs from 2026-01-11 to 2027-01-10, a full year. Five days
  // are left, which is inside both the 30 and the 7 days of `alertDays`.
  const [contract] = await db
    .insert(contracts)
    .values({
      workspaceId,
      id: newId(now.getTime()),
      draftId: newId(now.getTime()),
      title: '仓库租赁合同',
      contractType: 'rental',
      partyA: '杭州拱北仓储',
      partyB: company,
      currency: 'CNY',
      effectiveDate: addDays(addMonths(today, -12), 6),
      expiryDate: addDays(today, 5),
      autoRenewal: false,
      renewalNoticeDays: 30,
      alertDays: [30, 7],
      status: 'active',
      extraction: { sourceKind: 'text', confidence: 1, warnings: [] },
      createdBy: userId,
      createdAt: now,
      updatedAt: now,
    })
    .returning()
  // The insert alone tells nobody; whatever follows from a saved contract hangs on this event.
  if (contract) await announce(db, contractSaved, { contract, userId, now })
}
