import { parseToolEnvelope } from '#domain/agent/envelope.ts'
import type {
  LocalDirectoryGrant,
  LocalRunAdmission,
  LocalRunRequest,
  LocalRunResult,
} from '#domain/agent/local/desktop.ts'
import { type LocalOutcome, type LocalRunPermit, LocalRunRenewal } from '#domain/agent/local/local-runs.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import type { LocalAgent } from './agent.ts'
import type { ServiceClient } from './service.ts'
import { type Store, storeIn } from './store.ts'

/** A run that the service has admitted, until its outcome is taken no longer. */
interface Receipt {
  runId: string
  requestId: string
  leaseExpiresAt: string
  /** What the service is told, or will be if this program ends before the agent has answered. */
  outcome: LocalOutcome
  /** How the service has stored it, once it has. */
  keptAs?: LocalOutcome['status']
}

const isStillTaken = ({ leaseExpiresAt }: Receipt): boolean => Date.parse(leaseExpiresAt) > Date.now()

interface Place {
  token: string
  grant: LocalDirectoryGrant
}

interface Ended {
  told: Pick<LocalOutcome, 'status' | 'answer' | 'intent' | 'error'>
  plan?: ActionPlan
  nativeSessionId?: string
  nativeTurnId?: string
}

const cutOff = { status: 'failed', error: '桌面端已关闭，任务没有完成，请重新发送' } as const

/** Questions to the agent on this machine, and the word to the service how each has ended. */
export class LocalRuns {
  readonly #receipts: Store<Receipt[]>
  readonly #underWay = new Map<string, { root: string; stop: AbortController; ended: Promise<unknown> }>()

  constructor(
    readonly folder: string,
    readonly service: ServiceClient,
    readonly agent: LocalAgent,
  ) {
    this.#receipts = storeIn<Receipt[]>(folder, 'runs', [])
  }

  async prompt(
    request: LocalRunRequest,
    place: Place,
    tell: (admission: LocalRunAdmission) => void,
  ): Promise<LocalRunResult> {
    const stop = new AbortController()
    const ended = this.#run(request, place, tell, stop.signal)
    this.#underWay.set(request.requestId, { root: place.grant.root, stop, ended: ended.catch(() => undefined) })
    return ended.finally(() => this.#underWay.delete(request.requestId))
  }

  /** True once the agent has stopped. */
  async cancel(requestId: string): Promise<boolean> {
    const run = this.#underWay.get(requestId)
    run?.stop.abort()
    await run?.ended
    return run !== undefined
  }

  /** For a folder that is no longer open to the agent. */
  stopIn(root: string): void {
    for (const run of this.#underWay.values()) if (run.root === root) run.stop.abort()
  }

  async #run(
    request: LocalRunRequest,
    place: Place,
    tell: (admission: LocalRunAdmission) => void,
    signal: AbortSignal,
  ): Promise<LocalRunResult> {
    const permit = await this.service.admit(request, place.token)
    const { run_id: runId, session_id: sessionId, chat_id: chatId, jurisdiction, secret } = permit
    const ids = { runId, sessionId, chatId, jurisdiction }
    const keep = (outcome: Ended['told'] & { action_plan_id?: string }) =>
      this.#keep({
        runId,
        requestId: request.requestId,
        leaseExpiresAt: permit.lease_expires_at,
        outcome: { workspace_id: request.workspaceId, secret, ...outcome },
      })
    keep(cutOff)
    tell({ type: 'admitted', ...ids })
    const renewing = setInterval(() => {
      // Whatever is missed, the outcome is taken.
      void this.service.renew(runId, { workspace_id: request.workspaceId, secret }).catch(() => undefined)
    }, LocalRunRenewal)
    const { told, plan, ...native } = await this.#answer(request, place, permit, signal).finally(() =>
      clearInterval(renewing),
    )
    keep({ ...told, ...(plan && { action_plan_id: plan.id }) })
    const kept = await this.#report(runId).catch(() => undefined)
    const result = { ...ids, ...native, persisted: kept !== undefined, leaseExpiresAt: permit.lease_expires_at }
    // Somebody may have stopped it from elsewhere meanwhile: then its conversation has no answer.
    if (kept && kept !== told.status) return { ...result, status: kept }
    return { ...result, ...told, ...(told.answer !== undefined && { answer: shownAnswer(told.answer, plan) }) }
  }

  async #answer(request: LocalRunRequest, place: Place, permit: LocalRunPermit, signal: AbortSignal): Promise<Ended> {
    const person = { token: place.token, workspaceId: request.workspaceId }
    let plan: ActionPlan | undefined
    let calls = 0
    const use = async (tool: string, given: object) => {
      const envelope = await this.service.invoke(tool, given, `${permit.run_id} local-${++calls}`, person)
      plan = envelope.action_plan ?? plan
      return envelope
    }
    const { messages, tools } = permit
    try {
      signal.throwIfAborted()
      const turn = { request, grant: place.grant, messages, tools, use, signal }
      const { text, intent, ...native } = await this.agent.answer(turn)
      return {
        told: { status: 'completed', answer: text.slice(0, longestAnswer), ...(intent && { intent }) },
        plan,
        ...native,
      }
    } catch (error) {
      const { nativeSessionId } = request
      if (signal.aborted) return { told: { status: 'cancelled' }, nativeSessionId }
      const message = error instanceof Error ? error.message : String(error)
      return { told: { status: 'failed', error: message.slice(0, longestError) }, nativeSessionId }
    }
  }

  /** Tells the service once more how a run has ended. */
  async retry(result: LocalRunResult): Promise<LocalRunResult> {
    await this.#report(result.runId)
    return { ...result, persisted: true }
  }

  /** Also what nobody will ask for any more, such as the outcomes for a page that was closed. */
  async reportAll(): Promise<void> {
    const open = this.#receipts.read().filter((receipt) => !receipt.keptAs && isStillTaken(receipt))
    const ended = open.filter(({ requestId }) => !this.#underWay.has(requestId))
    for (const { runId } of ended) await this.#report(runId).catch(() => undefined)
  }

  /** Resolves to how the service keeps it. */
  async #report(runId: string): Promise<LocalOutcome['status']> {
    const receipt = this.#receipts.read().find((one) => one.runId === runId)
    if (!receipt) throw new Error('本机没有这次运行的回执')
    const keptAs = receipt.keptAs ?? (await this.service.report(runId, receipt.outcome)).status
    if (!receipt.keptAs) this.#keep({ ...receipt, keptAs })
    return keptAs
  }

  #keep(receipt: Receipt): void {
    const others = this.#receipts.read().filter((one) => one.runId !== receipt.runId && isStillTaken(one))
    this.#receipts.write([...others, receipt])
  }
}

const longestAnswer = 200_000
const longestError = 1000

/** A plan is told as the service gave it; whatever the agent itself writes is text, also where it looks like a plan. */
const shownAnswer = (text: string, plan: ActionPlan | undefined): string => {
  if (plan) return JSON.stringify({ tool_name: plan.tool_name, action_plan: plan })
  return parseToolEnvelope(text).envelope ? JSON.stringify({ data: text }) : text
}
