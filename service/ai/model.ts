import { z } from 'zod'
import type { Db } from '../core/database/database.ts'
import type { Transact } from '../core/http/serve.ts'
import type { Settings } from '../core/settings.ts'
import { countQuestion } from './asking/allowance.ts'
import { type Asker, countKept } from './asking/calls.ts'
import {
  type ChatModel,
  chatModel,
  type ModelMessage,
  type ModelPiece,
  type ModelRequest,
  TokensUsed,
  usageOf,
} from './asking/chat-model.ts'
import { firstToAnswer } from './asking/first-to-answer.ts'
import { withOperatorsWords } from './prompt-modules.ts'
import { type Answerer, lineFor } from './providers/answerers.ts'
import { askProvider, unavailable } from './providers/ask-provider.ts'
import { keptReply } from './reply-cache.ts'

interface Prepared {
  answerers: Answerer[]
  messages: ModelMessage[]
}

/** Who is to answer at this moment, and all that they are told. */
async function prepare(
  db: Db,
  settings: Settings,
  { task }: Asker,
  messages: readonly ModelMessage[],
): Promise<Prepared> {
  const { answerers, systemPrompt } = await lineFor(db, settings, task)
  return { answerers, messages: await withOperatorsWords(db, messages, systemPrompt) }
}

const speak = (
  transact: Transact,
  asker: Asker,
  { answerers, messages }: Prepared,
  { tools, signal }: Omit<ModelRequest, 'messages'>,
) =>
  firstToAnswer<ModelPiece>(transact, asker, answerers, signal, (answerer, turn) =>
    chatModel(answerer, turn.onSign, turn.isLast)({ messages, tools, signal: turn.signal }),
  )

/**
 * The one way to every model: told what for, it chooses who answers at each question, and lets the next one take over
 * where somebody fails.
 */
export const modelFor = (settings: Settings, transact: Transact, asker: Asker): ChatModel =>
  async function* answer({ messages, ...request }) {
    const prepared = await transact(async (db) => {
      await countQuestion(db, settings)
      return prepare(db, settings, asker, messages)
    })
    yield* speak(transact, asker, prepared, request)
  }

/** For a whole answer, which may be long. */
const longestAnswer = 170_000

/** All that a model says to a single question. It gets no tools: whatever it reads, it can only answer. */
export function wordsOf(model: ChatModel, system: string, content: string, images: string[] = []): Promise<string> {
  const signal = AbortSignal.timeout(longestAnswer)
  return textIn(model({ messages: question(system, content, images), tools: [], signal }))
}

async function textIn(pieces: AsyncIterable<ModelPiece>): Promise<string> {
  let text = ''
  for await (const piece of pieces) {
    if ('text' in piece) text += piece.text
  }
  return text
}

const question = (system: string, content: string, images: string[]): ModelMessage[] => [
  { role: 'system', content: system },
  { role: 'user', content, ...(images.length > 0 && { images }) },
]

export interface Question extends Asker {
  instructions: string
  text: string
  /** As a data address. */
  image?: string
}

/** The answer to a single question, which the company may have had already within the hour. */
export async function askModel(
  settings: Settings,
  transact: Transact,
  { instructions, text, image, ...asker }: Question,
): Promise<string> {
  const messages = question(instructions, text, image ? [image] : [])
  const prepared = await transact((db) => prepare(db, settings, asker, messages))
  const [first] = prepared.answerers
  const kept = first && (await keptReply(settings, transact, { ...wayOf(first), messages: prepared.messages }))
  if (kept) await transact((db) => countKept(db, asker, first, kept.text !== undefined))
  if (kept?.text !== undefined) return kept.text
  await transact((db) => countQuestion(db, settings))
  const request = { tools: [], signal: AbortSignal.timeout(longestAnswer) }
  const answer = await textIn(speak(transact, asker, prepared, request))
  if (answer) await kept?.keep(answer)
  return answer
}

/** What makes two equal questions the same. */
const wayOf = ({ account: { address }, model, temperature, maxTokens }: Answerer) => ({
  address,
  model,
  temperature,
  maxTokens,
})

/** The JSON object in an answer, whatever stands around it. */
export function objectIn(answer: string): unknown {
  try {
    return JSON.parse(answer.slice(answer.indexOf('{'), answer.lastIndexOf('}') + 1))
  } catch {
    return {}
  }
}

const Vectors = z.object({
  data: z.array(z.object({ index: z.number().int(), embedding: z.array(z.number()).min(1) })),
  usage: TokensUsed.nullish(),
})

/** A vector for each text, in the same order. */
export async function* vectorsOf({ account, model, dimensions }: Answerer, texts: string[], signal: AbortSignal) {
  const body = { model, input: texts, ...(dimensions && { dimensions }) }
  const answer = await askProvider(account, 'embeddings', { body, signal })
  const read = Vectors.safeParse(await answer.json().catch(() => undefined))
  const byIndex = new Map(read.data?.data.map(({ index, embedding }) => [index, embedding]))
  const vectors = texts.flatMap((_, index) => [byIndex.get(index) ?? []])
  if (vectors.some(({ length }) => length === 0)) throw unavailable(new Error('the model left out a vector'))
  if (read.data?.usage) yield { usage: usageOf(read.data.usage) }
  yield { vectors }
}

const longestWaitForVectors = 30_000

/** By this model and no other, whoever offers it. Several of these questions fit into one request of the client. */
export async function embedTexts(
  settings: Settings,
  transact: Transact,
  model: string,
  texts: string[],
): Promise<number[][]> {
  const { answerers } = await transact(async (db) => {
    await countQuestion(db, settings)
    return lineFor(db, settings, 'embedding')
  })
  const able = answerers.filter((answerer) => answerer.model === model)
  const signal = AbortSignal.timeout(longestWaitForVectors)
  const pieces = firstToAnswer<{ vectors: number[][] }>(transact, { task: 'embedding' }, able, signal, (one, turn) =>
    vectorsOf(one, texts, turn.signal),
  )
  let vectors: number[][] = []
  for await (const piece of pieces) {
    if ('vectors' in piece) vectors = piece.vectors
  }
  return vectors
}
