import { hitsOf, namesAllOf } from '#domain/legal/questions/search.ts'
import type { Transact } from '../../core/http/serve.ts'
import type { Service } from '../../core/service.ts'
import { askingCompany } from './company.ts'
import { type KnowledgeRow, usableKnowledge } from './knowledge.ts'
import { hitsByMeaning } from './vectors.ts'

export interface Found {
  item: KnowledgeRow
  channels: string[]
  /** It speaks of nearly all that was asked, or was found by words and meaning alike. */
  isCertain: boolean
}

const most = 5
export const certain = 0.6
const nearlyAll = 0.8

const usable = ({ now }: Service, transact: Transact): Promise<KnowledgeRow[]> =>
  transact(async (db) => usableKnowledge(db, await askingCompany(db, now())))

/** Whether some entry is about what is asked, even where nobody has said that it is a question of law. */
export const speaksOfAll = async (service: Service, transact: Transact, question: string): Promise<boolean> =>
  hitsOf(question, await usable(service, transact)).some(({ share }) => share >= nearlyAll)

/** The entries that may answer a question of the company at hand, the best first. */
export async function findKnowledge(service: Service, transact: Transact, question: string): Promise<Found[]> {
  const { settings } = service
  const items = await usable(service, transact)
  const byWords = new Map(hitsOf(question, items).map(({ item, share }, place) => [item.id, { share, place }]))
  const byMeaning = await hitsByMeaning(settings, transact, question, items)
  return items
    .flatMap((item) => {
      const words = byWords.get(item.id)
      const meaning = namesAllOf(question, item) ? byMeaning.get(item.id) : undefined
      if (!words && !meaning) return []
      const found = {
        item,
        channels: [...(meaning ? ['semantic'] : []), ...(words ? ['lexical'] : [])],
        isCertain: words !== undefined && (meaning !== undefined || words.share >= certain),
      }
      return [{ found, rank: (meaning ?? 0) + (words ? 1 / (1 + words.place) : 0) }]
    })
    .sort((one, other) => other.rank - one.rank)
    .slice(0, most)
    .map(({ found }) => found)
}
