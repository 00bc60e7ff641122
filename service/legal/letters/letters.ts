/*
 * Works out what a demand letter claims and until when the claim can go to court, and stores the
 * letter. Preview and saving share the rules for interest and due date, so the same form gives the
 * same sums on the same day. Saving writes the row first, then hands its deadlines to the
 * reminders and logs the act, since both need the id of the row that was really kept.
 */
import { getTableColumns, sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { StoredDemandLetter } from '#domain/legal/letters/api.ts'
import { limitationAfter, limitationOfDebt } from '#domain/legal/letters/claims.ts'
import type { DemandLetterForm, NewDemandLetter } from '#domain/legal/letters/inputs.ts'
import { interestOn } from '#domain/legal/letters/interest.ts'
import type { Deadline } from '#domain/legal/reminders/days.ts'
import { type Cents, toDecimal } from '#domain/money.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { notFound, refuse } from '../../core/refusal.ts'
import { workspaces } from '../../core/tables.ts'
import { keepDeadlines } from '../reminders/deadlines.ts'
import { demandLetters } from './tables.ts'

/** Only the company itself demands what it is owed. */
export async function creditorName(db: Db): Promise<string> {
  const [company] = await db.select({ name: workspaces.name, legalName: workspaces.legalName }).from(workspaces)
  if (!company) throw notFound('工作区')
  // An empty legal name falls back to the plain name too, which ?? wouldn't do.
  return company.legalName || company.name
}

/**
 * A typed interest of 0 stands; only a missing one is calculated up to today.
 */
export const interestIn = (form: DemandLetterForm, today: Day): Cents => form.interest ?? interestOn(form, today)

export function checkDueDate({ payment_due_date: day }: DemandLetterForm, today: Day): void {
  // Days are ISO strings, which sort as dates. Today itself passes, and so does a form without a
  // date.
  if (day && day < today)
    throw refuse(422, 'VALIDATION_ERROR', '要求还款日期不能早于今天，请重新选择', {
      issues: [{ path: 'payment_due_date', message: '要求还款日期不能早于今天' }],
    })
}

/** A demand begins the years anew when it arrives, which is today at the earliest, but revives no claim. */
function deadlineOf(letter: DemandLetterForm, today: Day) {
  const before = limitationOfDebt(letter)
  // The last day still counts as in time. A debt with interest from 2020-07-01 lapsed on
  // 2023-06-30 and keeps that deadline; for one still alive, a letter of 2026-12-23 moves it to
  // 2029-12-23.
  const hasLapsed = before !== undefined && before < today
  return { hasLapsed, limitationDeadline: hasLapsed ? before : limitationAfter(today) }
}

/** The day by which the debtor is to pay, and the last one for going to court. */
const deadlinesOf = ({
  debtorName,
  paymentDueDate,
  limitationDeadline,
}: typeof demandLetters.$inferSelect): Deadline[] => [
  ...(paymentDueDate ? [{ kind: 'payment', title: `催款函：${debtorName}应当还款`, dueDate: paymentDueDate }] : []),
  { kind: 'limitation', title: `催款函：对${debtorName}的诉讼时效届满`, dueDate: limitationDeadline },
]

interface Author {
  workspaceId: string
  userId: string
  today: Day
  now: Date
}

const typedFields = fields(
  'debtor_name debtor_address debt_reason contract_number invoice_number letter_number delivery_method',
)

export async function keepLetter(db: Db, letter: NewDemandLetter, author: Author): Promise<StoredDemandLetter> {
  const { workspaceId, userId, today, now } = author
  const { hasLapsed, limitationDeadline } = deadlineOf(letter, today)
  const { principal = 0n } = letter
  // Unless the preview's interest is sent along, it is calculated anew, and a day later it differs
  // from what the text says.
  const interest = interestIn(letter, today)
  // Written on insert and on update alike. Id, draft and creation time are left out, so saving a
  // draft again keeps those of the first time.
  const values = {
    ...typedFields.toRow(letter),
    principal,
    interest,
    paymentDueDate: letter.payment_due_date ?? null,
    limitationDeadline,
    content: letter.generated_content,
    writtenBy: userId,
  }
  // The conflict target has to repeat the condition of the partial unique index, or Postgres finds
  // no index that matches. Letters without a draft never conflict. In a freshly inserted row xmax
  // is 0, in one updated by the conflict clause it isn't, which tells creation from change in the
  // log.
  const [kept] = await db
    .insert(demandLetters)
    .values({ ...values, workspaceId, id: newId(), draftId: letter.draft_id ?? null, createdAt: now })
    .onConflictDoUpdate({
      target: [demandLetters.workspaceId, demandLetters.draftId],
      targetWhere: sql`draft_id is not null`,
      set: values,
    })
    .returning({ ...getTableColumns(demandLetters), isNew: sql<boolean>`xmax = 0` })
  if (!kept) throw new Error('the letter was not stored')
  const source = { workspaceId, sourceType: 'demand_letter', sourceId: kept.id } as const
  // A lapsed claim passes no deadlines at all, not even the day for payment.
  await keepDeadlines(db, source, hasLapsed ? [] : deadlinesOf(kept), now)
  await logAct(db, {
    action: kept.isNew ? 'create' : 'update',
    entityType: 'demand_letter',
    entityId: kept.id,
    entityDescription: kept.debtorName,
    newValues: { letter_number: kept.letterNumber, debt_amount: toDecimal(principal + interest) },
  })
  return {
    id: kept.id,
    debt_amount: toDecimal(principal + interest),
    limitation_deadline: limitationDeadline,
    has_lapsed: hasLapsed,
  }
}
