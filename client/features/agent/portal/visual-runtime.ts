/*
 * Puts questions about a picture of the portal to the local agent and turns its answers into typed
 * observations and targets. Both kinds of question take the same path: build the text, run it,
 * insist on a completed and stored run, parse the reply. The runtime keeps no picture itself, so
 * each call brings its own.
 */
import { openCodePrompt } from '#client/core/native/local-executor.ts'
import type { LocalRunRequest, LocalRunResult } from '#domain/agent/local/desktop.ts'
import {
  assertIssuedFieldUpdates,
  type PortalActionTarget,
  type PortalField,
  type PortalObservation,
} from '#domain/agent/portal/portal.ts'
import { locatorQuestion, recogniserQuestion } from '#domain/agent/portal/portal-questions.ts'
import { parseVisualReply, readPortalObservation, readPortalTarget } from '#domain/agent/portal/portal-replies.ts'

type Runner = (request: LocalRunRequest) => Promise<LocalRunResult>

interface RuntimeOptions {
  userId: string
  workspaceId: string
  workspaceDirectory?: string
  localSessionId?: string
  sessionId?: string
  chatId?: string
  nativeSessionId?: string
}

interface Seen {
  taskId: string
  runtimeRunId: string
  /** The picture itself, as a data URL. */
  screenshot: string
}

/** Has the agent on this machine look at pictures of the tax portal. */
export class VisualPortalRuntime {
  /**
   * `undefined` as the first argument selects the runner of the desktop; the options have to be
   * given either way.
   */
  constructor(
    readonly runner: Runner = openCodePrompt,
    readonly options: RuntimeOptions,
  ) {}

  async observe({
    allowedFieldUpdates,
    ...seen
  }: Seen & { allowedFieldUpdates: readonly PortalField[] }): Promise<PortalObservation> {
    // The allowed fields are used twice: they go into the question, and the reply is held against
    // them afterwards, since an agent may name others.
    const observation = readPortalObservation(await this.#ask(recogniserQuestion(seen, allowedFieldUpdates)))
    assertIssuedFieldUpdates(observation.fieldUpdates ?? [], allowedFieldUpdates)
    return observation
  }

  /** Null when the control of the step isn't to be seen. */
  async locateActionTarget({ actionId, ...seen }: Seen & { actionId: string }): Promise<PortalActionTarget | null> {
    return readPortalTarget(await this.#ask(locatorQuestion(seen, actionId)))
  }

  async #ask(question: string): Promise<Record<string, unknown>> {
    // Without a session in the options, each question gets a new one.
    const { userId, workspaceId, localSessionId = crypto.randomUUID() } = this.options
    if (!userId || !workspaceId) throw new Error('视觉 Runtime 缺少统一 Agent 账号或工作区')
    const { status, persisted, answer, error } = await this.runner({
      ...this.options,
      localSessionId,
      requestId: crypto.randomUUID(),
      idempotencyKey: crypto.randomUUID(),
      question,
      module: 'tax-correction-visual',
      mode: 'agent',
    })
    // A completed run that wasn't stored is refused too. An empty answer passes here and is left
    // to the parser.
    if (status !== 'completed' || !persisted || answer === undefined) {
      throw new Error(error || '视觉 Runtime 未完成统一 Agent 运行')
    }
    return parseVisualReply(answer)
  }
}
