import { namesAllOf } from '#domain/legal/questions/search.ts'
import type { Transact } from '../../core/http/serve.ts'
import type { Service } from '../../core/service.ts'
import { askingCompany } from './company.ts'
import { usableFor } from './exclusion.ts'
import { hitsByMeaning, hitsByWords } from './hits.ts'
import type { KnowledgeRow } from './tables.ts'

export interface Found {
  item: KnowledgeRow
  channels: string[]
  /** It speaks of nearly all that was asked, or was found by words and meaning alike. */
  isCertain: boolean
}

const most = 5
const certain = 0.6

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
