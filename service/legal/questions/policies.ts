/*
 * Lists the published policies that hold at a company's place, or at another in the same country,
 * newest first. One condition serves both the rows and the count, so the total may exceed the 100
 * rows returned.
 */
import { and, asc, eq, gte, inArray, isNull, or, sql } from 'drizzle-orm'
import type { ComplianceCategory } from '#domain/legal/questions/catalogues.ts'
import type { ApplicablePolicy } from '#domain/legal/questions/knowledge.ts'
import { placesAround } from '#domain/regions/index.ts'
import type { Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import { fields } from '../../core/fields.ts'
import type { AskingCompany } from './company.ts'
import { policyDocuments } from './tables.ts'

interface Wanted {
  /** Another place of the company's own country; abroad other law holds. */
  jurisdiction?: string | undefined
  category?: ComplianceCategory | undefined
  words: readonly string[]
}

const mostPolicies = 100

/**
 * The length of the chain of places tells the level: one is national, two a province, any other
 * length falls through to city.
 */
const levelOf = (place: string): ApplicablePolicy['match_level'] =>
  (['national', 'province'] as const)[placesAround(place).length - 1] ?? 'city'

const policyFields = fields('id title source_owner source_name source_published_at canonical_url')

export async function applicablePolicies(
  db: Db,
  { place, today }: AskingCompany,
  { jurisdiction = place, category, words }: Wanted,
): Promise<{ policies: ApplicablePolicy[]; total: number }> {
  const places = placesAround(jurisdiction)
  // Each chain ends in its country, so a Hong Kong company that asks for CN gets nothing, without
  // a query.
  if (places.at(-1) !== placesAround(place).at(-1)) return { policies: [], total: 0 }
  // Every word must occur in the title or the owner; a policy still applies on the day it expires.
  const applies = and(
    eq(policyDocuments.isPublished, true),
    inArray(policyDocuments.jurisdiction, places),
    or(isNull(policyDocuments.expiresOn), gte(policyDocuments.expiresOn, today)),
    category && eq(policyDocuments.category, category),
    ...words.map((word) => or(contains(policyDocuments.title, word), contains(policyDocuments.sourceOwner, word))),
  )
  // Postgres sorts nulls first when descending, which would put undated policies on top.
  const rows = await db
    .select()
    .from(policyDocuments)
    .where(applies)
    .orderBy(sql`${policyDocuments.sourcePublishedAt} desc nulls last`, asc(policyDocuments.title))
    .limit(mostPolicies)
  const policies = rows.map((row) => ({
    ...policyFields.toPayload(row),
    match_level: levelOf(row.jurisdiction),
  }))
  return { policies, total: await db.$count(policyDocuments, applies) }
}
