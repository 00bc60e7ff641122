import { z } from 'zod'
import type { Transact } from '../core/http/serve.ts'
import { refuse } from '../core/refusal.ts'
import type { Settings } from '../core/settings.ts'
import { countQuestion } from './allowance.ts'

export interface Question {
  model: string
  instructions: string
  text: string
  /** As a data address. */
  image?: string
}

const Answer = z.object({ choices: z.array(z.object({ message: z.object({ content: z.string() }) })).min(1) })

const Vectors = z.object({
  data: z.array(z.object({ index: z.number().int(), embedding: z.array(z.number()).min(1) })),
})

/** Asks the model that the platform is set up with. Every question of the service takes this way. */
export async function askModel(settings: Settings, transact: Transact, question: Question): Promise<string> {
  await countQuestion(settings, transact)
  const { model, instructions, text, image } = question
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
  return ask(settings, asked, (answer) => Answer.parse(answer).choices[0]?.message.content ?? '')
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
