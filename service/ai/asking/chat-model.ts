import { EventSourceParserStream } from 'eventsource-parser/stream'
import { z } from 'zod'
import { Refusal } from '../../core/refusal.ts'
import type { Answerer } from '../providers/answerers.ts'
import { askProvider, notUnderstood, unavailable } from '../providers/ask-provider.ts'
import { withThoughtsApart } from './thoughts.ts'

export interface ToolCall {
  id: string
  name: string
  /** As JSON text, which may be torn. */
  arguments: string
}

export type ModelMessage =
  | { role: 'system' | 'user'; content: string; images?: string[] }
  | { role: 'assistant'; content: string; calls?: ToolCall[] }
  | { role: 'tool'; callId: string; content: string }

export interface ToolDescription {
  name: string
  description: string
  parameters: object
}

export interface Usage {
  input: number
  output: number
  cached: number
}

export type ModelPiece = { text: string } | { reasoning: string } | { call: ToolCall } | { usage: Usage }

export interface ModelRequest {
  messages: ModelMessage[]
  tools: ToolDescription[]
  signal: AbortSignal
}

/** One way to every model, and to what stands in for one. Pieces come as they are made; calls come whole. */
export type ChatModel = (request: ModelRequest) => AsyncIterable<ModelPiece>

const ToolCallDelta = z.object({
  index: z.number().nullish(),
  id: z.string().nullish(),
  function: z.object({ name: z.string().nullish(), arguments: z.string().nullish() }).nullish(),
})

export const TokensUsed = z.object({
  prompt_tokens: z.number().default(0),
  completion_tokens: z.number().default(0),
  prompt_tokens_details: z.object({ cached_tokens: z.number().nullish() }).nullish(),
})

const Said = z.object({
  content: z.string().nullish(),
  reasoning_content: z.string().nullish(),
  tool_calls: z.array(ToolCallDelta).nullish(),
})

const Chunk = z.object({
  choices: z.array(z.object({ delta: Said.nullish(), message: Said.nullish() })).nullish(),
  usage: TokensUsed.nullish(),
  error: z.unknown().optional(),
})

/** Whoever answers in the usual dialect of chat completions. Every byte is a sign of life. */
export const chatModel =
  (answerer: Answerer, onSign: () => void = () => undefined, isLast = true): ChatModel =>
  (request) =>
    withThoughtsApart(answer(answerer, request, onSign, isLast))

async function* answer(
  answerer: Answerer,
  { messages, tools, signal }: ModelRequest,
  onSign: () => void,
  isLast: boolean,
): AsyncIterable<ModelPiece> {
  const ask = (told: ModelMessage[]) =>
    askProvider(answerer.account, 'chat/completions', { body: bodyOf(answerer, told, tools), signal })
  const response = await ask(messages).catch((error: unknown) => {
    const hasPictures = messages.some((message) => 'images' in message)
    if (!isLast || !hasPictures || !(error instanceof Refusal) || error.body.code !== notUnderstood) throw error
    return ask(messages.map(withoutPictures))
  })
  onSign()
  const calls = new Map<number, ToolCall>()
  for await (const data of messagesOf(response, onSign)) {
    if (data === '[DONE]') break
    const { choices, usage, error } = readChunk(data)
    // Some say only here that the account is empty.
    if (error || !(choices || usage)) throw unavailable(new Error('the model sent an error in place of an answer'))
    if (usage) yield { usage: usageOf(usage) }
    const said = choices?.[0]?.delta ?? choices?.[0]?.message
    if (said?.reasoning_content) yield { reasoning: said.reasoning_content }
    if (said?.content) yield { text: said.content }
    for (const [place, part] of (said?.tool_calls ?? []).entries()) addTo(calls, part, place)
  }
  for (const call of calls.values()) yield { call }
}

/** The line may break while an answer comes. A service that can't send it in pieces sends it whole. */
async function* messagesOf(response: Response, onSign: () => void): AsyncIterable<string> {
  try {
    if (!response.headers.get('content-type')?.includes('event-stream')) return yield await response.text()
    const bytes = response.body?.pipeThrough(
      new TransformStream<Uint8Array, Uint8Array>({
        transform(chunk, passed) {
          onSign()
          passed.enqueue(chunk)
        },
      }),
    )
    const events = bytes?.pipeThrough(new TextDecoderStream()).pipeThrough(new EventSourceParserStream())
    for await (const { data } of events ?? []) yield data
  } catch (error) {
    throw unavailable(error)
  }
}

/** Some models take only words; then they can at least say so, and go on with the conversation. */
const withoutPictures = (message: ModelMessage): ModelMessage =>
  'images' in message ? { role: message.role, content: `${message.content}（当前模型无法读取图片）` } : message

export const usageOf = (usage: z.output<typeof TokensUsed>): Usage => ({
  input: usage.prompt_tokens,
  output: usage.completion_tokens,
  cached: usage.prompt_tokens_details?.cached_tokens ?? 0,
})

/** Pieces of a call name its place; in an answer that comes whole it is where it stands. */
function addTo(calls: Map<number, ToolCall>, part: z.output<typeof ToolCallDelta>, place: number): void {
  const { id, function: named } = part
  const index = part.index ?? place
  const call = calls.get(index) ?? { id: '', name: '', arguments: '' }
  calls.set(index, {
    id: call.id || id || `call-${index}`,
    name: call.name + (named?.name ?? ''),
    arguments: call.arguments + (named?.arguments ?? ''),
  })
}

function readChunk(data: string): z.output<typeof Chunk> {
  try {
    return Chunk.parse(JSON.parse(data))
  } catch {
    // What the parser would say of it quotes the provider, who may quote the key.
    throw unavailable(new Error('the model sent what is no answer'))
  }
}

/** Models take no dots in the names of tools. */
export const nameForModel = (tool: string): string => tool.replaceAll('.', '-')

function bodyOf({ model, temperature, maxTokens }: Answerer, messages: ModelMessage[], tools: ToolDescription[]) {
  return {
    model,
    messages: messages.map(messageFor),
    stream: true,
    stream_options: { include_usage: true },
    temperature,
    ...(maxTokens && { max_tokens: maxTokens }),
    ...(tools.length > 0 && {
      tools: tools.map(({ name, ...told }) => ({ type: 'function', function: { ...told, name: nameForModel(name) } })),
    }),
  }
}

function messageFor(message: ModelMessage): object {
  if (message.role === 'tool') return { role: 'tool', tool_call_id: message.callId, content: message.content }
  if (message.role === 'assistant') {
    const { content, calls = [] } = message
    const made = calls.map((call) => ({
      id: call.id,
      type: 'function',
      function: { name: nameForModel(call.name), arguments: call.arguments },
    }))
    return { role: 'assistant', content, ...(made.length > 0 && { tool_calls: made }) }
  }
  const { role, content, images = [] } = message
  if (images.length === 0) return { role, content }
  const pictures = images.map((url) => ({ type: 'image_url', image_url: { url } }))
  return { role, content: [{ type: 'text', text: content }, ...pictures] }
}
