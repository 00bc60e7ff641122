/*
 * Serves runs that are carried out on the person's own machine. Admission stores the run with a
 * short lease and returns what the machine needs, together with a secret derived from the run; the
 * later calls carry that secret in place of a token. Renewals push the lease forward so that the
 * conversation stays reserved, and the outcome ends the run and starts the next question. Two
 * spans matter: the lease, after which the conversation goes on, and the day for which an outcome
 * is still taken from a run that was given up.
 */
import { createHmac, timingSafeEqual } from 'node:crypto'
import { and, eq, or } from 'drizzle-orm'
import type { RunAnswer } from '#domain/agent/conversations/records.ts'
import { type LocalOutcome, type LocalRunKey, LocalRunRenewal, localRunsApi } from '#domain/agent/local/local-runs.ts'
import type { ModelMessage } from '../../ai/index.ts'
import { companyJurisdiction } from '../../core/companies/jurisdiction.ts'
import type { Db } from '../../core/database/database.ts'
import { apart, type Served, serve, type Transact } from '../../core/http/serve.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import type { Settings } from '../../core/settings.ts'
import { readMaterials } from '../conversations/attachments.ts'
import type { RunRow } from '../conversations/conversations.ts'
import { recall } from '../conversations/memory.ts'
import { plansOf } from '../plans/plans.ts'
import { agentRuns } from '../tables.ts'
import type { Toolbox } from '../tool.ts'
import { accept } from './accept.ts'
import { type Ending, end, isRun, lapsed, start } from './engine.ts'
import { describe } from './fitting-tools.ts'
import { toolsFor } from './offered-tools.ts'
import { openingOf } from './prompt.ts'

/** A machine that says nothing for so long no longer keeps the next question waiting. */
const patience = 4 * LocalRunRenewal
/** Its outcome is taken all the same: it may have been without a network for a day. */
const outcomeIsTaken = 24 * 3_600_000
/**
 * Counted from the creation of the run, so renewals don't extend it.
 */
const takenUntil = ({ createdAt }: RunRow) => new Date(createdAt.getTime() + outcomeIsTaken)

/** Made from the run, so that an admission whose answer was lost can be repeated. */
const secretOf = ({ workspaceId, id }: RunRow, { TOKEN_SECRET }: Settings): string =>
  createHmac('sha256', TOKEN_SECRET).update(`local run ${workspaceId} ${id}`).digest('base64url')

/**
 * `timingSafeEqual` throws when the lengths differ, so they are compared first, in bytes and not
 * in characters.
 */
const isSecretOf = (run: RunRow, settings: Settings, given: string): boolean => {
  const [right, told] = [secretOf(run, settings), given].map((secret) => Buffer.from(secret))
  return right?.length === told?.length && !!right && !!told && timingSafeEqual(right, told)
}

/**
 * Narrows the type too, so that the mapping in `admit` sees messages without the tool role.
 */
const isSaid = (message: ModelMessage): message is Exclude<ModelMessage, { role: 'tool' }> => message.role !== 'tool'

/** Until it has ended, and afterwards if it was only given up. */
const isAwaited = (run: RunRow, now: Date) => {
  // Failed for want of a sign of life, told by the `lapsed` code. A failure that the machine
  // reported itself has another code and stays final.
  const isGivenUp = and(eq(agentRuns.id, run.id), eq(agentRuns.status, 'failed'), eq(agentRuns.errorCode, lapsed))
  // Yields a condition for the database rather than a yes or no, so it is tested against the row
  // as it then is. For a run created at 10:00 and given up at 10:10, an outcome at 09:59 the next
  // day still counts; from 10:00 on it doesn't.
  return and(eq(agentRuns.isLocal, true), takenUntil(run) > now ? or(isRun(run), isGivenUp) : isRun(run))
}

/**
 * Finds local runs only: the id of any other run is reported as not found.
 */
async function runNamed(db: Db, id: string): Promise<RunRow> {
  const [run] = await db
    .select()
    .from(agentRuns)
    .where(and(eq(agentRuns.id, existingId(id, '任务')), eq(agentRuns.isLocal, true)))
  if (!run) throw notFound('任务')
  return run
}

/**
 * There is no caller to take the workspace from, so it comes from the body and confines the
 * transaction. An unknown run and a wrong secret give the same refusal. Callers do their further
 * work with the returned `transact`, in the same workspace.
 */
async function runOfKey(service: Service, id: string, { workspace_id: workspaceId, secret }: LocalRunKey) {
  const transact: Transact = (inside) => service.database.transact({ workspaceId }, inside)
  const run = await transact((db) => runNamed(db, id))
  if (!isSecretOf(run, service.settings, secret)) throw notFound('任务')
  return { run, transact }
}

/** The plan is told as the database has it, whatever the agent says of it. */
async function endingOf(db: Db, run: RunRow, outcome: LocalOutcome, now: Date): Promise<Ending> {
  const { status, answer = '', intent, error } = outcome
  if (status === 'cancelled') return { status, cancelledAt: now }
  // `||` and not `??`, so an empty error text gets the general message as well.
  if (status === 'failed')
    return { status, errorCode: 'LOCAL_AGENT_FAILED', errorMessage: error || '本机执行失败，请重试' }
  const id = outcome.action_plan_id
  // Looked up for the person of the run: an id that yields no plan for them is dropped without
  // failing the outcome.
  const plan = id ? (await plansOf(db, run.userId, [id], now)).get(id) : undefined
  const told: RunAnswer = { answer, module: run.module, ...(intent && { intent }), ...(plan && { action_plan: plan }) }
  return { status, answer: told }
}

export const localRunRoutes = (toolbox: Toolbox): Served[] =>
  serve(localRunsApi, {
    admit: apart(async ({ service, transact, now, ...asked }) => {
      // The first lease runs from the admission, so the machine has to renew before `patience` is
      // over.
      const run = await accept({ ...asked, now, transact }, toolbox, new Date(now.getTime() + patience))
      const materials = await readMaterials(service, transact, run)
      return transact(async (db) => {
        const isChat = run.module === 'general'
        // The last message of the opening is the question itself and is cut off. Runs of other
        // modules get neither messages nor tools.
        const said = isChat
          ? (await openingOf(db, run, { materials, memory: await recall(db, run), now })).slice(0, -1)
          : []
        // `lease_expires_at` tells until when an outcome is taken, a day from creation, and not
        // the shorter lease that `renew` extends. Tools with a `prepare` step are left out.
        return {
          run_id: run.id,
          session_id: run.sessionId,
          chat_id: run.chatId,
          jurisdiction: await companyJurisdiction(db),
          lease_expires_at: takenUntil(run).toISOString(),
          secret: secretOf(run, service.settings),
          messages: said.filter(isSaid).map(({ role, content }) => ({ role, content })),
          tools: isChat ? (await toolsFor(db, toolbox, run, now)).filter(({ prepare }) => !prepare).map(describe) : [],
        }
      })
    }),

    renew: apart(async ({ params, body, service, now }) => {
      const { run, transact } = await runOfKey(service, params.id, body)
      const leaseUntil = new Date(now.getTime() + patience)
      // The condition is part of the update, so a run that ended in the meantime isn't given a new
      // lease.
      await transact((db) => db.update(agentRuns).set({ leaseUntil }).where(isRun(run)))
      return { ok: true as const }
    }),

    outcome: apart(async ({ params, body, service, now }) => {
      const { run, transact } = await runOfKey(service, params.id, body)
      const ending = await transact((db) => endingOf(db, run, body, now))
      const next = await end(service, toolbox, run, isAwaited(run, now), ending)
      // Not awaited: the machine gets its reply without waiting for the next answer.
      if (next) start(service, toolbox, next)
      // Read again after the ending, so that repeated and late reports are told what was stored
      // first.
      const { status, answer, errorMessage } = await transact((db) => runNamed(db, params.id))
      // Still open means that the outcome wasn't stored; the 503 has the machine send it again.
      if (status === 'queued' || status === 'running')
        throw refuse(503, 'OUTCOME_NOT_STORED', '暂时无法保存结果，请稍后重试')
      return { status, answer: answer?.answer ?? null, error: errorMessage }
    }),
  })
