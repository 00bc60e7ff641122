import { z } from 'zod'
import type { AITaskType } from '#domain/ai/api.ts'
import { standingOf } from '../core/database/database.ts'
import type { Transact } from '../core/http/serve.ts'
import { refuse } from '../core/refusal.ts'
import type { Settings } from '../core/settings.ts'
import { countQuestion } from './allowance.ts'
import { keepCall } from './calls.ts'
import { TokensUsed, type Usage, usageOf } from './chat-model.ts'
import { providerOf } from './configuration.ts'
import { keptReply } from './reply-cache.ts'

export interface Question {
  task: AITaskType
  model: string
  instructions: string
  text: string
  /** As a data address. */
  image?: string
}

const Answer = z.object({
  choices: z.array(z.object({ message: z.object({ content: z.string() }) })).min(1),
  usage: TokensUsed.nullish(),
})

const Vectors = z.object({
  data: z.array(z.object({ index: z.number().int(), embedding: z.array(z.number()).min(1) })),
})

/** Asks the model that the platform is set up with. Every question of the service takes this way. */
export async function askModel(settings: Settings, transact: Transact, question: Question): Promise<string> {
  const { task, model, instructions, text, image } = question
  const content = image
    ? [
        { type: 'text', text },
        { type: 'image_url', image_url: { url: image } },
      ]
    : text
  const messages = [
    { role: 'system', content: instructions },
    { role: 'user', content },
  ]
  const asked = {
    path: 'chat/completions',
    body: { model, messages, temperature: 0 },
    patience: 170_000,
    failure: 'AI 服务暂时不可用，请稍后重试或手工填写',
  }
  const kept = await keptReply(settings, transact, asked.body)
  if (kept.text === undefined) await countQuestion(settings, transact)
  return noted(transact, { taskType: task, provider: providerOf(settings), model }, async () => {
    if (kept.text !== undefined) return { text: kept.text, usage: noTokens }
    const { choices, usage } = await ask(settings, asked, (answer) => Answer.parse(answer))
    const text = choices[0]?.message.content ?? ''
    if (text) await kept.keep(text)
    return { text, usage: usage ? usageOf(usage) : noTokens }
  })
}

const noTokens: Usage = { input: 0, output: 0, cached: 0 }

/** Leaves a row of the question, where it was asked for a company. */
async function noted(
  transact: Transact,
  call: { taskType: AITaskType; provider: string; model: string },
  answer: () => Promise<{ text: string; usage: Usage }>,
): Promise<string> {
  const start = Date.now()
  let usage = noTokens
  let outcome: 'answered' | 'failed' = 'failed'
  try {
    const answered = await answer()
    usage = answered.usage
    outcome = 'answered'
    return answered.text
  } finally {
    await transact(async (db) => {
      const { workspaceId, userId = null } = standingOf(db)
      if (workspaceId) await keepCall(db, { ...call, workspaceId, userId, outcome }, usage, start)
    })
  }
}

/** The JSON object in an answer, whatever stands around it. */
export function objectIn(answer: string): unknown {
  try {
    return JSON.parse(answer.slice(answer.indexOf('{'), answer.lastIndexOf('}') + 1))
  } catch {
    return {}
  }
}

/** A vector for each text, in the same order. Several of these questions fit into one request of the client. */
export async function embedTexts(
  settings: Settings,
  transact: Transact,
  model: string,
  texts: string[],
): Promise<number[][]> {
  await countQuestion(settings, transact)
  const asked = {
    path: 'embeddings',
    body: { model, input: texts },
    patience: 30_000,
    failure: 'AI 服务暂时不可用，请稍后重试',
  }
  return ask(settings, asked, (answer) => {
    const byIndex = new Map(Vectors.parse(answer).data.map(({ index, embedding }) => [index, embedding]))
    return texts.map((_, index) => {
      const vector = byIndex.get(index)
      if (!vector) throw new Error(`the model left out text ${index}`)
      return vector
    })
  })
}

interface Asked {
  path: string
  body: object
  /** In milliseconds. */
  patience: number
  failure: string
}

async function ask<T>(
  { AI_URL, AI_KEY }: Settings,
  { path, body, patience, failure }: Asked,
  read: (answer: unknown) => T,
): Promise<T> {
  if (!AI_URL) throw refuse(503, 'AI_NOT_CONFIGURED', '尚未配置 AI 服务，请联系系统管理员')
  try {
    const response = await fetch(`${AI_URL.replace(/\/+$/, '')}/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(AI_KEY && { authorization: `Bearer ${AI_KEY}` }) },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(patience),
    })
    if (!response.ok) throw new Error(`the model answered ${response.status}`)
    return read(await response.json())
  } catch (cause) {
    throw Object.assign(refuse(503, 'AI_UNAVAILABLE', failure), { cause })
  }
}
