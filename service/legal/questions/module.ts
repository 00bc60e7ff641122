/*
 * Answers questions of compliance in the chat and records how each answer came about. `compose`
 * refuses requests for wrongdoing, looks up entries and lets a model phrase them; where that
 * yields nothing, the entries are quoted as they stand. `conclude` later reads the sources and
 * intent of that reply to tell answered, degraded and unanswered apart. `knows` and `compose` read
 * the question through the same function, so both judge the same text.
 */
import { randomUUID } from 'node:crypto'
import { objectiveIn } from '#domain/agent/conversations/goal-continuation.ts'
import { BuiltInRules } from '#domain/ai/labels.ts'
import { accountingDay } from '#domain/dates.ts'
import { complianceCategoryOf } from '#domain/legal/questions/catalogues.ts'
import { namesNoSubject } from '#domain/legal/questions/everyday-words.ts'
import { asksOfBooks, asksOfLaw } from '#domain/legal/questions/of-law.ts'
import { asksForWrongdoing } from '#domain/legal/questions/wrongdoing.ts'
import { type ChatModule, inSimplified } from '../../agent/index.ts'
import type { ModelMessage } from '../../ai/index.ts'
import { answerRecords } from '../tables.ts'
import { answerFromEntries } from './answer-from-entries.ts'
import { askingCompany } from './company.ts'
import { lawGuard } from './law-guard.ts'
import { phrase, phrasing } from './phrasing.ts'
import { whyUnanswered, withoutNames } from './record.ts'
import { type Found, findKnowledge, speaksOfAll, toSource } from './search.ts'

const noBasis =
  '知识库中没有找到足够可靠的依据，因此不作具体判断。\n\n可以换一种说法再问，或者向主管机关、律师或税务师核实。'

const noHelp =
  '这涉及违法行为，因此不提供做法。\n\n可以改问合规的处理方式，或者相关行为的法律后果；已经发生的，请尽快向律师或税务师咨询如何纠正。'

/** Questions of law and compliance. Each answer leaves a record by which its quality can be judged later. */
export const complianceQuestions: ChatModule = {
  name: 'compliance_qa',
  permission: 'ai:use',
  task: 'compliance_qa',
  instructions: () => phrasing,
  tools: [],
  knows: async ({ messages, service, transact }) => {
    const question = questionIn(messages)
    // The lookup in the knowledge base comes last, so it is made only where the wording alone
    // settles nothing.
    return asksOfLaw(question) || (!asksOfBooks(question) && (await speaksOfAll(service, transact, question)))
  },
  guard: lawGuard,
  compose: async (composing) => {
    const question = questionIn(composing.messages)
    // Decided before anything is looked up, so neither the entries nor a model are asked for such
    // a request.
    if (asksForWrongdoing(question))
      return { text: noHelp, reply: { sources: [], confidence: 'low', intent: BuiltInRules } }
    const found = await findKnowledge(composing.service, composing.transact, question)
    const phrased = await phrase(composing, question, found)
    const find = (part: string) => findKnowledge(composing.service, composing.transact, part)
    const { text, used, isPartial } = phrased
      ? { ...phrased, isPartial: false }
      : await answerFromEntries(question, found, find)
    // A model joins what it uses to one answer; else each entry stands for a question of its own.
    const isCertain = phrased ? used.some(isSure) : used.every(isSure)
    // Counts doubts as an index into the levels. Quoted entries of which one is unsure, with a
    // question left open, give 1 + 1 = 2, so low; a phrased answer using one sure entry gives 0,
    // so high. No entry at all is set to 2 directly, because `every` is true of an empty list.
    const doubts = used.length === 0 ? 2 : Number(!isCertain) + Number(isPartial)
    const confidence = ['high', 'medium', 'low'][doubts]
    // The mark is left out for a phrased answer; `conclude` takes its presence, along with
    // sources, as degraded.
    const byRules = phrased ? {} : { intent: BuiltInRules }
    return { text: text || noBasis, reply: { sources: used.map(toSource), confidence, ...byRules } }
  },
  hasPartIn: ({ sources }) => sources !== undefined,
  conclude: async ({ db, question, answer, now }) => {
    // An answer without sources counts as unanswered first, whatever its intent, so a refusal is
    // not recorded as degraded.
    const { sources = [], intent } = answer
    const id = randomUUID()
    const company = await askingCompany(db, now)
    const asked = inSimplified(question.question)
    // The day is reckoned for CN whatever the company's jurisdiction, and the excerpt passes
    // through `withoutNames` before it is stored.
    await db.insert(answerRecords).values({
      id,
      day: accountingDay(now, 'CN'),
      outcome:
        sources.length === 0
          ? await whyUnanswered(db, company, asked)
          : intent === BuiltInRules
            ? 'degraded'
            : 'answered',
      category: complianceCategoryOf(asked),
      region: company.place,
      excerpt: await withoutNames(db, question.question),
      sources,
    })
    return { diagnostic_id: id }
  },
}

const followingUp = /^(?:那|这|它|其中|其他|上述|刚才|如果|要是|具体|为什么|为何)|呢[？?]?$/

/** What is asked now; a question that only makes sense after the one before it takes that along. */
function questionIn(messages: readonly ModelMessage[]): string {
  // An empty conversation gives an empty question instead of failing.
  const last = messages.at(-1)?.content ?? ''
  const question = inSimplified(objectiveIn(last) ?? last)
  const answered = messages.findLastIndex(({ role }) => role === 'assistant')
  // The last user message before the latest assistant message. Where no assistant has spoken, the
  // index of -1 becomes 0, the slice is empty and nothing is taken along.
  const before = messages.slice(0, Math.max(answered, 0)).findLast(({ role }) => role === 'user')
  // Three things must hold: an earlier question exists, the wording leans on it, and no subject is
  // named. “那工资呢” passes the second by its first word; if it names no subject, the earlier
  // question is put in front of it.
  return before && followingUp.test(question.trim()) && namesNoSubject(question)
    ? `${inSimplified(before.content)} ${question}`
    : question
}

const isSure = ({ isCertain }: Found) => isCertain
