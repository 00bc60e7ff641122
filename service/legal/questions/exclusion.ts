import { and, eq, inArray, isNull, or, type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { RetrievalExclusionReason } from '#domain/legal/knowledge/labels.ts'
import { type CompanyKind, reviewedFor } from '#domain/legal/questions/knowledge.ts'
import { type AskingCompany, askerOf } from './company.ts'
import type { Reach } from './match-entries.ts'
import { knowledgeItems } from './tables.ts'

const item = knowledgeItems

const isBlank = (column: SQLWrapper) => sql`coalesce(btrim(${column}), '') = ''`

/** Why an entry may not serve answers, or null. Nothing else decides it, for answers and for the console's lists. */
export const exclusionReason = (today: Day): SQL<RetrievalExclusionReason | null> =>
  sql`case
    when ${item.reviewStatus} <> 'reviewed' then 'review_status:' || ${item.reviewStatus}
    when not ${item.isPublished} then 'not_published'
    when ${isBlank(item.legalBasis)} then 'missing_legal_basis'
    when coalesce(${item.authorityReference}, '') !~* '^https://[^\\s/]+\\.[^\\s/]+' then 'missing_authority_reference'
    when ${item.effectiveDate} is null then 'missing_effective_date'
    when ${item.effectiveDate} > ${today}::date then 'not_yet_effective'
    when ${item.lastReviewedAt} is null then 'missing_review_date'
    when ${item.lastReviewedAt} > ${today}::date then 'review_date_in_future'
    when ${item.outdatedFrom} <= ${today}::date and ${item.effectiveDate} < ${item.outdatedFrom} then 'review_overdue'
    when ${item.lastReviewedAt} + make_interval(months => ${reviewedFor}::int) < ${today}::date then 'review_overdue'
    when ${isBlank(item.jurisdiction)} then 'missing_jurisdiction'
    when ${item.place} is null then 'unknown_jurisdiction'
  end`

/** Of a company's kind nothing may be known; then nothing speaks against an entry. */
const isForKind = (kind: CompanyKind): (SQL | undefined)[] =>
  Object.entries(kind).map(([facet, own]) => {
    if (!own) return undefined
    const wanted = sql`${item.applicability} -> ${facet}::text`
    return or(sql`coalesce(${wanted}, '[]') = '[]'`, sql`${wanted} @> to_jsonb(${own}::text)`)
  })

const isUsable = (today: Day): SQL | undefined => and(eq(item.isPublished, true), isNull(exclusionReason(today)))

/** What may serve answers somewhere. */
export const usable = (today: Day): Reach => ({ isWanted: isUsable(today), asker: { kinds: new Set(), founded: null } })

/** What may serve answers for a company of this place and kind. */
export function usableFor(company: AskingCompany): Required<Reach> {
  const { places, kind, today } = company
  return {
    places,
    isWanted: and(isUsable(today), inArray(item.place, [...places]), ...isForKind(kind)),
    asker: askerOf(company),
  }
}
