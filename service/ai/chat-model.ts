/*
 * Asks a model over HTTP in the format of chat completions and turns the stream of events into
 * pieces. answer builds the body, sends it and yields text, reasoning and usage as they arrive,
 * while the parts of tool calls are gathered and come out whole at the end. Its pieces then pass
 * through withThoughtsApart, which takes thoughts out of the text. Trouble with the service
 * becomes a Refusal worded for people; an abort while sending or reading keeps its own error, so
 * that callers can tell the two apart.
 */
import { EventSourceParserStream } from 'eventsource-parser/stream'
import { z } from 'zod'
import { Refusal, refuse } from '../core/refusal.ts'
import type { Settings } from '../core/settings.ts'
import { withThoughtsApart } from './thoughts.ts'

export interface ToolCall {
  id: string
  name: string
  /** As JSON text, which may be torn. */
  arguments: string
}

/**
 * A tool message answers the call whose id it has as callId, so ids must survive from ToolCall to
 * the next request.
 */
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

/**
 * One part of a call. Only the parts of the same index belong together; without an index it is
 * taken as the first call.
 */
const ToolCallDelta = z.object({
  index: z.number().default(0),
  id: z.string().nullish(),
  function: z.object({ name: z.string().nullish(), arguments: z.string().nullish() }).nullish(),
})

export const TokensUsed = z.object({
  prompt_tokens: z.number().default(0),
  completion_tokens: z.number().default(0),
  prompt_tokens_details: z.object({ cached_tokens: z.number().nullish() }).nullish(),
})

/**
 * The event with the usage may come with no choices, so both fields can be missing and the reader
 * must not count on a first choice.
 */
const Chunk = z.object({
  choices: z
    .array(
      z.object({
        delta: z
          .object({
            content: z.string().nullish(),
            reasoning_content: z.string().nullish(),
            tool_calls: z.array(ToolCallDelta).nullish(),
          })
          .nullish(),
      }),
    )
    .default([]),
  usage: TokensUsed.nullish(),
})

/** A service that speaks the usual dialect of chat completions. */
export const chatModel =
  (settings: Settings, model: string): ChatModel =>
  (request) =>
    withThoughtsApart(answer(settings, model, request))

async function* answer(
  settings: Settings,
  model: string,
  { messages, tools, signal }: ModelRequest,
): AsyncIterable<ModelPiece> {
  const ask = (told: ModelMessage[]) => send(settings, { ...bodyOf(told, tools), model }, signal)
  // Asks a second time only if the request was turned down as such and had pictures. This happens
  // before any piece is out, so nothing is said twice; if the second try fails too, its error goes
  // out.
  const response = await ask(messages).catch((error: unknown) => {
    const hasPictures = messages.some((message) => 'images' in message)
    if (!hasPictures || !(error instanceof Refusal) || error.body.code !== notUnderstood) throw error
    return ask(messages.map(withoutPictures))
  })
  // Keyed by the index of the call. A Map keeps the order in which the calls began, which is the
  // order they are yielded in.
  const calls = new Map<number, ToolCall>()
  for await (const { data } of eventsOf(response, signal)) {
    // The end mark is no JSON and would fail in readChunk.
    if (data === '[DONE]') break
    const { choices, usage } = readChunk(data)
    if (usage) yield { usage: usageOf(usage) }
    const delta = choices[0]?.delta
    if (delta?.reasoning_content) yield { reasoning: delta.reasoning_content }
    if (delta?.content) yield { text: delta.content }
    for (const part of delta?.tool_calls ?? []) addTo(calls, part)
  }
  // Reached only when the stream has ended without an error, so a line that breaks never hands out
  // half a call.
  for (const call of calls.values()) yield { call }
}

/** The line may break while an answer comes. */
async function* eventsOf(response: ReadableStream<Uint8Array>, signal: AbortSignal) {
  try {
    yield* response.pipeThrough(new TextDecoderStream()).pipeThrough(new EventSourceParserStream())
  } catch (error) {
    // Only an error that isn't the asker's own abort is presented as trouble with the service.
    throw signal.aborted ? error : unavailable(error)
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

/**
 * Puts one part to its call: arguments of '{"a"' and then ':1}' under index 0 become '{"a":1}'.
 */
function addTo(calls: Map<number, ToolCall>, { index, id, function: named }: z.output<typeof ToolCallDelta>): void {
  const call = calls.get(index) ?? { id: '', name: '', arguments: '' }
  // The first id that comes is kept. If none comes, index 0 gives "call-0", so that the tool's
  // result still has something to refer to.
  calls.set(index, {
    id: call.id || id || `call-${index}`,
    name: call.name + (named?.name ?? ''),
    arguments: call.arguments + (named?.arguments ?? ''),
  })
}

/**
 * Text that is no JSON and JSON of another shape end alike, as AI_UNAVAILABLE.
 */
function readChunk(data: string): z.output<typeof Chunk> {
  try {
    return Chunk.parse(JSON.parse(data))
  } catch (cause) {
    throw unavailable(cause)
  }
}

/**
 * Set by send and looked for by answer: it marks the refusals after which a try without pictures
 * makes sense.
 */
const notUnderstood = 'AI_REQUEST_REFUSED'

/** Neither the key nor the provider's own words reach a person. */
const unavailable = (cause: unknown, code = 'AI_UNAVAILABLE'): Refusal =>
  Object.assign(refuse(503, code, 'AI 服务暂时不可用，请稍后重试'), { cause })

async function send(
  { AI_URL = '', AI_KEY }: Settings,
  body: object,
  signal: AbortSignal,
): Promise<ReadableStream<Uint8Array>> {
  // Slashes at the end of AI_URL go, so "/v1/" and "/v1" lead to the same address. Without a key
  // no authorization header is sent.
  const response = await fetch(`${AI_URL.replace(/\/+$/, '')}/chat/completions`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...(AI_KEY && { authorization: `Bearer ${AI_KEY}` }) },
    body: JSON.stringify(body),
    signal,
  }).catch((error: unknown) => {
    throw signal.aborted ? error : unavailable(error)
  })
  // This and the check for 401 and 403 must come before the general one. They are 4xx as well and
  // would else count as a request not understood, and be asked again without pictures.
  if (response.status === 429) throw refuse(503, 'AI_BUSY', 'AI 服务当前繁忙，请稍等片刻后重试')
  if (response.status === 401 || response.status === 403) {
    throw refuse(503, 'AI_KEY_REFUSED', 'AI 服务拒绝了平台的密钥，请联系系统管理员')
  }
  if (!response.ok || !response.body) {
    // A 400 blames the request and gets the code notUnderstood. A 500 passes undefined, so the
    // default AI_UNAVAILABLE applies and nothing is asked again.
    const isOurs = response.status >= 400 && response.status < 500
    throw unavailable(new Error(`the model answered ${response.status}`), isOurs ? notUnderstood : undefined)
  }
  return response.body
}

/** Models take no dots in the names of tools. */
export const nameForModel = (tool: string): string => tool.replaceAll('.', '-')

/**
 * The model is added by the caller. Without tools the key is left out altogether instead of
 * sending an empty list.
 */
function bodyOf(messages: ModelMessage[], tools: ToolDescription[]) {
  return {
    messages: messages.map(messageFor),
    stream: true,
    stream_options: { include_usage: true },
    temperature: 0,
    ...(tools.length > 0 && {
      tools: tools.map(({ name, ...told }) => ({ type: 'function', function: { ...told, name: nameForModel(name) } })),
    }),
  }
}

/**
 * Translates our messages to the provider's field names: callId becomes tool_call_id, calls become
 * tool_calls.
 */
function messageFor(message: ModelMessage): object {
  if (message.role === 'tool') return { role: 'tool', tool_call_id: message.callId, content: message.content }
  if (message.role === 'assistant') {
    const { content, calls = [] } = message
    // Names are changed here just as in the list of tools, so that a past call names a tool the
    // model knows: "a.b" is "a-b" in both.
    const made = calls.map((call) => ({
      id: call.id,
      type: 'function',
      function: { name: nameForModel(call.name), arguments: call.arguments },
    }))
    return { role: 'assistant', content, ...(made.length > 0 && { tool_calls: made }) }
  }
  const { role, content, images = [] } = message
  // Words alone go as a plain string. With two pictures the content is a list of three parts, the
  // text first.
  if (images.length === 0) return { role, content }
  const pictures = images.map((url) => ({ type: 'image_url', image_url: { url } }))
  return { role, content: [{ type: 'text', text: content }, ...pictures] }
}
