/*
 * Keeps a tally of help searches, one row per site, day and word. What was typed goes through
 * inProductWords first, and just the result is stored; the cleaning job sends kept rows down the
 * same path.
 */
import { lt, sql } from 'drizzle-orm'
import { accountingDay, addDays } from '#domain/dates.ts'
import type { Db } from '../core/database/database.ts'
import { job } from '../core/jobs/jobs.ts'
import { inProductWords } from './product-words.ts'
import { helpSearches } from './tables.ts'

type Search = typeof helpSearches.$inferSelect

/** Counts what was looked for, as far as operators may read it. */
export async function countSearch(db: Db, { word, ...search }: Search): Promise<void> {
  const kept = inProductWords(word)
  if (!/[\p{L}\p{N}]/u.test(kept)) return
  // A stored count of 3 and a new one of 2 make 5, while isInVain takes the value of the latest
  // search.
  await db
    .insert(helpSearches)
    .values({ ...search, word: kept })
    .onConflictDoUpdate({
      target: [helpSearches.siteKey, helpSearches.day, helpSearches.word],
      set: { count: sql`${helpSearches.count} + excluded.count`, isInVain: search.isInVain },
    })
}

/** For what earlier versions kept; their migration calls for it. */
export const cleanKeptSearches = job<object>('clean kept searches', async ({ db }) => {
  // The rows leave the table before they are counted again, so none is added to itself, and words
  // that now read alike merge.
  for (const search of await db.delete(helpSearches).returning()) await countSearch(db, search)
})

const keptDays = 90

/**
 * The comparison is strict, so a day exactly 90 days back stays.
 */
export const forgetOldSearches = (db: Db, now: Date) =>
  db.delete(helpSearches).where(lt(helpSearches.day, addDays(accountingDay(now), -keptDays)))
