/*
 * Lets the general search find claims by number, title or total. The database filters, ranks and
 * cuts the list, and each hit then gets a score from its claim number.
 */
import { and, desc, sql } from 'drizzle-orm'
import { addressOfClaim } from '#domain/expenses/address.ts'
import { ExpenseClaimStatusLabels } from '#domain/expenses/statuses.ts'
import { holdsWords, isAmount, startsWith } from '../core/database/matching.ts'
import { type Searchable, scoreOf } from '../search/index.ts'
import { amountOf, visibleTo } from './read-claims.ts'
import { expenseClaims } from './tables.ts'

export const claimSearch: Searchable = {
  type: 'expense_claim',
  permission: 'expense:view',
  // What is left of the request after text and limit goes to visibleTo, so user and member have to
  // be in it.
  find: async (db, { text, limit, ...viewer }) => {
    const { claimNumber, title, totalAmount } = expenseClaims
    // Each sort key only settles ties of the one before. The limit applies after sorting, so a
    // claim with exactly this number isn't pushed out by newer ones.
    const found = await db
      .select()
      .from(expenseClaims)
      .where(and(holdsWords(text, [claimNumber, title], [totalAmount]), visibleTo(viewer)))
      .orderBy(
        sql`${claimNumber} = ${text} desc`,
        desc(isAmount(totalAmount, text)),
        sql`(${startsWith(claimNumber, text)}) desc`,
        desc(expenseClaims.id),
      )
      .limit(limit)
    return found.map((claim) => ({
      id: claim.id,
      title: `${claim.claimNumber} ${claim.title}`,
      subtitle: `${amountOf(claim)} · ${ExpenseClaimStatusLabels[claim.status]}`,
      href: addressOfClaim(claim.id),
      score: scoreOf(claim.claimNumber, text),
    }))
  },
}
