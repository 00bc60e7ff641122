import { z } from 'zod'
import type { AgentMode, ReplyFields } from '#domain/agent/conversations/records.ts'
import type { PlanCard, RiskLevel } from '#domain/agent/plans/plans.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import { can, type Member } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import type { Transact } from '../core/http/serve.ts'
import type { Service } from '../core/service.ts'
import type { ChatModule } from './chat-module.ts'
import type { Asked } from './stand-in/understanding.ts'

/** For whom a tool works. Everything happens in the company's transaction, with the member's own rights. */
export interface Working {
  db: Db
  member: Member
  userId: string
  now: Date
  /** By which way the person asks, for the audit. */
  channel?: string | null
  /** The conversation that asks; screens have none. */
  run?: { id: string; chatId: string; mode: AgentMode }
}

/** A confirmed plan is carried out; where that first waits for its turn, the time has gone on by then. */
export interface Applying extends Working {
  clock: () => Date
}

/** What takes longer than a transaction may, such as reading a file, is done before it, in a conversation alone. */
export interface Preparing {
  service: Service
  transact: Transact
  member: Member
  userId: string
  now: Date
  run: { id: string; chatId: string }
  signal: AbortSignal
}

/** What a tool tells. */
interface ToolReply {
  /** In words, as a person reads it. */
  text: string
  /** For models and screens. */
  data: unknown
  /** What the answer shows beside its text. */
  reply?: ReplyFields
}

export interface Proposal {
  input: Record<string, unknown>
  warnings?: string[]
  /** Said beside the plan, for what links lead to. */
  note?: string
  /** A newer plan for one of the same things makes the older one void. */
  subjects?: string[]
}

/** What the person has to say before anything can be proposed. */
export interface Lacking {
  question: string
  reply: ReplyFields
}

interface Common<Input extends z.ZodType, Prepared> {
  /** As pages and screens call it: `accounts.query`. */
  name: string
  /** What people see while it works: "查询科目余额". */
  title: string
  /** For the model, in a sentence. */
  description: string
  /** One of these is enough; some things are open to every member. */
  permission: 'member' | PermissionCode | readonly PermissionCode[]
  input: Input
  /** For the rules that answer while no model is set up. */
  asked?: Asked
  /** A model is told of it with every question; of the others where the open pages or the words call for them. */
  isBasic?: boolean
  /** Draws on what earlier work has taught: not offered to people who have switched the assistant's memory off. */
  isMemory?: boolean
  prepare?: (call: Preparing & { input: z.output<Input> }) => Promise<Prepared>
}

interface Reading<Input extends z.ZodType, Prepared> extends Common<Input, Prepared> {
  risk: 'read'
  read: (call: Working & { input: z.output<Input>; prepared: Prepared }) => Promise<ToolReply>
}

interface Writing<Input extends z.ZodType, Payload extends z.ZodType, Prepared> extends Common<Input, Prepared> {
  risk: RiskLevel
  /** Under which its plans are known: `apply_journal_entry`. */
  plan: string
  /** How the plan keeps what it will do. */
  payload: Payload
  /** Checks everything that can be checked, and writes nothing. */
  preview: (call: Working & { input: z.output<Input>; prepared: Prepared }) => Promise<Proposal | Lacking>
  /**
   * Says all that the payload writes, each record by its own name and with what stands in it. Asked once more before
   * the plan is carried out, it has to say the same: what it reads is best held until then.
   */
  card: (call: Working & { input: z.output<Payload> }) => Promise<PlanCard>
  /** What the answer shows beside the plan. */
  reply?: (payload: z.output<Payload>) => ReplyFields
  /** Does nothing outside the database, so that it happens wholly or not at all. */
  apply: (call: Applying & { input: z.output<Payload> }) => Promise<unknown>
  hours?: number
}

export type AgentTool = Reading<z.ZodType, unknown> | Writing<z.ZodType, z.ZodType, unknown>

/** How an area offers its data and its acts to the agent, and its acts to screens that save through a plan. */
export function tool<Input extends z.ZodType, Prepared>(definition: Reading<Input, Prepared>): AgentTool
export function tool<Input extends z.ZodType, Payload extends z.ZodType, Prepared>(
  definition: Writing<Input, Payload, Prepared>,
): AgentTool
export function tool(definition: unknown): AgentTool {
  return definition as AgentTool
}

export const mayUse = (member: Member, { permission }: Pick<AgentTool, 'permission'>): boolean =>
  permission === 'member' || [permission].flat().some((code) => can(member, code))

/** What only our own rules send, models aren't told of. */
export const forRules = { isForRules: true }

/** Without what no model needs: which draft of the standard it is, and the pattern of an id, whose format says enough. */
export const schemaOf = ({ input }: AgentTool): object => {
  const { $schema: _, ...schema } = z.toJSONSchema(input, {
    io: 'input',
    unrepresentable: 'any',
    override: ({ jsonSchema }) => {
      if (jsonSchema.format) delete jsonSchema.pattern
      for (const [name, one] of Object.entries(jsonSchema.properties ?? {})) {
        if (typeof one === 'object' && 'isForRules' in one) delete jsonSchema.properties?.[name]
      }
    },
  })
  return schema
}

const byName = <Named extends { name: string }>(all: readonly Named[]): ReadonlyMap<string, Named> =>
  new Map(all.map((one) => [one.name, one]))

/** All that the areas offer to the assistant, by name. */
export interface Toolbox {
  tools: ReadonlyMap<string, AgentTool>
  modules: ReadonlyMap<string, ChatModule>
}
export const toolboxOf = (tools: readonly AgentTool[], modules: readonly ChatModule[]): Toolbox => ({
  tools: byName(tools),
  modules: byName(modules),
})
