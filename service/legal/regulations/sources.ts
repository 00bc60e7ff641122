/*
 * Lists the sources that regulations are read from, adds the built-in directory to them and counts
 * how they are doing. One condition, that a source is enabled and not manual, underlies both what
 * is due and what is stale. The health figures reuse the exported due condition, so they can't
 * drift from it.
 */
import { and, desc, eq, gt, isNull, lt, lte, ne, or, type SQL, sql } from 'drizzle-orm'
import type { RegulationSource, RegulationSourceHealth } from '#domain/legal/regulations/sources.ts'
import { offsetOf, type Paged, paginationOf } from '#domain/pagination.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { officialDirectory } from './directory.ts'
import { plainLink } from './plain-link.ts'
import { regulationChanges, regulationSources } from './tables.ts'

type Row = typeof regulationSources.$inferSelect

/**
 * 24 hours read as 每天, 168 as 每 7 天 and 36 as 每 36 小时. The first case comes first because 24 would
 * otherwise read as 每 1 天.
 */
const cadenceOf = (hours: number): string => {
  if (hours === 24) return '每天'
  return hours % 24 === 0 ? `每 ${hours / 24} 天` : `每 ${hours} 小时`
}

const sourceFields = fields(
  'id name source_owner jurisdiction is_enabled coverage_categories source_url discovery_mode last_checked_at',
  'last_article_success_at consecutive_failures last_failure',
)

/**
 * A manual source has an interval in its row too, but it isn't followed, so the text says so
 * instead.
 */
const toSource = (row: Row): RegulationSource => ({
  ...sourceFields.toPayload(row),
  update_cadence: row.discoveryMode === 'manual' ? '暂不自动检查' : cadenceOf(row.hoursBetween),
  last_articles_discovered_count: row.lastDiscovered,
  last_articles_accepted_count: row.lastAccepted,
})

export async function listSources(db: Db, asked: Paged) {
  // Sources that keep failing lead the list; the id settles ties so that pages stay stable.
  const rows = await db
    .select()
    .from(regulationSources)
    .orderBy(desc(regulationSources.consecutiveFailures), desc(regulationSources.createdAt), regulationSources.id)
    .limit(asked.page_size)
    .offset(offsetOf(asked))
  const total = await db.$count(regulationSources)
  return { sources: rows.map(toSource), total, pagination: paginationOf(asked, total) }
}

/** Houses that only live for a trial leave the authorities' sites alone. */
const settlingIn = 60 * 60 * 1000

/** Adds what came with a release; what stands there already stays as it is. */
export async function addDirectory(db: Db, now: Date): Promise<void> {
  // The plain form of the address is what isKnown looks up, so a proposed page that is already in
  // the directory is recognised.
  const rows = officialDirectory.map(({ name, owner, url, categories }) => ({
    id: newId(now.getTime()),
    name,
    sourceOwner: owner,
    jurisdiction: 'CN',
    coverageCategories: [...categories],
    sourceUrl: url,
    plainUrl: plainLink(url),
    discoveryMode: 'html_index' as const,
    dueAt: new Date(now.getTime() + settlingIn),
    createdAt: now,
  }))
  await db.insert(regulationSources).values(rows).onConflictDoNothing()
}

const isReadable = and(eq(regulationSources.isEnabled, true), ne(regulationSources.discoveryMode, 'manual'))

/**
 * A lease blocks a source only while it runs: leased until 10:00, it isn't due at 9:59 but is
 * again at 10:00, without anyone having to clear the lease.
 */
export const isDue = (now: Date) =>
  and(
    isReadable,
    lte(regulationSources.dueAt, now),
    or(isNull(regulationSources.leasedUntil), lte(regulationSources.leasedUntil, now)),
  )

/** Nothing has come from it for so long that somebody should look. */
const staleDays = 30

export async function sourceHealth(db: Db, now: Date): Promise<RegulationSourceHealth> {
  const { leasedUntil, lastArticleSuccessAt, createdAt, consecutiveFailures, lastFailure } = regulationSources
  const old = new Date(now.getTime() - staleDays * 86_400_000)
  // A single failure is enough. A source that never gave an article is measured from its creation:
  // after 31 days it is stale, after 29 it isn't.
  const isStale = and(
    isReadable,
    or(gt(consecutiveFailures, 0), lt(sql`coalesce(${lastArticleSuccessAt}, ${createdAt})`, old)),
  )
  // Every figure comes from one pass over the table, and a source can count in several. A null
  // lease matches neither the running nor the expired comparison. The cast turns PostgreSQL's
  // bigint count into a plain integer.
  const times = (condition: SQL | undefined) => sql<number>`count(*) filter (where ${condition})::int`
  const [counts] = await db
    .select({
      enabled_sources: times(eq(regulationSources.isEnabled, true)),
      due_sources: times(isDue(now)),
      running_sources: times(gt(leasedUntil, now)),
      expired_leases: times(lte(leasedUntil, now)),
      stale_sources: times(isStale),
      fetch_failures: times(eq(lastFailure, 'fetching')),
      parsing_failures: times(eq(lastFailure, 'parsing')),
    })
    .from(regulationSources)
  // An aggregate without grouping returns a row even for an empty table, so this mainly satisfies
  // the type.
  if (!counts) throw new Error('a count without a row')
  const pending = await db.$count(regulationChanges, eq(regulationChanges.status, 'pending_review'))
  return { summary: { ...counts, pending_candidates: pending } }
}
