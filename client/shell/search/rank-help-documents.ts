import type { HelpDocument } from 'virtual:help-documents'
import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import { siteOrigin } from '../site-links.ts'
import type { SearchResult } from './page-shortcuts.ts'

export const normalizeSearchText = (text: string) => text.toLocaleLowerCase().replace(/\s/g, '')

/** The whole query, its words, and each Chinese character: half-remembered titles are found too. */
export function tokenizeSearchQuery(query: string): string[] {
  const whole = normalizeSearchText(query)
  if (!whole) return []
  const words = query.toLocaleLowerCase().trim().split(/\s+/)
  const characters = [...whole].filter((character) => character >= '\u3400' && character <= '\u9fff')
  return [...new Set([whole, ...words, ...characters])]
}

const weights: { of: (document: HelpDocument) => string; phrase: number; token: number }[] = [
  { of: ({ title }) => title, phrase: 1000, token: 100 },
  { of: ({ headings }) => headings.join(' '), phrase: 500, token: 40 },
  { of: ({ keywords }) => keywords.join(' '), phrase: 300, token: 30 },
  { of: ({ description }) => description, phrase: 150, token: 20 },
  { of: ({ body }) => body, phrase: 50, token: 5 },
]

/** One character alone stands in almost every text: a page is meant where a word stands, or two characters together. */
function isMeant(document: HelpDocument, query: string): boolean {
  const words = query.toLocaleLowerCase().trim().split(/\s+/)
  const pairs = words.flatMap((word) => [...word.matchAll(/(?=([\u3400-\u9fff]{2}))/g)].map(([, pair = '']) => pair))
  return weights.some(({ of }) => {
    const text = normalizeSearchText(of(document))
    return [...words, ...pairs].some((clue) => text.includes(clue))
  })
}

function scoreOf(document: HelpDocument, tokens: readonly string[]): number {
  const [whole = ''] = tokens
  return weights.reduce((score, { of, phrase, token }) => {
    const text = normalizeSearchText(of(document))
    const found = tokens.filter((wanted) => text.includes(wanted)).length
    return score + (text.includes(whole) ? phrase : 0) + found * token
  }, 0)
}

const addressOf = ({ path }: HelpDocument, jurisdiction: JurisdictionCode) =>
  siteOrigin('docs') + path + (jurisdiction === 'CN' ? '' : `?site=${jurisdiction.toLowerCase()}`)

export function rankHelpDocuments(
  documents: readonly HelpDocument[],
  query: string,
  jurisdiction: JurisdictionCode,
  limit = 5,
): SearchResult[] {
  const tokens = tokenizeSearchQuery(query)
  if (tokens.length === 0) return []
  return documents
    .filter((document) => document.regions.includes(jurisdiction) && isMeant(document, query))
    .map((document) => ({ document, score: scoreOf(document, tokens) }))
    .sort((a, b) => b.score - a.score || a.document.title.localeCompare(b.document.title, 'zh-CN'))
    .slice(0, limit)
    .map(({ document, score }) => ({
      id: `docs:${document.path}`,
      type: 'help',
      title: document.title,
      subtitle: document.description,
      metadata: '帮助文档',
      path: addressOf(document, jurisdiction),
      score,
    }))
}
