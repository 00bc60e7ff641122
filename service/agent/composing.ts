import type { ReplyFields } from '#domain/agent/conversations/records.ts'
import type { ChatModel, ModelMessage } from '../ai/index.ts'
import type { Transact } from '../core/http/serve.ts'
import type { Service } from '../core/service.ts'

/** What a module has for putting an answer together. */
export interface Composing {
  /** All that a model would read, the question last. */
  messages: readonly ModelMessage[]
  /** Missing where none is set up. */
  model: ChatModel | undefined
  service: Service
  transact: Transact
  signal: AbortSignal
}

/** For answers that are checked before anybody reads a word of them. */
export type Compose = (composing: Composing) => Promise<{ text: string; reply: ReplyFields }>
