import { and, asc, desc, eq, inArray, type SQL, sql } from 'drizzle-orm'
import { tellingIn } from '#domain/legal/questions/asked.ts'
import { type Asker, type Hit, hitsOf } from '#domain/legal/questions/search.ts'
import { inSimplified } from '../../agent/index.ts'
import { embedTexts, vectorModel } from '../../ai/index.ts'
import type { Db } from '../../core/database/database.ts'
import type { Transact } from '../../core/http/serve.ts'
import { Refusal } from '../../core/refusal.ts'
import type { Settings } from '../../core/settings.ts'
import { kindsIn } from './company.ts'
import { withoutPlace } from './places.ts'
import { type KnowledgeRow, knowledgeIndex, knowledgeItems } from './tables.ts'

const mostCandidates = 500

const quoted = (word: string) => `'${word}'`

/** What somebody may be told. Without places, those of everybody count. */
export interface Reach {
  places?: readonly string[]
  isWanted: SQL | undefined
  asker: Asker
}

const isIn = ({ places }: Reach) => places && inArray(knowledgeIndex.place, [...places])

/** The entries that share most words with the question; only they are looked at closely. */
function sharingWords(db: Db, reach: Reach, words: readonly string[], isFit?: SQL) {
  const asked = words.map(quoted).join(' | ')
  const near = db
    .select({ id: knowledgeIndex.itemId })
    .from(knowledgeIndex)
    .where(and(sql`${knowledgeIndex.words} @@ ${asked}::tsquery`, isIn(reach), isFit))
    .orderBy(desc(sql`ts_rank(${knowledgeIndex.words}, ${asked}::tsquery)`), asc(knowledgeIndex.itemId))
    .limit(mostCandidates)
  return indexed(db)
    .where(and(inArray(knowledgeIndex.itemId, near), reach.isWanted))
    .orderBy(...asSorted)
}

const asSorted = [asc(knowledgeItems.sortOrder), asc(knowledgeItems.id)]

const indexed = (db: Db) =>
  db
    .select({ item: knowledgeItems, embedding: knowledgeIndex.embedding })
    .from(knowledgeItems)
    .innerJoin(
      knowledgeIndex,
      and(eq(knowledgeIndex.itemId, knowledgeItems.id), eq(knowledgeIndex.version, knowledgeItems.version)),
    )

const longest = 2000

/** Whoever adds a whole paper asks before or after it. */
const withoutMiddle = (text: string): string =>
  text.length > longest ? `${text.slice(0, longest / 2)}\n${text.slice(-longest / 2)}` : text

/** The entries within reach that answer what is asked, in whichever characters. */
export async function hitsByWords(db: Db, reach: Reach, asked: string): Promise<Hit<KnowledgeRow>[]> {
  const question = withoutPlace(inSimplified(withoutMiddle(asked)))
  const words = tellingIn(question)
  if (words.length === 0) return []
  const rows = await sharingWords(db, reach, words)
  const items = rows.map(({ item }) => ({ ...item, kinds: kindsIn(item.applicability) }))
  return hitsOf(question, items, reach.asker)
}

/** Where words were cut from an excerpt, any entry within reach will do that has all others. */
export async function hasEntryFor(db: Db, reach: Reach, excerpt: string): Promise<boolean> {
  if ((await hitsByWords(db, reach, excerpt)).length > 0) return true
  const words = tellingIn(withoutPlace(excerpt))
  if (words.length > 0 && !excerpt.includes('…')) return false
  const hasAll =
    words.length > 0 ? sql`${knowledgeIndex.words} @@ ${words.map(quoted).join(' & ')}::tsquery` : undefined
  const [entry] = await indexed(db)
    .where(and(isIn(reach), reach.isWanted, hasAll))
    .limit(1)
  return entry !== undefined
}

/** How far an entry has to stand out from the others; each model has its own measure of what is alike. */
const standingOut = 0.35

interface Meant {
  item: KnowledgeRow
  /** How much it stands out. */
  out: number
}

/** The entries that mean what is asked. None where no model makes vectors. */
export async function hitsByMeaning(
  settings: Settings,
  transact: Transact,
  reach: Reach,
  question: string,
): Promise<Meant[]> {
  const model = await transact((db) => vectorModel(db, settings))
  if (!model) return []
  const known = await transact(async (db) => {
    const hasVector = eq(knowledgeIndex.embeddingModel, model)
    const near = await sharingWords(db, reach, tellingIn(question), hasVector)
    // What no word leads to may still be meant; of a large library, only its first entries are compared for that.
    const first = await indexed(db)
      .where(and(hasVector, isIn(reach), reach.isWanted))
      .orderBy(...asSorted)
      .limit(mostCandidates)
    return [...new Map([...first, ...near].map((row) => [row.item.id, row])).values()]
  })
  if (known.length === 0) return []
  const [asked = []] = await embedTexts(settings, transact, model, [question]).catch((error: unknown) => {
    // Its words can still be found.
    if (error instanceof Refusal) return []
    throw error
  })
  const alike = known.map(({ item, embedding }) => ({ item, like: likeness(asked, embedding ?? []) }))
  const usual = alike.reduce((sum, { like }) => sum + like, 0) / alike.length
  return alike
    .map(({ item, like }) => ({ item, out: (like - usual) / (1 - usual) }))
    .filter(({ out }) => out >= standingOut)
}

function likeness(one: readonly number[], other: readonly number[]): number {
  const product = (left: readonly number[], right: readonly number[]) =>
    left.reduce((sum, value, place) => sum + value * (right[place] ?? 0), 0)
  return product(one, other) / Math.sqrt(product(one, one) * product(other, other)) || 0
}
