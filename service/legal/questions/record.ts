import type { UnansweredOutcome } from '#domain/legal/knowledge/quality.ts'
import { asksForWrongdoing } from '#domain/legal/questions/wrongdoing.ts'
import type { Db } from '../../core/database/database.ts'
import { inProductWords } from '../../help/index.ts'
import { hideNames } from '../../learning/index.ts'
import { type AskingCompany, asAsked } from './company.ts'
import { usable, usableFor } from './exclusion.ts'
import { hitsByWords } from './match-entries.ts'

/** What may be kept of words that somebody has typed: of the product's own, none that names somebody whom the books know. */
export async function withoutNames(db: Db, text: string): Promise<string> {
  const [left = ''] = await hideNames(db, [text])
  return inProductWords(left)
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
