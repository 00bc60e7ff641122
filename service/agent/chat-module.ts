import type { AgentQuestion } from '#domain/agent/api.ts'
import type { ReplyFields, RunAnswer } from '#domain/agent/conversations/records.ts'
import type { AITaskType } from '#domain/ai/api.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import type { Member, SignedIn } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import type { Whose } from '../core/fair-turns.ts'
import type { Transact } from '../core/http/serve.ts'
import type { Service } from '../core/service.ts'
import type { Contents } from '../file-formats/index.ts'
import type { Compose, Composing, Guard } from './composing.ts'
import type { AgentTool } from './tool.ts'

/** Somebody asks outside of any conversation; the module's permission has been checked. */
export interface Asking {
  question: AgentQuestion
  user: SignedIn
  member: Member
  service: Service
  now: Date
  transact: Transact
}

interface Ended {
  db: Db
  question: AgentQuestion
  answer: RunAnswer
  now: Date
}

/** What rules make of a question, for the tool that checks and answers it. */
interface RuledCall {
  tool: string
  input: object
}

/** A subject that screens ask about in a way of its own. An area declares it as it declares tools. */
export interface ChatModule {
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
  /**
   * In place of an answer where no model is set up: what can't be done, and the way by hand. What rules can do is a call
   * of one of the tools.
   */
  withoutModel?:
    | string
    | ((
        question: AgentQuestion,
        sent: readonly Contents[],
        whose: Whose,
      ) => string | RuledCall | Promise<string | RuledCall>)
  /** Answers a screen's single question in the area's own way, such as by beginning a job; no conversation keeps it. */
  answer?: (asking: Asking) => Promise<RunAnswer>
  /** What the area adds to the answer or keeps of it, in the transaction that ends the run. */
  conclude?: (ended: Ended) => Promise<ReplyFields>
  /** Whether an answer from elsewhere rests on what the module's tools have found: then it concludes that too. */
  hasPartIn?: (answer: ReplyFields) => boolean
  /** Puts the answers together in place of a conversation with the model, and does without one where it must. */
  compose?: Compose
  /**
   * Whether a question that nobody has named it for is its own, where no tool understands all of it. Without a model it
   * takes that on; with one, it holds the answer to what it vouches for.
   */
  knows?: (asked: Omit<Composing, 'model' | 'signal'>) => Promise<boolean>
  /** Holds a model to what has been checked, wherever it speaks of the subject. */
  guard?: Guard
}
