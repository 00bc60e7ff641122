import { z } from 'zod'
import { refuse } from '../core/refusal.ts'
import type { Settings } from '../core/settings.ts'

export interface Question {
  model: string
  instructions: string
  text: string
  /** As a data address. */
  image?: string
}

const Answer = z.object({ choices: z.array(z.object({ message: z.object({ content: z.string() }) })).min(1) })

const patience = 170_000

/** Asks the model that the platform is set up with. Every question of the service takes this way. */
export async function askModel({ AI_URL, AI_KEY }: Settings, question: Question): Promise<string> {
  if (!AI_URL) throw refuse(503, 'AI_NOT_CONFIGURED', '尚未配置 AI 服务，请联系系统管理员')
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
  try {
    const response = await fetch(`${AI_URL.replace(/\/+$/, '')}/chat/completions`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(AI_KEY && { authorization: `Bearer ${AI_KEY}` }) },
      body: JSON.stringify({ model, messages, temperature: 0 }),
      signal: AbortSignal.timeout(patience),
    })
    if (!response.ok) throw new Error(`the model answered ${response.status}`)
    const answer = Answer.parse(await response.json())
    return answer.choices[0]?.message.content ?? ''
  } catch (cause) {
    throw Object.assign(refuse(503, 'AI_UNAVAILABLE', 'AI 服务暂时不可用，请稍后重试或手工填写'), { cause })
  }
}
