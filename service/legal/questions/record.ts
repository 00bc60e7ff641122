import type { UnansweredOutcome } from '#domain/legal/knowledge/quality.ts'
import { inKnownWords, tellingPairs } from '#domain/legal/questions/everyday-words.ts'
import { asksForWrongdoing } from '#domain/legal/questions/wrongdoing.ts'
import { beginningOf } from '#domain/text.ts'
import { inSimplified } from '../../agent/index.ts'
import type { Db } from '../../core/database/database.ts'
import { hideNames } from '../../learning/index.ts'
import { type AskingCompany, asAsked } from './company.ts'
import { usable, usableFor } from './exclusion.ts'
import { hitsByWords, pairsKnown } from './match-entries.ts'

const longestExcerpt = 200

/**
 * What may be kept of words that somebody has typed, for those who don't know the company. No list has everybody's name,
 * so only words stay that published entries use themselves, and of those none that names somebody whom the books know.
 */
export async function withoutNames(db: Db, text: string): Promise<string> {
  const [left = ''] = await hideNames(db, [text])
  return inWordsOfEntries(db, inSimplified(left))
}

export async function inWordsOfEntries(db: Db, text: string): Promise<string> {
  const known = await pairsKnown(db, tellingPairs(text))
  return beginningOf(
    inKnownWords(text, (pair) => known.has(pair)),
    longestExcerpt,
  )
}

/** Why a question was left without a source. */
export async function whyUnanswered(
  db: Db,
  company: AskingCompany,
  question: string,
): Promise<UnansweredOutcome | 'refused'> {
  if (asksForWrongdoing(question)) return 'refused'
  if ((await hitsByWords(db, usableFor(asAsked(company, question)), question)).length > 0)
    return 'insufficient_evidence'
  return (await hitsByWords(db, usable(company.today), question)).length > 0 ? 'not_applicable' : 'not_indexed'
}
