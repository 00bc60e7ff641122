import { call } from '#client/core/request/call.ts'
import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import { type SearchHit, SearchTypes, searchApi } from '#domain/search/api.ts'
import { usageApi } from '#domain/usage/api.ts'
import { canOpen } from '../menus/menu.ts'
import type { SearchResult } from './page-shortcuts.ts'
import { rankHelpDocuments } from './rank-help-documents.ts'

export const DefaultSearchTypes = [...SearchTypes, 'help'] as const

/** The service refuses more; whoever pastes a long text still finds what begins like it. */
const longestQuery = 100

interface SearchOptions {
  types?: readonly string[]
  /** For members who may not look through the records: they still find help. */
  isForHelpAlone?: boolean
  limit?: number
  signal?: AbortSignal
  jurisdiction?: JurisdictionCode
}

/** Without its texts the help centre is only missing from the results. */
const helpDocuments = () =>
  import('virtual:help-documents').then(
    (index) => index.default.documents,
    () => [],
  )

const resultOf = ({ href, ...hit }: SearchHit): SearchResult => ({ ...hit, path: href })

/** The first list, then what the second adds to it: one entry for each place. */
export function mergeSearchResults(first: readonly SearchResult[], second: readonly SearchResult[]): SearchResult[] {
  const byPath = new Map<string, SearchResult>()
  for (const result of [...first, ...second]) if (!byPath.has(result.path)) byPath.set(result.path, result)
  return [...byPath.values()]
}

interface Found {
  results: SearchResult[]
  /** The service didn't answer: whatever was found is from the help centre. */
  hasFailed: boolean
}

/** Looks through the company's records and the help centre. */
export async function searchWorkspace(query: string, options: SearchOptions = {}): Promise<Found> {
  const { types, isForHelpAlone, limit = 3, signal, jurisdiction = 'CN' } = options
  const q = query.trim().slice(0, longestQuery)
  if (!q) return { results: [], hasFailed: false }
  const help = rankHelpDocuments(await helpDocuments(), q, jurisdiction)
  if (isForHelpAlone) return { results: help, hasFailed: false }
  try {
    const asked = types?.length ? types : DefaultSearchTypes
    const { groups } = await call(searchApi.query, {
      query: { q, types: asked.join(','), limit },
      signal,
      retry: false,
    })
    const hits = groups.flatMap(({ results }) => results.map(resultOf)).filter(({ path }) => canOpen(path))
    return { results: mergeSearchResults(hits, help), hasFailed: false }
  } catch (error) {
    if (signal?.aborted) throw error
    console.error('Search error:', error)
    return { results: help, hasFailed: true }
  }
}

/** Tells which kinds of hits people need. Nobody waits for it. */
export function trackSearchClick({ type }: SearchResult) {
  const event = { event_name: 'global_search_click' as const, metadata: { result_type: type } }
  call(usageApi.event, { body: event, retry: false }).catch((error: unknown) =>
    console.warn('[global-search] click analytics failed:', error),
  )
}
