/*
 * Carries a knowledge entry into the editor and back out. typedEntryOf turns a stored entry, or
 * none, into plain strings that inputs can hold; EntryForm parses those strings, hands them to
 * KnowledgeDraft for checking, and yields its data or its issues. The two mirror each other, so a
 * change to how one treats a field needs its counterpart in the other.
 */
import { z } from 'zod'
import { type ComplianceKbItem, KnowledgeDraft } from '#domain/legal/knowledge/entry.ts'
import { ApplicabilityFacets } from '#domain/legal/knowledge/labels.ts'
import { keysOf } from '#domain/options.ts'

export const forAll = 'all'
export const facets = keysOf(ApplicabilityFacets)

/** An entry as it stands in the editor. */
export interface TypedEntry {
  category: string
  question: string
  answer: string
  legal_basis: string
  tags: string
  sort_order: string
  authority_reference: string
  effective_date: string
  last_reviewed_at: string
  jurisdiction: string
  applicability: Record<(typeof facets)[number], string>
}

export const typedEntryOf = (entry?: ComplianceKbItem): TypedEntry => ({
  category: entry?.category ?? 'labor',
  question: entry?.question ?? '',
  answer: entry?.answer ?? '',
  legal_basis: entry?.legal_basis ?? '',
  tags: entry?.tags.join(', ') ?? '',
  sort_order: String(entry?.sort_order ?? 100),
  authority_reference: entry?.authority_reference ?? '',
  effective_date: entry?.effective_date ?? '',
  last_reviewed_at: entry?.last_reviewed_at ?? '',
  jurisdiction: entry?.jurisdiction ?? '中国大陆',
  applicability: Object.fromEntries(
    facets.map((facet) => [facet, entry?.applicability[facet]?.[0] ?? forAll]),
  ) as TypedEntry['applicability'],
})

const tagsIn = (typed: string): string[] =>
  typed
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean)

/**
 * Facets left at 'all' are dropped from the draft, and a chosen one becomes a list of one. NFKC
 * lets full-width digits through, so '１２０' is read as 120.
 */
export const EntryForm = z.custom<TypedEntry>().transform((typed, context) => {
  const { success, data, error } = KnowledgeDraft.safeParse({
    ...typed,
    tags: tagsIn(typed.tags),
    sort_order: Number(typed.sort_order.normalize('NFKC')),
    applicability: Object.fromEntries(
      facets
        .filter((facet) => typed.applicability[facet] !== forAll)
        .map((facet) => [facet, [typed.applicability[facet]]]),
    ),
  })
  if (success) return data
  // Paths are cut to their first step, so an issue at the third tag is reported on the tags field
  // as a whole.
  for (const { path, message } of error.issues) context.addIssue({ code: 'custom', path: path.slice(0, 1), message })
  return z.NEVER
})
