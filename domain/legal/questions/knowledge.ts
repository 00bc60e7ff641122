import type { Day } from '../../dates.ts'
import type { ComplianceCategory } from './catalogues.ts'

export type KnowledgeStatus = 'draft' | 'reviewed' | 'legacy_unreviewed' | 'expired' | 'archived'

/** What is known of the company that asks. */
export interface CompanyKind {
  taxpayer_type: string | null
  entity_type: string | null
  accounting_standard: string | null
  tax_filing_period: string | null
}
/** Kinds of company that an entry is for; what isn't named doesn't matter. */
export type Applicability = { [Facet in keyof CompanyKind]?: string[] | undefined }

/** Law changes: what nobody has looked at for so many months is no longer quoted. */
export const reviewedFor = 12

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
