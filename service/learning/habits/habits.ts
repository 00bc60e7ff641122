import { and, count, eq, inArray, ne } from 'drizzle-orm'
import { plays } from '#domain/bookkeeping/chart-roles.ts'
import { groupBy } from '#domain/groups.ts'
import { accounts } from '../../bookkeeping/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import { newId } from '../../core/ids.ts'
import { hashOf } from '../../core/secrets.ts'
import { units } from '../names/anonymise.ts'
import { learningCases, learningHabits } from '../tables.ts'

/** So many equal postings make a habit. */
const usual = 3

/** What says nothing of the business: 支付…月快递费 and 快递费 are one. */
const besides = new RegExp(`^(?:支付|付|缴纳|报销|购买|采购)|…\\s*[${units}]?|\\P{L}`, 'gu')

const businessIn = (words: string): string => words.toLowerCase().replace(besides, '')

/**
 * Each company has hashes of its own, so that nobody can compare them. Only full names are hidden in these words: short
 * ones tell habits apart, and stored keys hold them.
 */
export const habitHashOf = (workspaceId: string, words: string): string => hashOf(`${workspaceId} ${businessIn(words)}`)

/** What running the company costs: only such accounts make a habit. */
export const isExpense = (account: { code: string }): boolean =>
  plays(account, 'sellingExpenses', 'administrativeExpenses', 'financialExpenses')

/** Text of which nothing is left but marks names no business. */
export const namesBusiness = (words: string): boolean => businessIn(words) !== ''

/** Of two who count or stop them, the second sees what the first has done. */
export const holdHabits = (db: Db) => hold(db, 'habits')

interface Recount {
  workspaceId: string
  hashes: ReadonlySet<string>
  /** The words of those that may be new. */
  wordsOf?: ReadonlyMap<string, string>
  now: Date
}

/** Counts anew what the company's vouchers say: most of them name a habit's account, the others contradict it. */
export async function recountHabits(db: Db, { workspaceId, hashes, wordsOf, now }: Recount): Promise<void> {
  if (hashes.size === 0) return
  await holdHabits(db)
  const rows = await db
    .select({ hash: learningCases.habitHash, accountId: learningCases.accountId, votes: count() })
    .from(learningCases)
    .where(and(inArray(learningCases.habitHash, [...hashes]), eq(learningCases.lifecycleState, 'active')))
    .groupBy(learningCases.habitHash, learningCases.accountId)
  const votes = groupBy(rows, ({ hash }) => hash ?? '')
  const known = await db
    .select()
    .from(learningHabits)
    .where(and(inArray(learningHabits.keyHash, [...hashes]), ne(learningHabits.lifecycleState, 'redacted')))
  const habits = new Map(known.map((habit) => [habit.keyHash, habit]))
  for (const keyHash of hashes) {
    const habit = habits.get(keyHash)
    const isKept = ({ accountId }: { accountId: string | null }) => Number(accountId === habit?.accountId)
    const [first, ...others] = (votes.get(keyHash) ?? []).toSorted(
      (one, other) => other.votes - one.votes || isKept(other) - isKept(one),
    )
    if (!first) {
      const isOver = and(eq(learningHabits.keyHash, keyHash), eq(learningHabits.isStopped, false))
      await db.delete(learningHabits).where(and(isOver, ne(learningHabits.lifecycleState, 'redacted')))
      continue
    }
    const counted = {
      accountId: first.accountId,
      occurrenceCount: first.votes,
      conflictCount: others.reduce((sum, { votes }) => sum + votes, 0),
    }
    const words = wordsOf?.get(keyHash)
    const found = {
      ...counted,
      lifecycleState: stateOf({ ...counted, isStopped: habit?.isStopped === true }),
      ...(words !== undefined && { lastPostedAt: now }),
    }
    if (habit) await db.update(learningHabits).set(found).where(eq(learningHabits.id, habit.id))
    else if (words !== undefined) {
      const row = { ...found, workspaceId, id: newId(now.getTime()), keyHash, words }
      // Where its words were deleted, it stays as it is.
      await db.insert(learningHabits).values(row).onConflictDoNothing()
    }
  }
}

const stateOf = ({ occurrenceCount, conflictCount, isStopped }: Counted): Habit['lifecycleState'] => {
  if (isStopped || conflictCount > 0) return 'disabled'
  return occurrenceCount >= usual ? 'active' : 'warming'
}

type Habit = typeof learningHabits.$inferSelect
type Counted = Pick<Habit, 'occurrenceCount' | 'conflictCount' | 'isStopped'>

export const hasHabits = async (db: Db): Promise<boolean> =>
  (await db.$count(learningHabits, eq(learningHabits.lifecycleState, 'active'))) > 0

/** The account to which the company usually books what is described like this, in the words of `habitHashOf`. */
export async function habitFor(db: Db, workspaceId: string, words: string) {
  const [habit] = await db
    .select({
      accountId: accounts.id,
      code: accounts.code,
      name: accounts.name,
      count: learningHabits.occurrenceCount,
    })
    .from(learningHabits)
    .innerJoin(accounts, eq(accounts.id, learningHabits.accountId))
    .where(
      and(
        eq(learningHabits.keyHash, habitHashOf(workspaceId, words)),
        eq(learningHabits.lifecycleState, 'active'),
        eq(accounts.isActive, true),
      ),
    )
  return habit
}
