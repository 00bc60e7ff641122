/*
 * Suggests a category for a purchase by a vote among the latest items of claims that were handed
 * in. The query narrows only by the claim's status and takes the newest rows; likeness is judged
 * afterwards in memory, by the seller's name or by shared pairs of letters. The category with the
 * most alike items wins, and its share becomes the confidence. With nothing alike there is no
 * suggestion.
 */
import { desc, eq, inArray, sql } from 'drizzle-orm'
import type { CategorySuggestion } from '#domain/expenses/recognition.ts'
import { pairsOf, plainName } from '#domain/text.ts'
import type { Db } from '../core/database/database.ts'
import { categoryName } from './categories.ts'
import { expenseClaims, expenseItems } from './tables.ts'

interface Bought {
  description: string
  seller: string
}

/** Whether two texts share at least half of their pairs of letters. */
function isAlike(one: string, other: string): boolean {
  const [pairs, others] = [pairsOf(one), pairsOf(other)]
  const shared = [...pairs].filter((pair) => others.has(pair)).length
  // Three shared pairs of 5 and 6 give 12 against 11 and pass, two give 8 and don't. Two texts
  // without any pairs would pass as 0 against 0, so at least one shared pair is required.
  return shared > 0 && shared * 4 >= pairs.size + others.size
}

const latest = 500

/** Under which heading people have handed in what was alike: the same seller, or nearly the same words. */
export async function habitOf(
  db: Db,
  { description, seller }: Bought,
): Promise<(Required<Omit<CategorySuggestion, 'source'>> & { confidence: number; reasoning: string }) | undefined> {
  const rows = await db
    .select({
      id: expenseItems.categoryId,
      name: categoryName,
      description: sql<string>`coalesce(${expenseItems.description}, '')`,
      seller: sql<string>`coalesce(${expenseItems.invoiceMetadata} ->> 'seller_name', '')`,
    })
    .from(expenseItems)
    .innerJoin(expenseClaims, eq(expenseClaims.id, expenseItems.claimId))
    .where(inArray(expenseClaims.status, ['submitted', 'under_review', 'approved', 'reimbursed']))
    .orderBy(desc(expenseItems.id))
    .limit(latest)
  // Rows without a seller are read as an empty text. The check on the given seller keeps a
  // purchase without one from matching all of them.
  const alike = rows.filter(
    (row) => (seller && plainName(row.seller) === plainName(seller)) || isAlike(row.description, description),
  )
  const counts = new Map<string, { name: string; count: number }>()
  for (const { id, name } of alike) counts.set(id, { name, count: (counts.get(id)?.count ?? 0) + 1 })
  // The sort is stable and the map keeps the order of the rows, so on a tie the category of the
  // newest alike item wins.
  const [first] = [...counts].sort(([, one], [, other]) => other.count - one.count)
  if (!first) return undefined
  const [id, { name, count }] = first
  // Four of five alike items give 4 / 6 = 0.67, and a single match gives 1 / 2 = 0.5.
  return {
    suggested_category_id: id,
    suggested_category_name: name,
    evidence_count: count,
    // One more that differs would be no surprise.
    confidence: Number((count / (alike.length + 1)).toFixed(2)),
    reasoning: `以往 ${alike.length} 笔相近的费用中，有 ${count} 笔归入${name}。`,
  }
}
