import type { CitedSource } from '#domain/agent/conversations/records.ts'
import { namesAllOf } from '#domain/legal/questions/search.ts'
import type { ComplianceSource } from '#domain/legal/questions/sources.ts'
import type { Db } from '../../core/database/database.ts'
import type { Transact } from '../../core/http/serve.ts'
import type { Service } from '../../core/service.ts'
import { askingCompany } from './company.ts'
import { usableFor } from './exclusion.ts'
import { hitsByMeaning, hitsByWords } from './match-entries.ts'
import type { KnowledgeRow } from './tables.ts'

export interface Found {
  item: KnowledgeRow
  channels: string[]
  /** It speaks of nearly all that was asked, or was found by words and meaning alike. */
  isCertain: boolean
}

const most = 5
export const certain = 0.6
const nearlyAll = 0.8

/** Whether some entry is about what is asked, even where nobody has said that it is a question of law. */
export const speaksOfAll = async ({ now }: Service, transact: Transact, question: string): Promise<boolean> =>
  (await transact((db) => usableHits(db, now(), question))).some(({ share }) => share >= nearlyAll)

/** What the company at hand may be told, by the words of the question. */
export const usableHits = async (db: Db, now: Date, question: string) =>
  hitsByWords(db, usableFor(await askingCompany(db, now)), question)

/** The entries that may answer a question of the company at hand, the best first. */
export async function findKnowledge(
  { settings, now }: Service,
  transact: Transact,
  question: string,
): Promise<Found[]> {
  const reach = usableFor(await transact((db) => askingCompany(db, now())))
  const spoken = await transact((db) => hitsByWords(db, reach, question))
  const meant = (await hitsByMeaning(settings, transact, reach, question)).filter(({ item }) =>
    namesAllOf(question, item),
  )
  const byWords = new Map(spoken.map(({ item, share }, place) => [item.id, { share, place }]))
  const byMeaning = new Map(meant.map(({ item, out }) => [item.id, out]))
  const items = new Map([...spoken, ...meant].map(({ item }) => [item.id, item]))
  return [...items.values()]
    .map((item) => {
      const words = byWords.get(item.id)
      const meaning = byMeaning.get(item.id)
      const found = {
        item,
        channels: [...(meaning ? ['semantic'] : []), ...(words ? ['lexical'] : [])],
        isCertain: words !== undefined && (meaning !== undefined || words.share >= certain),
      }
      return { found, rank: (meaning ?? 0) + (words ? 1 / (1 + words.place) : 0) }
    })
    .sort((one, other) => other.rank - one.rank)
    .slice(0, most)
    .map(({ found }) => found)
}

export const toSource = ({ item, channels }: Pick<Found, 'item' | 'channels'>): ComplianceSource & CitedSource => ({
  id: item.id,
  title: item.question,
  question: item.question,
  legal_basis: item.legalBasis,
  authority_reference: item.authorityReference,
  matched_channels: channels,
  effective_date: item.effectiveDate,
})
