import type { CitedSource } from '#domain/agent/conversations/records.ts'
import { answersTo } from '#domain/legal/questions/search.ts'
import type { ComplianceSource } from '#domain/legal/questions/sources.ts'
import type { Db } from '../../core/database/database.ts'
import type { Transact } from '../../core/http/serve.ts'
import type { Service } from '../../core/service.ts'
import { asAsked, askingCompany, kindsIn } from './company.ts'
import { usableFor } from './exclusion.ts'
import { hitsByMeaning, hitsByWords } from './match-entries.ts'
import type { KnowledgeRow } from './tables.ts'

export interface Found {
  item: KnowledgeRow
  channels: string[]
  /** It answers just what was asked, as far as its words tell, or its words and its meaning. */
  isCertain: boolean
}

const most = 5

/** Whether some entry is about what is asked, even where nobody has said that it is a question of law. */
export const speaksOfAll = async ({ now }: Service, transact: Transact, question: string): Promise<boolean> =>
  (await transact((db) => usableHits(db, now(), question))).some(({ isSure }) => isSure)

/** What the company at hand may be told, by the words of the question. */
export const usableHits = async (db: Db, now: Date, question: string) =>
  hitsByWords(db, usableFor(asAsked(await askingCompany(db, now), question)), question)

/** The entries that may answer a question of the company at hand, the best first. */
export async function findKnowledge(
  { settings, now }: Service,
  transact: Transact,
  question: string,
): Promise<Found[]> {
  const reach = usableFor(asAsked(await transact((db) => askingCompany(db, now())), question))
  const spoken = await transact((db) => hitsByWords(db, reach, question))
  const canAnswer = answersTo(question, reach.asker)
  const meant = (await hitsByMeaning(settings, transact, reach, question)).filter(({ item }) =>
    canAnswer({ ...item, kinds: kindsIn(item.applicability) }),
  )
  const byWords = new Map(spoken.map((hit, place) => [hit.item.id, { ...hit, place }]))
  const byMeaning = new Map(meant.map(({ item, out }) => [item.id, out]))
  const items = new Map([...spoken, ...meant].map(({ item }) => [item.id, item]))
  return [...items.values()]
    .map((item) => {
      const words = byWords.get(item.id)
      const meaning = byMeaning.get(item.id)
      const found = {
        item,
        channels: [...(meaning ? ['semantic'] : []), ...(words ? ['lexical'] : [])],
        isCertain: words !== undefined && (words.isSure || (meaning !== undefined && !words.isLimited)),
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
