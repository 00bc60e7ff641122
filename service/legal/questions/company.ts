/*
 * Gathers what decides which entries fit a question: the company's place, kind, founding date and
 * the present day. These are read from the workspace, may then be overridden by what the question
 * itself says, and are at last turned into what matching compares. Workspaces and entries hold
 * codes while people write labels, so the functions here translate between the two.
 */
import { accountingDay, type Day } from '#domain/dates.ts'
import { ApplicabilityFacets } from '#domain/legal/knowledge/labels.ts'
import { whatIsSaid } from '#domain/legal/questions/asked.ts'
import type { Applicability, CompanyKind } from '#domain/legal/questions/knowledge.ts'
import type { Asker } from '#domain/legal/questions/search.ts'
import { placeOfPolicies } from '../../core/companies/jurisdiction.ts'
import type { Db } from '../../core/database/database.ts'
import { workspaces } from '../../core/tables.ts'
import { placesAt, placesNamedIn } from './places.ts'

export interface AskingCompany {
  place: string
  /** Where it is at home, from the country down, as entries know places. */
  places: readonly string[]
  kind: CompanyKind
  founded: Day | null
  today: Day
}

/**
 * Selects without filter or order and takes the first row, so the handle has to see just the
 * asking company's workspace.
 */
export async function askingCompany(db: Db, now: Date): Promise<AskingCompany> {
  const [company] = await db.select().from(workspaces)
  if (!company) throw new Error('a question without a company')
  const { jurisdiction } = company.jurisdictionProfile
  const place = placeOfPolicies(company)
  return {
    place,
    places: placesAt(place, company.taxLocation?.tax_location_administrative_division_code),
    kind: {
      taxpayer_type: company.taxpayerType,
      entity_type: company.entityType,
      accounting_standard: company.accountingStandard,
      tax_filing_period: company.taxFilingPeriod,
    },
    founded: company.establishedDate,
    today: accountingDay(now, jurisdiction),
  }
}

/**
 * These keys index `CompanyKind` as well, so both have to name the same facets.
 */
const facets = Object.keys(ApplicabilityFacets) as (keyof CompanyKind)[]
const labelsOf = (facet: keyof CompanyKind): Readonly<Record<string, string>> => ApplicabilityFacets[facet].values

/** What a question says of its own place and kind goes before what is known of the company. */
export function asAsked(company: AskingCompany, question: string): AskingCompany {
  const { names } = whatIsSaid(question)
  // A copy, so that the company passed in keeps its own kind.
  const kind = { ...company.kind }
  // One label named sets its code; two set null, which `isForKind` takes as no limit. A facet that
  // is not named keeps the company's value.
  for (const facet of facets) {
    const named = Object.entries(labelsOf(facet)).filter(([, label]) => names.has(label))
    // Whoever names two wants to hear of both.
    if (named.length > 0) kind[facet] = named.length === 1 ? (named[0]?.[0] ?? null) : null
  }
  // The founding date stays the company's own here, and so do its places unless the question names
  // some.
  return { ...company, kind, places: placesNamedIn(question) ?? company.places }
}

/** As people name them. */
export const kindsIn = (kind: Applicability): string[] =>
  facets.flatMap((facet) => (kind[facet] ?? []).flatMap((code) => labelsOf(facet)[code] ?? []))

/**
 * A facet whose code is null or has no label adds nothing to the kinds.
 */
export const askerOf = ({ kind, founded }: AskingCompany): Asker => ({
  kinds: new Set(facets.flatMap((facet) => labelsOf(facet)[kind[facet] ?? ''] ?? [])),
  founded,
})
