import { randomUUID } from 'node:crypto'
import { z } from 'zod'
import type { CitedSource } from '#domain/agent/conversations/records.ts'
import { BuiltInRules } from '#domain/ai/labels.ts'
import { accountingDay } from '#domain/dates.ts'
import { complianceCategoryOf } from '#domain/legal/catalogues.ts'
import { namesNoSubject } from '#domain/legal/questions/search.ts'
import type { ComplianceSource } from '#domain/legal/questions/sources.ts'
import type { ChatModule, Composing } from '../../agent/index.ts'
import { type ModelMessage, objectIn } from '../../ai/index.ts'
import { Refusal } from '../../core/refusal.ts'
import { answerRecords } from '../tables.ts'
import { askingCompany } from './company.ts'
import { quotesOnly } from './quoting.ts'
import { type Found, findKnowledge } from './search.ts'

const noBasis =
  '知识库中没有找到足够可靠的依据，因此不作具体判断。\n\n可以换一种说法再问，或者向主管机关、律师或税务师核实。'

/** Questions of law and compliance. Each answer leaves a record by which its quality can be judged later. */
export const complianceQuestions: ChatModule = {
  name: 'compliance_qa',
  permission: 'ai:use',
  task: 'compliance_qa',
  instructions: () =>
    [
      '现在回答企业经营中的法律、税务和劳动合规问题。最后一个问题之前的【依据】是已审核的知识库条目，只依据这些条目作答：先给结论，再说明理由和下一步。',
      '不引用条目以外的法律、条款、文号和链接；法律名称和条款号照抄条目。没有条目能回答问题时，sources 留空。',
      '只输出 JSON：{"answer": "Markdown 文本", "sources": [所依据条目的编号]}',
    ].join('\n'),
  tools: [],
  compose: async (composing) => {
    const { messages, model, service, transact } = composing
    const found = await findKnowledge(service, transact, questionIn(messages))
    const written = found.length > 0 && model ? await writtenBy(model, composing, found) : undefined
    const { text, used } = written ?? inOwnWords(found)
    const confidence = used.length === 0 ? 'low' : used.some(({ isCertain }) => isCertain) ? 'high' : 'medium'
    const sources = used.map(toSource)
    return { text, reply: { sources, confidence, ...(!written && { intent: BuiltInRules }) } }
  },
  conclude: async ({ db, question, answer, now }) => {
    const { sources = [], intent } = answer
    const id = randomUUID()
    const { place } = await askingCompany(db, now)
    await db.insert(answerRecords).values({
      id,
      day: accountingDay(now, 'CN'),
      outcome: sources.length === 0 ? 'not_indexed' : intent === BuiltInRules ? 'degraded' : 'answered',
      category: complianceCategoryOf(question.question),
      region: place,
      sources,
    })
    return { diagnostic_id: id }
  },
}

const followingUp = /^(?:那|这|它|其中|其他|上述|刚才|如果|要是|具体|为什么|为何)|呢[？?]?$/

/** What is asked now; a question that only makes sense after the one before it takes that along. */
function questionIn(messages: readonly ModelMessage[]): string {
  const question = messages.at(-1)?.content ?? ''
  const answered = messages.findLastIndex(({ role }) => role === 'assistant')
  const before = messages.slice(0, Math.max(answered, 0)).findLast(({ role }) => role === 'user')
  return before && followingUp.test(question.trim()) && namesNoSubject(question)
    ? `${before.content} ${question}`
    : question
}

interface Written {
  text: string
  used: Found[]
}

/** An entry as it stands, under its own question: whoever asked sees whether it is theirs. */
const inOwnWords = ([best]: readonly Found[]): Written =>
  best
    ? { text: `知识库中与此最接近的问题是“${best.item.question}”\n\n${best.item.answer}`, used: [best] }
    : { text: noBasis, used: [] }

const Answer = z.object({ answer: z.string().trim().min(1).max(20_000), sources: z.array(z.number().int()) })

/**
 * What a model makes of the entries. It has no tool, and is heard only if it names what it rests on and quotes nothing
 * else; a model that finds no answer among the entries says so.
 */
async function writtenBy(
  model: NonNullable<Composing['model']>,
  { messages, signal }: Composing,
  found: readonly Found[],
): Promise<Written | undefined> {
  const basis = {
    role: 'user' as const,
    content: `【依据】\n${found.map(({ item }, place) => told(item, place)).join('\n\n')}`,
  }
  let said = ''
  try {
    for await (const piece of model({
      messages: [...messages.slice(0, -1), basis, ...messages.slice(-1)],
      tools: [],
      signal,
    })) {
      if ('text' in piece) said += piece.text
    }
  } catch (error) {
    if (signal.aborted || !(error instanceof Refusal)) throw error
    return undefined
  }
  const { success, data } = Answer.safeParse(objectIn(said))
  if (!success) return undefined
  if (data.sources.length === 0) return { text: noBasis, used: [] }
  const used = found.filter((_, place) => data.sources.includes(place + 1))
  const isSound =
    used.length > 0 &&
    quotesOnly(
      data.answer,
      used.map(({ item }) => told(item, 0)),
    )
  return isSound ? { text: data.answer, used } : undefined
}

const told = ({ question, answer, legalBasis, authorityReference }: Found['item'], place: number): string =>
  `${place + 1}. ${question}\n${answer}\n依据：${legalBasis} ${authorityReference}`

const toSource = ({ item, channels }: Found): ComplianceSource & CitedSource => ({
  id: item.id,
  title: item.question,
  question: item.question,
  legal_basis: item.legalBasis,
  authority_reference: item.authorityReference,
  matched_channels: channels,
  effective_date: item.effectiveDate,
})
