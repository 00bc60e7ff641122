import { and, asc, eq } from 'drizzle-orm'
import type { ComplianceCategory } from '#domain/legal/questions/catalogues.ts'
import { type ComplianceKnowledgeItem, exclusionReason, isFor } from '#domain/legal/questions/knowledge.ts'
import { placesAround, regionNamed } from '#domain/regions/index.ts'
import type { Db } from '../../core/database/database.ts'
import type { AskingCompany } from './company.ts'
import { knowledgeItems } from './tables.ts'

export type KnowledgeRow = typeof knowledgeItems.$inferSelect

export const toKnowledgeItem = (row: KnowledgeRow): ComplianceKnowledgeItem => ({
  id: row.id,
  category: row.category,
  question: row.question,
  answer: row.answer,
  legal_basis: row.legalBasis,
  effective_date: row.effectiveDate,
  authority_reference: row.authorityReference,
})

const governed = (row: KnowledgeRow) => ({
  review_status: row.reviewStatus,
  is_published: row.isPublished,
  legal_basis: row.legalBasis,
  authority_reference: row.authorityReference,
  effective_date: row.effectiveDate,
  last_reviewed_at: row.lastReviewedAt,
  jurisdiction: row.jurisdiction,
})

/** All that may serve answers for a company of this place and kind. */
export async function usableKnowledge(
  db: Db,
  { place, kind, today }: AskingCompany,
  category?: ComplianceCategory,
): Promise<KnowledgeRow[]> {
  const rows = await db
    .select()
    .from(knowledgeItems)
    .where(and(eq(knowledgeItems.isPublished, true), category && eq(knowledgeItems.category, category)))
    .orderBy(asc(knowledgeItems.sortOrder), asc(knowledgeItems.id))
  const places = placesAround(place)
  return rows.filter(
    (row) =>
      exclusionReason(governed(row), today) === null &&
      places.includes(regionNamed(row.jurisdiction ?? '')?.code ?? '') &&
      isFor(row.applicability, kind),
  )
}
