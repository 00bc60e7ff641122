import type { AgentQuestion } from '#domain/agent/api.ts'
import type { ReplyFields, RunAnswer } from '#domain/agent/conversations/records.ts'
import type { AITaskType } from '#domain/ai/api.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import type { ChatModel, ModelMessage } from '../ai/index.ts'
import type { Db } from '../core/database/database.ts'
import type { Transact } from '../core/http/serve.ts'
import type { Service } from '../core/service.ts'
import type { Contents } from '../file-formats/index.ts'
import type { AgentTool } from './tool.ts'

interface Ended {
  db: Db
  question: AgentQuestion
  answer: RunAnswer
  now: Date
}

/** What rules make of a question, for the tool that checks and answers it. */
export interface RuledCall {
  tool: string
  input: object
}

/** What a module knows that answers by itself. */
export interface Asking {
  /** All that a model would read, the question last. */
  messages: readonly ModelMessage[]
  /** Missing where none is set up. */
  model: ChatModel | undefined
  service: Service
  transact: Transact
  signal: AbortSignal
}

interface Subject {
  /** As the question names it: `compliance_qa`. */
  name: string
  /** One of these is enough to ask, and nothing else is needed. */
  permission: PermissionCode | readonly PermissionCode[]
  /** Decides which of the company's models answers. */
  task: AITaskType
  /** What the model is to do, beside the rules that hold for every answer. */
  instructions: (question: AgentQuestion) => string
  /** All that it gets. What the model finds comes as the input of such a tool, so it is checked like any other. */
  tools: readonly AgentTool[]
  /** What the area adds to the answer or keeps of it, in the transaction that ends the run. */
  conclude?: (ended: Ended) => Promise<ReplyFields>
}

/** The model speaks to the person. */
export interface Conversing extends Subject {
  /**
   * In place of an answer where no model is set up: what can't be done, and the way by hand. What rules can do is a call
   * of one of the tools.
   */
  withoutModel: string | ((question: AgentQuestion, sent: readonly Contents[]) => string | RuledCall)
}

/** Answers are checked before anybody reads a word of them. */
export interface Checking extends Subject {
  answer: (asking: Asking) => Promise<{ text: string; reply: ReplyFields }>
}

/** A subject that screens ask about in a way of its own. An area declares it as it declares tools. */
export type ChatModule = Conversing | Checking
