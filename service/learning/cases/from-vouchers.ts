/*
 * Turns posted vouchers into learning cases, up to fifty per call. Waiting cases are locked, a
 * lesson is drawn from each voucher's description and accounts, and the cases are updated with it.
 * Afterwards the habits these cases belonged to, or belong to now, are counted again. Cases of
 * vouchers taken back pass through as well, so that they drop out of their habit.
 */
import { and, asc, eq, inArray, sql } from 'drizzle-orm'
import { groupBy } from '#domain/groups.ts'
import { beginningOf, oneLine } from '#domain/text.ts'
import { accounts, voucherLines, vouchers } from '../../bookkeeping/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { isLearning } from '../consent.ts'
import { habitHashOf, isExpense, namesBusiness, recountHabits } from '../habits/habits.ts'
import { anonymise } from '../names/anonymise.ts'
import { namesIn, shortNamesIn } from '../names/known-names.ts'
import { isWaitingCase, learningCases } from '../tables.ts'
import { longestSummary } from './cases.ts'

const atOnce = 50

/** Learns from vouchers that were posted or taken back; answers whether there may be more. */
export async function learnFromVouchers(db: Db, workspaceId: string, now: Date): Promise<boolean> {
  if (!(await isLearning(db))) {
    // Places held for texts not yet learnt are given up once learning is off.
    await db.delete(learningCases).where(and(isWaitingCase, eq(learningCases.lifecycleState, 'warming')))
    return false
  }
  // Whoever is just taking some of them back isn't kept waiting: their turn comes later.
  const waiting = await db
    .select()
    .from(learningCases)
    .where(isWaitingCase)
    .orderBy(asc(learningCases.id))
    .limit(atOnce)
    .for('update', { skipLocked: true })
  // A disabled case gets no lesson below, which clears its habit and account but leaves its
  // summary and state.
  const posted = waiting.filter(({ lifecycleState: state }) => state === 'warming' || state === 'active')
  const lessons = await lessonsOf(db, workspaceId, posted, now)
  const wordsOf = new Map<string, string>()
  for (const { id, recordId } of waiting) {
    // The words are no column of the case, so they are split off and handed to the recount.
    const { words = '', ...lesson } = lessons.get(recordId) ?? { ...nothing, learnedAt: now }
    if (lesson.habitHash) wordsOf.set(lesson.habitHash, words)
    await db.update(learningCases).set(lesson).where(eq(learningCases.id, id))
  }
  // Both sides need counting: a case that moves from one habit to another lowers the first and
  // raises the second.
  const before = waiting.flatMap(({ habitHash }) => habitHash ?? [])
  await recountHabits(db, { workspaceId, hashes: new Set([...before, ...wordsOf.keys()]), wordsOf, now })
  // A full batch of 50 may hide more. Rows locked elsewhere aren't counted, so a caller that loops
  // on this answer doesn't spin on them.
  return waiting.length === atOnce
}

const nothing: Lesson = { habitHash: null, accountId: null }

type Case = typeof learningCases.$inferSelect
type Lesson = Partial<Case> & Pick<Case, 'habitHash' | 'accountId'> & { words?: string }

/** What each of these vouchers teaches, by its id. */
async function lessonsOf(db: Db, workspaceId: string, cases: readonly Case[], now: Date): Promise<Map<string, Lesson>> {
  if (cases.length === 0) return new Map()
  // Inner joins: a voucher that is gone or has no lines yields no row and therefore no lesson.
  const rows = await db
    .select({
      id: vouchers.id,
      description: vouchers.description,
      accountId: accounts.id,
      code: accounts.code,
      name: accounts.name,
      isDebit: sql<boolean>`${voucherLines.debit} > 0`,
    })
    .from(vouchers)
    .innerJoin(voucherLines, eq(voucherLines.entryId, vouchers.id))
    .innerJoin(accounts, eq(accounts.id, voucherLines.accountId))
    .where(
      inArray(
        vouchers.id,
        cases.map(({ recordId }) => recordId),
      ),
    )
    .orderBy(asc(vouchers.id), asc(voucherLines.lineOrder))
  // All texts are searched for names in one go, each distinct one once.
  const said = [...new Set(rows.flatMap(({ description, name }) => [description, name]))].join('\n')
  const fullNames = await namesIn(db, said)
  const names = [...fullNames, ...(await shortNamesIn(db, said))]
  const lessonOf = (lines: typeof rows): Lesson => {
    const description = oneLine(lines[0]?.description ?? '')
    const words = anonymise(description, names)
    // Only full names are hidden here, so short names still tell habits apart in the hash, while
    // the words that are kept hide both.
    const keyWords = anonymise(description, fullNames)
    // An account used on several lines of one side is named once. Any line without a debit above
    // zero counts as credit.
    const side = (wanted: boolean) =>
      [...new Set(lines.flatMap(({ isDebit, name }) => (isDebit === wanted ? anonymise(name, names) : [])))].join('、')
    const expenses = new Set(lines.flatMap((line) => (isExpense(line) ? line.accountId : [])))
    const [accountId = null] = expenses
    // Two lines on the same expense account still make a habit; two different accounts don't, as
    // it would be unclear which one to learn.
    const isHabit = expenses.size === 1 && namesBusiness(keyWords)
    return {
      words,
      lifecycleState: 'active',
      learnedAt: now,
      embedding: null,
      embeddingModel: null,
      summary: beginningOf(`${words}；借：${side(true)}；贷：${side(false)}`, longestSummary),
      ...(isHabit ? { habitHash: habitHashOf(workspaceId, keyWords), accountId } : nothing),
    }
  }
  return new Map([...groupBy(rows, ({ id }) => id)].map(([id, lines]) => [id, lessonOf(lines)]))
}
