import { randomUUID } from 'node:crypto'
import { and, arrayOverlaps, desc, eq, gt, inArray, isNull, ne, sql } from 'drizzle-orm'
import type { ReplyFields, ToolEnvelope } from '#domain/agent/conversations/records.ts'
import {
  type ActionPlan,
  outdatedPlan,
  type PlanCard,
  type PlanStatus,
  supersededPlan,
} from '#domain/agent/plans/plans.ts'
import { isSame } from '#domain/seen.ts'
import { oneLine } from '#domain/text.ts'
import { memberNow } from '../../core/access/access.ts'
import { logAct } from '../../core/audit/audit.ts'
import { changeStanding, type Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, Refusal, refuse } from '../../core/refusal.ts'
import { actionPlans } from '../tables.ts'
import { type AgentTool, type Applying, mayUse, type Proposal, type Toolbox, type Working } from '../tool.ts'
import { noteDecision } from './audit-events.ts'
import { cardInText } from './words.ts'

type PlanRow = typeof actionPlans.$inferSelect
export type WritingTool = Extract<AgentTool, { plan: string }>

const planFields = fields(
  'id tool_name risk_level status expires_at confirmed_at executed_at cancelled_at invalidated_at error_code',
  'error_message',
)

const toPlan = (row: PlanRow): ActionPlan => ({
  ...planFields.toPayload(row),
  input_payload: row.input,
  preview_payload: row.preview,
  output_payload: row.output ?? null,
})

/** A plan that nobody confirmed in time lapses by itself; its row learns of it when somebody tries. */
const standingOf = (row: PlanRow, now: Date): ActionPlan =>
  row.status === 'pending' && row.expiresAt <= now ? { ...toPlan(row), status: 'expired' } : toPlan(row)

const defaultHours = 24

/** From the very payload that will be written, as it is read from the plan. */
export async function cardOf(working: Working, tool: WritingTool, input: unknown): Promise<PlanCard> {
  const card = await tool.card({ ...working, input: tool.payload.parse(input) })
  // A name in several lines could pass for other fields.
  return JSON.parse(JSON.stringify(card), (_, value) => (typeof value === 'string' ? oneLine(value) : value))
}

async function storePlan(
  working: Working,
  tool: WritingTool,
  { input, warnings = [], ...proposal }: Proposal,
  key: string = randomUUID(),
): Promise<ActionPlan> {
  const { db, member, userId, now, run } = working
  const { workspaceId } = member
  const own = and(eq(actionPlans.userId, userId), eq(actionPlans.idempotencyKey, key))
  // An answer shows one plan, so nobody could confirm an earlier one of the same run.
  const subjects = [...(proposal.subjects ?? []), ...(run ? [`run ${run.id}`] : [])]
  const card = await cardOf(working, tool, input)
  const row = {
    workspaceId,
    id: newId(now.getTime()),
    userId,
    idempotencyKey: key,
    tool: tool.name,
    toolName: tool.plan,
    riskLevel: tool.risk,
    input,
    preview: { ...card, summary: cardInText(card), warnings: warnings.map(oneLine) },
    subjects,
    status: 'pending' as const,
    runId: run?.id,
    expiresAt: new Date(now.getTime() + (tool.hours ?? defaultHours) * 3_600_000),
    createdAt: now,
  }
  const [made] = await db.insert(actionPlans).values(row).onConflictDoNothing().returning()
  if (!made) {
    const [earlier] = await db.select().from(actionPlans).where(own)
    if (!earlier) throw notFound('操作计划')
    return standingOf(earlier, now)
  }
  if (subjects.length > 0) {
    const isOlder = and(eq(actionPlans.userId, userId), eq(actionPlans.status, 'pending'), ne(actionPlans.id, made.id))
    await db
      .update(actionPlans)
      .set({ status: 'invalidated', invalidatedAt: now, errorCode: supersededPlan })
      .where(and(isOlder, gt(actionPlans.expiresAt, now), arrayOverlaps(actionPlans.subjects, subjects)))
  }
  return toPlan(made)
}

const obstacles = {
  PERMISSION_NOT_GRANTED: '当前角色没有该操作的权限，请联系管理员在角色中授予。',
  MODE_READS_ONLY: '当前是“询问”方式，只能查询。请把工作方式切换到“规划”或“执行”后再发送。',
}

export function obstacleTo({ member, run }: Working, tool: AgentTool): keyof typeof obstacles | undefined {
  if (!mayUse(member, tool)) return 'PERMISSION_NOT_GRANTED'
  return run?.mode === 'ask' && tool.risk !== 'read' ? 'MODE_READS_ONLY' : undefined
}

const asker = ({ member, userId, channel }: Working) => ({
  workspaceId: member.workspaceId,
  userId,
  authChannel: channel,
})

export interface Invoked {
  /** For screens and models: data, a plan to confirm, or a sentence to act on. */
  envelope: ToolEnvelope
  /** The same in words. */
  text: string
  reply?: ReplyFields
}

export const failureOf = ({ name }: AgentTool, error: string): Invoked => ({
  envelope: { tool_name: name, error },
  text: error,
})

/** `prepared` is what `prepare` has answered, where the tool begins with it. */
export async function invoke(
  working: Working,
  tool: AgentTool,
  given: unknown,
  key?: string,
  prepared?: unknown,
): Promise<Invoked> {
  const { db, now, run } = working
  const obstacle = obstacleTo(working, tool)
  const decision = { action: tool.name, resourceType: 'agent_tool', reasonCode: obstacle, runId: run?.id }
  await noteDecision(db, { ...decision, ...asker(working), isAllowed: !obstacle }, now)
  const tool_name = tool.name
  const failed = (error: string) => failureOf(tool, error)
  if (obstacle) return failed(obstacles[obstacle])
  const checked = tool.input.safeParse(given)
  if (!checked.success) return failed(firstProblem(checked.error.issues))
  if (tool.prepare && prepared === undefined) return failed('该功能只能在助手的对话中使用')
  try {
    // Its failure must not take along the trace of the attempt.
    return await db.transaction(async () => {
      const call = { ...working, input: checked.data, prepared }
      if (!('plan' in tool)) {
        const { data, ...told } = await tool.read(call)
        return { envelope: { tool_name, data }, ...told }
      }
      const proposal = await tool.preview(call)
      if ('question' in proposal) {
        const { question, reply } = proposal
        return { ...failed(question), reply }
      }
      const plan = await storePlan(working, tool, proposal, key)
      const reply = tool.reply?.(tool.payload.parse(plan.input_payload))
      return {
        envelope: { tool_name, action_plan: plan },
        text: ['方案已准备好，请核对后确认。', proposal.note].filter(Boolean).join('\n\n'),
        ...(reply && { reply }),
      }
    })
  } catch (error) {
    if (error instanceof Refusal) return failed(error.message)
    throw error
  }
}

/** What a job prepares for somebody: a plan of theirs, made with the rights that they have now. */
export async function planFor(
  db: Db,
  { workspaceId, userId }: { workspaceId: string; userId: string },
  tool: AgentTool,
  given: unknown,
  { key, now }: { key?: string; now: Date },
): Promise<ToolEnvelope> {
  const member = await memberNow(db, { workspaceId, userId, scopes: null, now })
  return (await invoke({ db, member, userId, now, channel: 'service' }, tool, given, key)).envelope
}

const firstProblem = ([issue]: readonly { path: PropertyKey[]; message: string }[]): string =>
  issue && /[一-鿿]/.test(issue.message)
    ? issue.message
    : issue?.path.length
      ? `参数 ${issue.path.map(String).join('.')} 不正确，请检查后重试`
      : '参数不是完整的 JSON 对象，请重新给出'

/** After these the person can mend what is missing and confirm the same plan again. */
const mendable = new Set(['JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED'])

export interface Outcome {
  plan: ActionPlan
  refusal?: Refusal
}

const outdated = () => refuse(409, outdatedPlan, '方案中的记录已有变化，请重新生成方案，核对后再确认')

type Change = Partial<typeof actionPlans.$inferInsert>

async function settle(db: Db, { id }: PlanRow, change: Change): Promise<ActionPlan> {
  const [row] = await db.update(actionPlans).set(change).where(eq(actionPlans.id, id)).returning()
  return toPlan(row as PlanRow)
}

async function lock(working: Working, id: string): Promise<PlanRow> {
  const [row] = await working.db
    .select()
    .from(actionPlans)
    .where(and(eq(actionPlans.id, existingId(id, '操作计划')), eq(actionPlans.userId, working.userId)))
    .for('update')
  if (!row) throw notFound('操作计划')
  return row
}

const endings: Partial<Record<PlanStatus, string>> = {
  cancelled: '该操作已取消，请重新生成方案',
  expired: '该操作已过期，请重新生成方案',
  failed: '该操作执行失败，请重新生成方案',
  invalidated: '该操作已被新的方案取代，请确认最新的方案',
}

/**
 * Carries the plan out once, whoever asks how often. Everything is settled in one transaction; a refusal comes only
 * after it, or it would undo what it tells of.
 */
export async function confirmPlan(toolbox: Toolbox, working: Applying, id: string): Promise<Outcome> {
  const { db, member, now } = working
  const row = await lock(working, id)
  if (row.status === 'completed') return { plan: toPlan(row) }
  if (row.status !== 'pending') {
    const message = row.errorMessage ?? endings[row.status] ?? '该操作正在处理，请稍后查看结果'
    return { plan: toPlan(row), refusal: refuse(409, 'ACTION_PLAN_SETTLED', message) }
  }
  if (row.expiresAt <= now) {
    const plan = await settle(db, row, { status: 'expired', errorCode: 'ACTION_PLAN_EXPIRED' })
    return { plan, refusal: refuse(410, 'ACTION_PLAN_EXPIRED', endings.expired ?? '') }
  }
  const tool = toolbox.tools.get(row.tool)
  const isAllowed = tool !== undefined && 'plan' in tool && mayUse(member, tool)
  const code = 'ACTION_PLAN_AUTHORIZATION_CHANGED'
  const decision = { action: row.toolName, resourceType: 'action_plan', resourceId: row.id, runId: row.runId }
  const reasonCode = isAllowed ? undefined : code
  await noteDecision(db, { ...decision, ...asker(working), isAllowed, reasonCode }, now)
  if (!isAllowed) {
    const errorMessage = '您已没有执行该操作的权限，请联系管理员'
    const plan = await settle(db, row, { status: 'invalidated', invalidatedAt: now, errorCode: code, errorMessage })
    return { plan, refusal: refuse(403, code, errorMessage) }
  }
  changeStanding(db, { source: 'agent' })
  // Its words aren't for all who read the log: what was written stands in the records' own rows.
  const act = { action: 'execute', entityType: 'action_plan', entityId: row.id, entityDescription: tool.title } as const
  try {
    const output = await db.transaction(async () => {
      const { title, fields } = row.preview
      // One that an earlier release has made may lack what its tool asks for by now.
      const isWhole = tool.payload.safeParse(row.input).success
      if (!isWhole || !isSame(await cardOf(working, tool, row.input), { title, fields })) throw outdated()
      return tool.apply({ ...working, input: tool.payload.parse(row.input) })
    })
    await logAct(db, act)
    const done = { confirmedAt: now, executedAt: now, errorCode: null, errorMessage: null }
    return { plan: await settle(db, row, { ...done, status: 'completed', output: output ?? null }) }
  } catch (error) {
    // A deadlock or a lost database says nothing of the plan: it stays as it is.
    if (!(error instanceof Refusal)) throw error
    const { code, message } = error.body
    await logAct(db, act, { status: 'failed', errorMessage: code })
    const failed = mendable.has(code) ? {} : { status: 'failed' as const, confirmedAt: now }
    return { plan: await settle(db, row, { ...failed, errorCode: code, errorMessage: message }), refusal: error }
  }
}

export async function cancelPlan(working: Working, id: string): Promise<Outcome> {
  const row = await lock(working, id)
  if (row.status === 'cancelled') return { plan: toPlan(row) }
  if (row.status !== 'pending') {
    return { plan: toPlan(row), refusal: refuse(409, 'ACTION_PLAN_SETTLED', '该操作已经结束，无法取消') }
  }
  return { plan: await settle(working.db, row, { status: 'cancelled', cancelledAt: working.now }) }
}

/** As they stand now, for messages that only keep a plan's id. */
export async function plansOf(
  db: Db,
  userId: string,
  ids: readonly string[],
  now: Date,
): Promise<Map<string, ActionPlan>> {
  if (ids.length === 0) return new Map()
  const rows = await db
    .select()
    .from(actionPlans)
    .where(and(eq(actionPlans.userId, userId), sql`${actionPlans.id} = any(${sql.param([...ids])}::uuid[])`))
  return new Map(rows.map((row) => [row.id, standingOf(row, now)]))
}

/** What the plans would write that still wait for the person. */
export async function plansWaiting(
  db: Db,
  userId: string,
  names: readonly string[],
  now: Date,
): Promise<Record<string, unknown>[]> {
  const isWaiting = and(
    eq(actionPlans.userId, userId),
    eq(actionPlans.status, 'pending'),
    gt(actionPlans.expiresAt, now),
  )
  const rows = await db
    .select({ input: actionPlans.input })
    .from(actionPlans)
    .where(and(isWaiting, inArray(actionPlans.toolName, [...names])))
  return rows.map(({ input }) => input)
}

/** The newest plan that the person has made of each draft by themselves, outside any answer. */
export async function ownPlansOf(
  db: Db,
  userId: string,
  drafts: readonly string[],
  now: Date,
): Promise<Map<string, { madeAt: Date; plan: ActionPlan }>> {
  if (drafts.length === 0) return new Map()
  const draft = sql<string>`${actionPlans.input} ->> 'draft_session_id'`
  const isWanted = sql`${draft} = any(${sql.param([...drafts])}::text[])`
  const rows = await db
    .selectDistinctOn([draft], { draft, row: actionPlans })
    .from(actionPlans)
    .where(and(eq(actionPlans.userId, userId), isNull(actionPlans.runId), isWanted))
    .orderBy(draft, desc(actionPlans.createdAt), desc(actionPlans.id))
  return new Map(rows.map(({ draft, row }) => [draft, { madeAt: row.createdAt, plan: standingOf(row, now) }]))
}
