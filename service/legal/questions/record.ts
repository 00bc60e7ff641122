import type { UnansweredOutcome } from '#domain/legal/knowledge/quality.ts'
import { asksForWrongdoing } from '#domain/legal/questions/wrongdoing.ts'
import type { Db } from '../../core/database/database.ts'
import { anonymise, namesIn } from '../../learning/index.ts'
import type { AskingCompany } from './company.ts'
import { usable, usableFor } from './exclusion.ts'
import { hitsByWords } from './hits.ts'

const longestExcerpt = 200

/** What may be kept of words that somebody has typed, for those who don't know the company. */
export const withoutNames = async (db: Db, text: string): Promise<string> =>
  anonymise(text, await namesIn(db, text)).slice(0, longestExcerpt)

/** Why a question was left without a source. */
export async function whyUnanswered(
  db: Db,
  company: AskingCompany,
  question: string,
): Promise<UnansweredOutcome | 'refused'> {
  if (asksForWrongdoing(question)) return 'refused'
  if ((await hitsByWords(db, usableFor(company), question)).length > 0) return 'insufficient_evidence'
  return (await hitsByWords(db, usable(company.today), question)).length > 0 ? 'not_applicable' : 'not_indexed'
}
