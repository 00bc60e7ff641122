/*
 * Lists the entries a company may be shown, optionally of one category, for a text typed into a
 * search. A direct search in the database comes first, and matching through the index adds entries
 * that put it in other words. Both work under the same condition from `usableFor`, so neither can
 * bring in an entry that is unpublished or meant for another kind of company.
 */
import { and, asc, eq, or, sql } from 'drizzle-orm'
import type { ComplianceCategory } from '#domain/legal/questions/catalogues.ts'
import type { ComplianceKnowledgeItem } from '#domain/legal/questions/knowledge.ts'
import type { Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import { fields } from '../../core/fields.ts'
import type { AskingCompany } from './company.ts'
import { usableFor } from './exclusion.ts'
import { hitsByWords } from './match-entries.ts'
import { type KnowledgeRow, knowledgeItems } from './tables.ts'
import { wordsOf } from './words.ts'

const toKnowledgeItem: (row: KnowledgeRow) => ComplianceKnowledgeItem = fields(
  'id category question answer legal_basis effective_date authority_reference',
).toPayload

const mostItems = 200

interface Wanted {
  category?: ComplianceCategory | undefined
  /** As it was typed. */
  text: string
}

/**
 * An entry holds a word if any one of these does; the tags are joined to one text so that they can
 * be searched alike.
 */
const searched = [
  knowledgeItems.question,
  knowledgeItems.answer,
  knowledgeItems.legalBasis,
  sql`array_to_string(${knowledgeItems.tags}, ' ')`,
]

/** What may serve answers for a company: first what holds the words as they are typed, then what speaks of them in others. */
export async function readKnowledge(
  db: Db,
  company: AskingCompany,
  { category, text }: Wanted,
): Promise<{ items: ComplianceKnowledgeItem[]; total: number }> {
  const reach = usableFor(company)
  const isWanted = and(reach.isWanted, category && eq(knowledgeItems.category, category))
  // Each word has to occur, but they may be spread over different fields.
  const isHolding = and(isWanted, ...wordsOf(text).map((word) => or(...searched.map((part) => contains(part, word)))))
  const holding = await db
    .select()
    .from(knowledgeItems)
    .where(isHolding)
    .orderBy(asc(knowledgeItems.sortOrder), asc(knowledgeItems.id))
    .limit(mostItems + 1)
  // One row more than is shown was read: 201 rows mean that the list is full, so 200 are returned,
  // the true total is counted, and the search through the index is spared.
  if (holding.length > mostItems) {
    const total = await db.$count(knowledgeItems, isHolding)
    return { items: holding.slice(0, mostItems).map(toKnowledgeItem), total }
  }
  // An entry can turn up in both searches; it keeps its place among the direct ones and counts
  // once.
  const known = new Set(holding.map(({ id }) => id))
  const others = (await hitsByWords(db, { ...reach, isWanted }, text))
    .map(({ item }) => item)
    .filter(({ id }) => !known.has(id))
  const found = [...holding, ...others]
  return { items: found.slice(0, mostItems).map(toKnowledgeItem), total: found.length }
}
