/*
 * Sets habits against the vouchers the assistant drafts. A proposal that departs from a habit gets
 * a remark at once; a voucher created from such a draft is noted, and a later batch records which
 * account the habits would have suggested. Both need learning to be on for the company and memory
 * for the person. The batch must run before the vouchers are learnt from, or they would influence
 * their own suggestion.
 */
import { eq, isNull } from 'drizzle-orm'
import { VoucherSourceBadges } from '#domain/bookkeeping/vouchers.ts'
import { oneLine } from '#domain/text.ts'
import { preferencesOf } from '../../agent/index.ts'
import type { voucherCreated, vouchersProposed } from '../../bookkeeping/index.ts'
import { vouchers } from '../../bookkeeping/tables.ts'
import type { Db } from '../../core/database/database.ts'
import type { AnswerTo } from '../../core/events.ts'
import { isLearning } from '../consent.ts'
import { anonymise } from '../names/anonymise.ts'
import { namesIn } from '../names/known-names.ts'
import { learningSuggestions } from '../tables.ts'
import { habitFor, hasHabits, isExpense } from './habits.ts'

/** Whether the assistant may draw on history for this person. */
const remembersFor = async (db: Db, userId: string): Promise<boolean> =>
  (await isLearning(db)) && (await preferencesOf(db, userId)).memory_enabled

/** A draft that goes against a habit says so; which account is right stays with the person. */
export const remarkOnHabits: AnswerTo<typeof vouchersProposed> = async (
  db,
  { workspaceId, userId, vouchers, remarks },
) => {
  // Ends early where there is nothing to compare with, before names are looked up for all the
  // descriptions.
  if (!(await remembersFor(db, userId)) || !(await hasHabits(db))) return
  const names = await namesIn(db, vouchers.map(({ description }) => description).join('\n'))
  for (const { description, lines } of vouchers) {
    const habit = await habitFor(db, workspaceId, anonymise(oneLine(description), names))
    // Codes are compared with a dot at the end, so 5602.01 counts as part of 5602, but 56021 does
    // not. One matching expense line is enough to stay silent, as is a voucher without expenses.
    const expenses = lines.filter(({ account_code: code }) => isExpense({ code }))
    // An account may have been divided since then.
    const isUsual = expenses.some(({ account_code: code }) => habit && `${code}.`.startsWith(`${habit.code}.`))
    if (!habit || expenses.length === 0 || isUsual) continue
    remarks.push(`“${description}”这类业务以往 ${habit.count} 次都记入 ${habit.code} ${habit.name}，请核对科目`)
  }
}

export const awaitSuggestion: AnswerTo<typeof voucherCreated> = async (db, { workspaceId, entryId, userId, now }) => {
  const [voucher] = await db.select({ source: vouchers.sourceType }).from(vouchers).where(eq(vouchers.id, entryId))
  if (!voucher || !VoucherSourceBadges[voucher.source].byAi || !(await remembersFor(db, userId))) return
  await db.insert(learningSuggestions).values({ workspaceId, entryId, createdAt: now })
}

const atOnce = 50

/** Keeps what habits say of drafted vouchers, before those teach anything themselves; answers whether there may be more. */
export async function suggestForDrafts(db: Db, workspaceId: string, now: Date): Promise<boolean> {
  // Rows wait as long as `askedAt` is null. It is set below even where no habit was found, with a
  // null account, so that the row is not fetched again.
  const waiting = await db
    .select({ entryId: vouchers.id, description: vouchers.description })
    .from(learningSuggestions)
    .innerJoin(vouchers, eq(vouchers.id, learningSuggestions.entryId))
    .where(isNull(learningSuggestions.askedAt))
    .limit(atOnce)
  if (waiting.length === 0) return false
  const names = await namesIn(db, waiting.map(({ description }) => description).join('\n'))
  for (const { entryId, description } of waiting) {
    const habit = await habitFor(db, workspaceId, anonymise(oneLine(description), names))
    await db
      .update(learningSuggestions)
      .set({ accountId: habit?.accountId ?? null, askedAt: now })
      .where(eq(learningSuggestions.entryId, entryId))
  }
  // A full batch of 50 may have left others waiting. If there were exactly 50, the next call finds
  // none and answers false.
  return waiting.length === atOnce
}
