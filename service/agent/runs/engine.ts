import { setMaxListeners } from 'node:events'
import { and, asc, eq, lte, type SQL, sql } from 'drizzle-orm'
import type { RunAnswer } from '#domain/agent/conversations/records.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { storable } from '#domain/text.ts'
import { acrossWorkspaces, type Database, DatabaseGone, type Db } from '../../core/database/database.ts'
import { signal } from '../../core/database/signals.ts'
import { heardAs } from '../../core/halts.ts'
import type { Transact } from '../../core/http/serve.ts'
import { repeat } from '../../core/jobs/repeat.ts'
import { logError } from '../../core/log.ts'
import { conversationsOf, notify } from '../../core/news/notify.ts'
import { isHeldBy, newHolder } from '../../core/processes/holder.ts'
import { Refusal, refuse } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import {
  addMessage,
  lockChat,
  type RunRow,
  storedAnswer,
  topicOf,
  touchConversation,
} from '../conversations/conversations.ts'
import { limitGoal } from '../conversations/goals.ts'
import { agentRuns, agentSteps } from '../tables.ts'
import type { Toolbox } from '../tool.ts'
import { Answer } from './answer.ts'
import { endFeed, isHeard, saidSoFar } from './feed.ts'

const lease = 30_000
const mostTries = 2
/** A page follows a run that long. */
const longestRun = 5 * 60_000

/** Calls other processes at once to what one that ends has left. */
const leftBehind = 'answers left behind'

/** The end of a run whose machine has fallen silent. */
export const lapsed = 'LOCAL_RUN_LAPSED'

/** Why the work on a run stops before its answer. */
class Stopped extends Error {}

/** In the log of halts. */
const cause = 'assistant'

type RunId = Pick<RunRow, 'workspaceId' | 'id'>

export const isRun = ({ id }: RunId) => and(eq(agentRuns.id, id), eq(agentRuns.status, 'running'))

/** Stops the work once somebody has cancelled or taken over the run, this process ends, or it takes too long. */
function watch(database: Database, { id }: RunId, isHeld: () => Promise<boolean>, leaving: AbortSignal) {
  const stop = new AbortController()
  const leave = () => stop.abort(new Stopped())
  const lookAgain = () =>
    void isHeld().then(
      (isOurs) => isOurs || leave(),
      () => undefined,
    )
  const unsubscribe = database.subscribe(topicOf(id), lookAgain)
  const tooLate = () => refuse(503, 'AGENT_TIMEOUT', '处理时间过长，请把问题拆小后重试')
  const late = setTimeout(() => stop.abort(tooLate()), longestRun)
  leaving.addEventListener('abort', leave)
  if (leaving.aborted) leave()
  const forget = () => {
    leaving.removeEventListener('abort', leave)
    clearTimeout(late)
    unsubscribe()
  }
  return { stop: stop.signal, forget }
}

/**
 * Works on a run until it has ended, and answers the question that now has its turn. Of several processes that try, one
 * gets the run; each step is kept, so any can go on.
 */
export async function work(
  service: Service,
  toolbox: Toolbox,
  wanted: RunId,
  leaving: AbortSignal,
): Promise<RunId | undefined> {
  const { database, now } = service
  const holder = newHolder()
  const until = () => new Date(now().getTime() + lease)
  const inCompany: Transact = (inside) => database.transact({ workspaceId: wanted.workspaceId }, inside)
  const [run] = await inCompany((db) =>
    db
      .update(agentRuns)
      .set({
        holder,
        leaseUntil: until(),
        tries: sql`${agentRuns.tries} + 1`,
        startedAt: sql`coalesce(${agentRuns.startedAt}, ${now()})`,
      })
      .where(and(isRun(wanted), lte(agentRuns.leaseUntil, now())))
      .returning(),
  )
  if (!run) return undefined
  const held = and(isRun(run), eq(agentRuns.holder, holder))
  const keep = (change: Partial<RunRow>) => inCompany((db) => db.update(agentRuns).set(change).where(held))
  const stopRenewing = repeat('lease of an answer', lease / 3000, () => keep({ leaseUntil: until() }))

  const isHeld = () => inCompany(async (db) => (await db.$count(agentRuns, held)) > 0)
  const { stop, forget } = watch(database, run, isHeld, leaving)

  try {
    if (run.isLocal) throw refuse(503, lapsed, '本机没有响应，请重新发送问题；本机恢复后，这次的结果仍会补上')
    if (run.tries > mostTries) throw refuse(503, 'AGENT_RUN_ABANDONED', '处理多次中断，请重新发送问题')
    const transact: Transact = (inside) =>
      database.transact({ workspaceId: run.workspaceId, userId: run.userId, cause }, inside)
    const answer = await heardAs(cause, () => new Answer(service, toolbox, run, transact, stop).make())
    return await end(service, toolbox, run, held, { status: 'completed', answer })
  } catch (error) {
    const reason: unknown = stop.aborted ? stop.reason : error
    // Neither is the question's fault: another process, or this one a little later, goes on where the work stands.
    if (leaving.aborted) {
      await keep({ leaseUntil: now(), tries: run.tries - 1 })
      await inCompany((db) => signal(db, leftBehind))
    } else if (reason instanceof DatabaseGone) await keep({ leaseUntil: now() })
    else if (reason instanceof Stopped) await keepUnfinished(service, run, saidSoFar(run))
    else return await end(service, toolbox, run, held, failureOf(reason, run))
    return undefined
  } finally {
    forget()
    await stopRenewing()
    endFeed(run)
  }
}

/** What was answered before somebody stopped it stays in the conversation, for them and for the next question. */
const keepUnfinished = ({ database, now }: Service, run: RunRow, said: string): Promise<void> =>
  database.transact({ workspaceId: run.workspaceId, userId: run.userId }, async (db) => {
    const { workspaceId, chatId, userId, id: runId } = run
    await lockChat(db, chatId)
    const isStopped = and(eq(agentRuns.id, runId), eq(agentRuns.status, 'cancelled'))
    if (!said.trim() || (await db.$count(agentRuns, isStopped)) === 0) return
    const content = `${storable(said)}\n\n（已停止生成）`
    const message = { workspaceId, chatId, userId, runId, role: 'assistant' as const, createdAt: now() }
    await addMessage(db, { ...message, module: 'cancelled', content })
    await signal(db, conversationsOf(userId))
  })

function failureOf(error: unknown, run: RunRow) {
  if (error instanceof Refusal)
    return { status: 'failed', errorCode: error.body.code, errorMessage: error.message } as const
  logError(error, { run: run.id })
  return { status: 'failed', errorCode: 'AGENT_FAILED', errorMessage: '处理失败，请稍后重试' } as const
}

export type Ending =
  | { status: 'completed'; answer: RunAnswer }
  | { status: 'failed'; errorCode: string; errorMessage: string }
  | { status: 'cancelled'; cancelledAt: Date }

/** Of a run that has ended: they were kept for whoever would have had to go on. */
export const forgetSteps = (db: Db, { id }: RunId) => db.delete(agentSteps).where(eq(agentSteps.runId, id))

/** Outcome, message, the word to whoever waits and the turn of the next question come together or not at all. */
export const end = (
  { database, now }: Service,
  { modules }: Toolbox,
  run: RunRow,
  held: ReturnType<typeof and>,
  ending: Ending,
): Promise<RunRow | undefined> =>
  database.transact({ workspaceId: run.workspaceId, userId: run.userId }, async (db) => {
    const { workspaceId, chatId, userId, id: runId } = run
    await lockChat(db, chatId)
    // The pages that came along with it are larger than all the rest, and nobody reads them again.
    const question = { question: run.question.question }
    const ended = await db
      .update(agentRuns)
      .set({ errorCode: null, errorMessage: null, ...ending, question, completedAt: now() })
      .where(held)
    if (ended.rowCount === 0) return undefined
    await forgetSteps(db, run)
    if (ending.status === 'completed') {
      const { answer } = ending
      const module = answer.module ?? run.module
      const concluding = modules.get(module) ?? [...modules.values()].find(({ hasPartIn }) => hasPartIn?.(answer))
      const added = await concluding?.conclude?.({ db, question: run.question, answer, now: now() })
      if (added) {
        Object.assign(answer, added)
        await db.update(agentRuns).set({ answer }).where(eq(agentRuns.id, runId))
      }
      const message = { workspaceId, chatId, userId, runId, role: 'assistant' as const, module, createdAt: now() }
      await addMessage(db, { ...message, ...storedAnswer(answer) })
      await touchConversation(db, run, { preview: answer.answer, module }, now())
      if (answer.action_plan && !run.isLocal && !isHeard(run)) await tellOfDraft(db, run, answer.action_plan, now())
    } else if (ending.status === 'failed' && ending.errorCode === 'AI_BUSY') await limitGoal(db, chatId)
    await signal(db, topicOf(runId), conversationsOf(userId))
    return nextOf(db, run, now())
  })

/** Whoever has left the conversation hears that there is something to confirm. */
const tellOfDraft = (db: Db, run: RunRow, { preview_payload: { summary = '' } }: ActionPlan, now: Date) =>
  notify(
    db,
    [run.userId],
    {
      type: 'ai_bookkeeping_complete',
      workspaceId: run.workspaceId,
      title: '凭证草稿已准备好，请核对后确认',
      content: summary.split('\n')[0] ?? '',
      metadata: { conversation_id: run.sessionId },
      key: `agent run ${run.id}`,
    },
    now,
  )

/** Gives its turn to the question that has waited longest in this chat. The caller holds the chat's lock. */
export async function nextOf(db: Db, { chatId }: Pick<RunRow, 'chatId'>, now: Date): Promise<RunRow | undefined> {
  const ofChat = eq(agentRuns.chatId, chatId)
  const [next] = await db
    .select()
    .from(agentRuns)
    .where(and(ofChat, eq(agentRuns.status, 'queued')))
    .orderBy(asc(agentRuns.createdAt), asc(agentRuns.id))
    .limit(1)
    .for('update')
  if (!next || (await db.$count(agentRuns, and(ofChat, eq(agentRuns.status, 'running')))) > 0) return undefined
  const started = { status: 'running', leaseUntil: now } as const
  await db.update(agentRuns).set(started).where(eq(agentRuns.id, next.id))
  return { ...next, ...started }
}

/** What a process works on. It takes on nothing more once it is leaving. */
interface Desk {
  leaving: AbortController
  underWay: Set<Promise<void>>
}
const desks = new WeakMap<Service, Desk>()

function deskOf(service: Service): Desk {
  const known = desks.get(service)
  if (known) return known
  const desk: Desk = { leaving: new AbortController(), underWay: new Set() }
  // Each answer under way listens to it, and so does everybody who waits for one.
  setMaxListeners(0, desk.leaving.signal)
  desks.set(service, desk)
  return desk
}

/** Whoever tells of an answer stops when the process that works on it leaves. */
export const leavingOf = (service: Service): AbortSignal => deskOf(service).leaving.signal

/** Begins with a run whose turn it is. What this process can't take on, another one finds. */
export function start(service: Service, toolbox: Toolbox, run: RunId): void {
  const { leaving, underWay } = deskOf(service)
  if (leaving.signal.aborted) return
  const done = work(service, toolbox, run, leaving.signal)
    .then((next) => next && start(service, toolbox, next))
    .catch((error: unknown) => logError(error, { run: run.id }))
    .finally(() => underWay.delete(done))
  underWay.add(done)
}

const runsThat = ({ database }: Service, areLeft: SQL): Promise<RunId[]> =>
  database.transact({}, (db) =>
    acrossWorkspaces(db, () =>
      db
        .select({ workspaceId: agentRuns.workspaceId, id: agentRuns.id })
        .from(agentRuns)
        .where(and(eq(agentRuns.status, 'running'), areLeft))
        .limit(20),
    ),
  )

/** Goes on with what processes worked on that have ended by themselves, without waiting for their leases to run out. */
export async function takeOver(service: Service, toolbox: Toolbox, marks: readonly string[]): Promise<void> {
  const isTheirs = isHeldBy(agentRuns.holder, marks)
  for (const run of await runsThat(service, isTheirs)) {
    await service.database.transact({ workspaceId: run.workspaceId }, (db) =>
      db
        .update(agentRuns)
        .set({ leaseUntil: service.now() })
        .where(and(isRun(run), isTheirs)),
    )
    start(service, toolbox, run)
  }
}

/** Takes over what another process has left. The returned function hands on everything that this one works on. */
export function keepRunsGoing(service: Service, toolbox: Toolbox): () => Promise<void> {
  const { leaving, underWay } = deskOf(service)
  const look = async () => {
    const left = await runsThat(service, lte(agentRuns.leaseUntil, service.now()))
    for (const run of left) start(service, toolbox, run)
  }
  const forget = service.database.subscribe(
    leftBehind,
    () => void look().catch((error: unknown) => logError(error, { job: leftBehind })),
  )
  const stopLooking = repeat(leftBehind, 10, look)
  return async () => {
    leaving.abort()
    forget()
    await stopLooking()
    await Promise.all(underWay)
  }
}
