/*
 * Matches the open lines of one bank account with vouchers in two passes, the second with a wider
 * range of days. The database function proposes the pairs, matchLines ties them and tells which
 * lines it took, and the partners of the tied vouchers are named once at the end.
 */
import { sql } from 'drizzle-orm'
import type { AutoMatchResult } from '#domain/banking/matching/api.ts'
import type { Author } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import { findBankAccount } from '../accounts/read-accounts.ts'
import { namePairedPartners } from '../paired-partners.ts'
import { matchLines, type Pair } from './match-lines.ts'

const days = { exact: 0, fuzzy: 5 }

/** First those of the same day, then of what is left those near it. What has a second choice waits for a person. */
export async function matchAccount(db: Db, account: string, author: Author, now: Date): Promise<AutoMatchResult> {
  await findBankAccount(db, account)
  // Comes before any pairs are read, and covers both passes.
  await hold(db, 'bank matching')
  const paired: string[] = []
  const matchBy = async (how: keyof typeof days): Promise<number> => {
    const { rows } = await db.execute<Pair & Record<string, unknown>>(
      sql`select line_id as "lineId", entry_id as "entryId" from sole_bank_matches(${account}, ${days[how]})`,
    )
    const matched = await matchLines(db, rows, { author, how }, now)
    // A proposed pair may not have been tied, so its voucher is kept only if matchLines reports
    // the line.
    paired.push(...rows.filter(({ lineId }) => matched.has(lineId)).map(({ entryId }) => entryId))
    return matched.size
  }
  const exactMatches = await matchBy('exact')
  // Must wait for the first pass: a voucher taken there no longer competes here, which can leave a
  // line with a single choice.
  const fuzzyMatches = await matchBy('fuzzy')
  await namePairedPartners(db, paired)
  return { totalMatched: exactMatches + fuzzyMatches, exactMatches, fuzzyMatches }
}
