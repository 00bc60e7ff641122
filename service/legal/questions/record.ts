import type { UnansweredOutcome } from '#domain/legal/knowledge/quality.ts'
import { asksForWrongdoing } from '#domain/legal/questions/wrongdoing.ts'
import { beginningOf } from '#domain/text.ts'
import { inSimplified } from '../../agent/index.ts'
import type { Db } from '../../core/database/database.ts'
import { hideNames } from '../../learning/index.ts'
import type { AskingCompany } from './company.ts'
import { usable, usableFor } from './exclusion.ts'
import { hitsByWords } from './match-entries.ts'

const longestExcerpt = 200

const surname =
  '(?!黄金|林[地木业权场]|范[围本]|张贴)[王李张刘陈杨赵黄吴徐孙胡朱林郭罗梁宋郑谢韩唐冯董曹袁邓傅沈彭吕苏卢蒋蔡贾魏薛潘杜戴钟汪姜范姚谭廖邹熊郝崔邱秦侯邵孟尹黎龚]'

/** People whom the books don't know, where the words around them tell that they are people. */
const people = new RegExp(
  [
    '(?<=我叫|名叫|姓名[是为:：])\\p{Script=Han}{2,3}?(?=[，,。；;、\\s在是的]|$)',
    `(?<=员工|同事|职工|会计|经理|老板|客户)${surname}\\p{Script=Han}{1,2}`,
    `(?<=^|[，,。；;、和跟与\\s])${surname}\\p{Script=Han}{1,2}?(?=[在的是说被要想能和与没])`,
    `${surname}\\p{Script=Han}{0,2}(?=先生|女士|小姐)`,
  ].join('|'),
  'gu',
)

const hidden = async (db: Db, text: string): Promise<string> =>
  (await hideNames(db, [text], text.match(people) ?? []))[0] ?? ''

/** What may be kept of words that somebody has typed, for those who don't know the company. */
export async function withoutNames(db: Db, text: string): Promise<string> {
  const left = await hidden(db, text)
  const simplified = inSimplified(left)
  // Records know some names as they were typed; the signs of others are known in simplified characters.
  return beginningOf(simplified === left ? left : await hidden(db, simplified), longestExcerpt)
}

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
