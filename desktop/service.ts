/*
 * Carries the desktop's calls to the service at one origin, as JSON over HTTP. The public methods
 * choose an endpoint, its path parameters, the body and in whose name to ask; `#ask` does the
 * sending and either returns the parsed answer or throws an error worded for the person.
 */
import { agentToolsApi } from '#domain/agent/api.ts'
import type { LocalRunRequest } from '#domain/agent/local/desktop.ts'
import {
  type LocalOutcome,
  type LocalRunKey,
  type LocalRunPermit,
  localRunsApi,
} from '#domain/agent/local/local-runs.ts'
import type { AnswerOf, Endpoint } from '#domain/endpoint.ts'
import { recordOf } from '#domain/records.ts'

interface Person {
  token?: string
  workspaceId?: string
}

/** In the name of the person whose token it is given. Nothing of it reaches the agent. */
export class ServiceClient {
  constructor(readonly origin: string) {}

  admit(request: LocalRunRequest, token: string): Promise<LocalRunPermit> {
    const body = {
      question: textOf(request.question),
      session_id: request.sessionId,
      chat_id: request.chatId,
      idempotency_key: request.idempotencyKey,
      module: request.module,
      runtime_context: { surface: 'workspace', mode: request.mode },
    }
    return this.#ask(localRunsApi.admit, {}, body, { token, workspaceId: request.workspaceId })
  }

  async renew(runId: string, key: LocalRunKey): Promise<void> {
    // The key in the body vouches for the run, so no person is named.
    await this.#ask(localRunsApi.renew, { id: runId }, key, {})
  }

  /** Needs nobody's token: the run's own secret opens the place for its outcome. */
  report(runId: string, outcome: LocalOutcome): Promise<AnswerOf<typeof localRunsApi.outcome>> {
    return this.#ask(localRunsApi.outcome, { id: runId }, outcome, {})
  }

  /**
   * The caller numbers its keys within a run, as in `local-1` and `local-2`, so two calls of one
   * tool stay apart.
   */
  invoke(
    tool: string,
    given: object,
    key: string,
    person: Required<Person>,
  ): Promise<AnswerOf<typeof agentToolsApi.invoke>> {
    return this.#ask(agentToolsApi.invoke, { tool }, { arguments: given, idempotency_key: key }, person)
  }

  async #ask<E extends Endpoint>(
    { method, path }: E,
    params: Record<string, string>,
    body: object,
    { token, workspaceId }: Person,
  ): Promise<AnswerOf<E>> {
    // Values are escaped, so an id `a/b` becomes `a%2Fb` and stays one segment of the path.
    const filled = path.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(params[name] ?? ''))
    const response = await fetch(this.origin + filled, {
      method,
      headers: {
        'content-type': 'application/json',
        ...(token && { authorization: `Bearer ${token}` }),
        ...(workspaceId && { 'x-workspace-id': workspaceId }),
      },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(30_000),
    }).catch((cause: unknown) => {
      throw new Error('暂时无法连接服务，请检查网络后重试', { cause })
    })
    // A body that isn't JSON doesn't throw here; the status decides what follows.
    const answer: unknown = await response.json().catch(() => undefined)
    if (response.ok) return answer as AnswerOf<E>
    const { message } = recordOf(answer)
    throw new Error(typeof message === 'string' ? message : '服务暂时不可用，请稍后重试')
  }
}

/**
 * Counted after pictures are replaced: one of 50,000 characters shrinks to the four of its
 * placeholder, and the words behind it survive the cut.
 */
const longestQuestion = 20_000
/** A conversation keeps words: pictures of somebody's tax pages stay on the machine. */
const textOf = (question: string): string =>
  question.replace(/data:[\w/+.-]+;base64,[\w+/=]+/g, '（截图）').slice(0, longestQuestion)
