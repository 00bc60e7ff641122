/*
 * Tells people about contract reminders whose day has come. A daily job queues remindOfContracts
 * for the next daytime; that job finds the companies with due rows and runs remindCompany in each.
 * There one update marks the rows as sent and returns them, wordsOf phrases them, and notify
 * passes them to the listeners of the contract. A reminder that no longer needs a word stays
 * marked as sent without a notice.
 */
import { and, eq, inArray, lte, sql } from 'drizzle-orm'
import { accountingDay, type Day, daysBetween } from '#domain/dates.ts'
import { afterRenewal } from '#domain/legal/reminders/days.ts'
import { formatAmount } from '#domain/money.ts'
import { memberNow, membersWho } from '../../core/access/access.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import { inEachCompany } from '../../core/companies/each-company.ts'
import { inOpenCompany } from '../../core/companies/open-companies.ts'
import { acrossWorkspaces, type Db } from '../../core/database/database.ts'
import { apart } from '../../core/http/serve.ts'
import { nextDaytime } from '../../core/jobs/daytime.ts'
import { enqueue, type Job, job, returningJob } from '../../core/jobs/jobs.ts'
import { notify } from '../../core/news/notify.ts'
import { Refusal } from '../../core/refusal.ts'
import { seesTerms } from '../../payroll/index.ts'
import { mayReadContracts } from '../contracts/find.ts'
import type { StoredContract } from '../contracts/happenings.ts'
import { contracts } from '../contracts/tables.ts'
import { type Duty, readDuties } from '../duties/read-duties.ts'
import { contractObligations } from '../duties/tables.ts'
import { contractReminders } from './tables.ts'

const remindLater = (db: Db, now: Date) =>
  enqueue(db, remindOfContracts, {}, { now, dueAt: nextDaytime(now), key: 'next' })

export const dailyContractReminders = returningJob('daily contract reminders', 'day', ({ db, now }) =>
  remindLater(db, now),
)

/** Also what fell due while the service stood still. */
export const remindOfContracts: Job = job(
  'contract reminders',
  apart(async ({ service, now, transact }) => {
    // A run that starts at night sends nothing and queues itself for the next daytime.
    if (nextDaytime(now) > now) return transact((db) => remindLater(db, now))
    // No company is chosen yet, so the day is accountingDay and not companyDay. remindCompany
    // selects by the same day and so finds the rows for which its company was picked.
    const { rows } = await transact((db) =>
      acrossWorkspaces(db, () =>
        db.execute<{ workspace_id: string }>(sql`
          select distinct workspace_id from contract_reminders
          where status = 'pending' and remind_on <= ${accountingDay(now)} and ${inOpenCompany}`),
      ),
    )
    const companies = rows.map(({ workspace_id }) => workspace_id)
    return inEachCompany(service, companies, (db, workspaceId) => remindCompany(db, workspaceId, now))
  }),
)

type ReminderRow = typeof contractReminders.$inferSelect

async function remindCompany(db: Db, workspaceId: string, now: Date): Promise<void> {
  // Marking and reading are one statement, so a second run finds the rows no longer pending and
  // nobody is told twice. Comparing with lte and not eq picks up days on which no job ran.
  const due = await db
    .update(contractReminders)
    .set({ status: 'sent', sentAt: now })
    .where(and(eq(contractReminders.status, 'pending'), lte(contractReminders.remindOn, accountingDay(now))))
    .returning()
  if (due.length === 0) return
  const today = await companyDay(db, now)
  const contractIds = [...new Set(due.map(({ contractId }) => contractId))]
  const found = await db.select().from(contracts).where(inArray(contracts.id, contractIds))
  const contractOf = new Map(found.map((contract) => [contract.id, contract]))
  const dutyIds = due.flatMap(({ obligationId }) => obligationId ?? [])
  const duties = dutyIds.length > 0 ? await readDuties(db, [inArray(contractObligations.id, dutyIds)], today) : []
  const dutyOf = new Map(duties.map((duty) => [duty.row.id, duty]))
  const listeners = await listenersIn(db, workspaceId, now)
  for (const reminder of due) {
    const contract = contractOf.get(reminder.contractId)
    const words = contract && wordsOf(reminder, contract, dutyOf.get(reminder.obligationId ?? ''), today)
    if (!words) continue
    // The key holds the due date beside the id because a reminder whose date moves is opened again
    // under its old id, and its next notice must not pass for the earlier one.
    const notice = {
      type: 'contract_reminder',
      workspaceId,
      ...words,
      metadata: {
        contract_id: contract.id,
        ...(reminder.obligationId && { obligation_id: reminder.obligationId }),
      },
      key: `contract reminder ${reminder.id} ${reminder.dueDate}`,
    } as const
    await notify(db, await listeners(contract), notice, now)
  }
}

function whenDue(dueDate: Day, today: Day): string {
  // On 2026-12-26, an end on 2027-01-24 gives 29 days, one on the same day gives 0, and one on
  // 2026-12-24 gives -2 and is told as past.
  const days = daysBetween(today, dueDate)
  if (days < 0) return `已于 ${dueDate} 到期`
  return days === 0 ? '今天到期' : `将在 ${days} 天后到期`
}

/** What has been paid or has renewed itself meanwhile needs no word. */
function wordsOf(
  { obligationId, daysBefore, dueDate }: ReminderRow,
  { title, partyB, currency, autoRenewal }: StoredContract,
  duty: Duty | undefined,
  today: Day,
): { title: string; content: string } | undefined {
  const when = whenDue(dueDate, today)
  if (obligationId) {
    // Silent when the duty was not found, is no longer pending, or is fully covered by bank
    // transactions.
    if (duty?.state.status !== 'pending' || duty.state.completion.bank_transaction === 1) return undefined
    // Only the open part is named: of 200 planned with 50 allocated, the notice says 150.
    const open = formatAmount(duty.row.plannedAmount - duty.state.allocated.bank_transaction, currency)
    const is = duty.row.direction === 'receivable' ? '应收款' : '应付款'
    return { title: `${is}${when}：${title}`, content: `${duty.row.title} ${open}，${partyB}，到期日 ${dueDate}` }
  }
  // Must come before the test for past ends below, which would otherwise silence this reminder: it
  // is sent after the end of a contract that renews itself.
  if (daysBefore === afterRenewal) {
    const content = `${partyB}，原到期日 ${dueDate}。请填写新的到期日，以便继续提醒。`
    return { title: `合同已自动续约：${title}`, content }
  }
  // The old end of a renewed contract means nothing any more. Without renewal a past end is still
  // told, only late.
  if (autoRenewal && dueDate < today) return undefined
  return {
    title: `合同${when}：${title}`,
    content: `${partyB}，到期日 ${dueDate}${autoRenewal ? '，届时自动续约' : ''}`,
  }
}

/** Who hears of a contract: its author and whoever sets reminders, as far as they may see it. */
async function listenersIn(db: Db, workspaceId: string, now: Date) {
  const reminding = await membersWho(db, 'contracts:remind', now)
  // Shared by all contracts of the run, so each person is looked up once. Those refused are kept
  // as undefined, which is why has is asked and not get.
  const known = new Map<string, Awaited<ReturnType<typeof memberNow>> | undefined>()
  const memberOf = async (userId: string) => {
    if (!known.has(userId)) {
      // Only a Refusal counts as having no member; any other error goes up and stops the work
      // instead of quietly dropping a listener.
      const member = await memberNow(db, { workspaceId, userId, scopes: null, now }).catch((error: unknown) => {
        if (error instanceof Refusal) return undefined
        throw error
      })
      known.set(userId, member)
    }
    return known.get(userId)
  }
  return async ({ createdBy, contractType }: StoredContract): Promise<string[]> => {
    const people: string[] = []
    // The set names an author who also sets reminders only once, and a contract without an author
    // simply adds nobody.
    for (const userId of new Set([...(createdBy ? [createdBy] : []), ...reminding])) {
      const member = await memberOf(userId)
      if (!member || !mayReadContracts(member)) continue
      // Labour contracts ask for more than the right to read contracts: the member must also pass
      // seesTerms.
      if (contractType !== 'labor' || seesTerms(member)) people.push(userId)
    }
    return people
  }
}
