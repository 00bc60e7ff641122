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

/** An answer that a model has given outside of the module. */
interface Answered extends Pick<Composing, 'service' | 'transact'> {
  text: string
  question: string
  /** What the module's own tools have told for it. */
  found: readonly string[]
  /** Everything else that the model has read: the books, files, earlier answers. */
  read: readonly string[]
}

export interface Guard {
  /** What is shown beside an answer on the subject; nothing where the answer may not stand. */
  vouch: (answered: Answered) => Promise<ReplyFields | undefined>
  /** What another answer names in passing, though nothing that was read holds it. */
  doubtsIn: (text: string, read: readonly string[]) => string[]
}
