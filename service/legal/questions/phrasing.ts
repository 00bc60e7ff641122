import { z } from 'zod'
import type { Composing } from '../../agent/index.ts'
import { type ModelMessage, objectIn } from '../../ai/index.ts'
import { Refusal } from '../../core/refusal.ts'
import { isBacked } from './quoting.ts'
import type { Found } from './search.ts'

/** What a model is told of its task; `phrase` reads what it answers. */
export const phrasing = [
  '现在回答企业经营中的法律、税务和劳动合规问题。最后一个问题之前的【依据】是已审核的知识库条目，只依据这些条目作答：先给结论，再说明理由和下一步。',
  '不引用条目以外的法律、条款、文号和链接；法律名称和条款号照抄条目，期限、比例和金额只用条目和问题中出现的数字。没有条目能回答问题时，sources 留空。',
  '只输出 JSON：{"answer": "Markdown 文本", "sources": [所依据条目的编号]}',
].join('\n')

const Phrased = z.object({ answer: z.string().trim().max(20_000), sources: z.array(z.number().int()) })

/** An entry as a model reads it. */
export const entryText = ({ item }: Found, place = 0): string =>
  `${place + 1}. ${item.question}\n${item.answer}\n依据：${item.legalBasis} ${item.authorityReference}`

/**
 * Lets the model put what was found into words that fit the question. It has no tool, and nothing of it is heard unless
 * it names what it rests on and adds nothing to that. No entries in use: it finds no answer among them.
 */
export async function phrase(
  { messages, model, signal }: Composing,
  question: string,
  found: readonly Found[],
): Promise<{ text: string; used: Found[] } | undefined> {
  if (!model || found.length === 0) return undefined
  const basis: ModelMessage = { role: 'user', content: `【依据】\n${found.map(entryText).join('\n\n')}` }
  let said = ''
  try {
    const request = { messages: [...messages.slice(0, -1), basis, ...messages.slice(-1)], tools: [], signal }
    for await (const piece of model(request)) if ('text' in piece) said += piece.text
  } catch (error) {
    if (signal.aborted || !(error instanceof Refusal)) throw error
    return undefined
  }
  const { data } = Phrased.safeParse(objectIn(said))
  if (!data) return undefined
  if (data.sources.length === 0) return { text: '', used: [] }
  const used = found.filter((_, place) => data.sources.includes(place + 1))
  const sources = used.map((one) => entryText(one))
  return data.answer && used.length > 0 && isBacked(data.answer, question, sources)
    ? { text: data.answer, used }
    : undefined
}
