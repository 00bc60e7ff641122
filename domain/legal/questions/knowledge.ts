import { addMonths, type Day } from '../../dates.ts'
import { regionNamed } from '../../regions/index.ts'
import type { ComplianceCategory } from './catalogues.ts'

export type KnowledgeStatus = 'draft' | 'reviewed' | 'legacy_unreviewed' | 'expired' | 'archived'

/** Kinds of company that an entry is for; what isn't named doesn't matter. */
const ApplicabilityFacets = ['taxpayer_type', 'entity_type', 'accounting_standard', 'tax_filing_period'] as const
export type CompanyKind = Readonly<Record<(typeof ApplicabilityFacets)[number], string | null>>
export type Applicability = Partial<Record<keyof CompanyKind, string[]>>

/** What decides whether an entry of the knowledge base may be quoted. */
export interface Governed {
  review_status: KnowledgeStatus
  is_published: boolean
  legal_basis: string | null
  authority_reference: string | null
  effective_date: Day | null
  last_reviewed_at: Day | null
  /** As its editor writes it: "中国大陆". */
  jurisdiction: string | null
}

export type ExclusionReason =
  | `review_status:${Exclude<KnowledgeStatus, 'reviewed'>}`
  | 'not_published'
  | 'missing_legal_basis'
  | 'missing_authority_reference'
  | 'missing_effective_date'
  | 'not_yet_effective'
  | 'missing_review_date'
  | 'review_date_in_future'
  | 'review_overdue'
  | 'missing_jurisdiction'

const opensSafely = /^https:\/\/[^\s/]+\.[^\s/]+/i

/** Law changes: what nobody has looked at for so long is no longer quoted. */
const reviewedFor = 12

/** Why an entry may not serve answers, or null. Nothing else decides it. */
export function exclusionReason(item: Governed, today: Day): ExclusionReason | null {
  const { review_status: status, effective_date: since, last_reviewed_at: reviewed } = item
  if (status !== 'reviewed') return `review_status:${status}`
  if (!item.is_published) return 'not_published'
  if (!item.legal_basis?.trim()) return 'missing_legal_basis'
  if (!opensSafely.test(item.authority_reference ?? '')) return 'missing_authority_reference'
  if (!since) return 'missing_effective_date'
  if (since > today) return 'not_yet_effective'
  if (!reviewed) return 'missing_review_date'
  if (reviewed > today) return 'review_date_in_future'
  if (addMonths(reviewed, reviewedFor) < today) return 'review_overdue'
  return regionNamed(item.jurisdiction ?? '') ? null : 'missing_jurisdiction'
}

/** Of a company's kind nothing may be known; then nothing speaks against an entry. */
export const isFor = (applicability: Applicability, company: CompanyKind): boolean =>
  ApplicabilityFacets.every((facet) => {
    const wanted = applicability[facet]
    const own = company[facet]
    return !wanted?.length || !own || wanted.includes(own)
  })

export interface ComplianceKnowledgeItem {
  id: string
  category: ComplianceCategory
  question: string
  answer: string
  legal_basis: string | null
  effective_date: Day | null
  authority_reference: string | null
}

export interface ApplicablePolicy {
  id: string
  title: string
  match_level: 'national' | 'province' | 'city'
  source_owner: string | null
  source_name: string
  /** Of some only the month is known. */
  source_published_at: string | null
  canonical_url: string
}
