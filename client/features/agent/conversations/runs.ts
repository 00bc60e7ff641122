import { notPossible } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { agentRunsApi } from '#domain/agent/api.ts'
import {
  type AgentRun,
  assistantMessageFromRun,
  isLiveRun,
  normalizeAgentRun,
  type ServerRun,
} from '#domain/agent/conversations/records.ts'
import { failureFrom } from '#domain/failures.ts'
import { applyDraftFromReply } from '../state/drafts.ts'
import { adopt, agentState, openConversation, setAgentState, upsertRun } from '../state/state.ts'

export const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

const isOfOpenChat = (run: ServerRun): boolean => {
  const { sessionId, chatId } = agentState()
  return (!sessionId || run.session_id === sessionId) && (!chatId || run.chat_id === chatId)
}

/** Takes in how a run stands by now; its answer comes in place of what was shown for it. */
export function showRun(run: ServerRun): void {
  // Its first word, which names a new conversation, may never have come.
  if (!agentState().sessionId) adopt({ sessionId: run.session_id, chatId: run.chat_id })
  upsertRun(normalizeAgentRun(run))
  const answer = isLiveRun(run) ? undefined : assistantMessageFromRun(run)
  if (!answer) return
  const { messages } = agentState()
  const shown = messages.findIndex(({ role, run_id }) => role === 'assistant' && run_id === run.id)
  setAgentState({ messages: shown < 0 ? [...messages, answer] : messages.with(shown, answer) })
  applyDraftFromReply(run.id)
}

export async function cancelRun(id: string): Promise<void> {
  const left = openConversation()
  try {
    const { run } = await call(agentRunsApi.cancel, { params: { id } })
    if (left.aborted) return
    if (run.id !== id || run.status !== 'cancelled' || !isOfOpenChat(run)) {
      throw notPossible('停止执行响应无效，请重试')
    }
    showRun(run)
  } catch (error) {
    // It ended a moment before: then its answer is what was wanted.
    if (failureFrom(error).code !== 'AGENT_RUN_ENDED') throw error
    await resumeRun(id)
  }
}

/** Looks after a run at once, and goes on by itself while it is under way; null when its conversation is no longer open. */
export const resumeRun = (id: string): Promise<AgentRun | null> => follow(id).finally(recoverRuns)

async function follow(id: string): Promise<AgentRun | null> {
  const left = openConversation()
  for (let polls = 1; ; polls += 1) {
    const answer = await call(agentRunsApi.one, { params: { id } }).catch((error: unknown) => {
      if (!left.aborted) throw error
    })
    if (!answer || left.aborted || !isOfOpenChat(answer.run)) return null
    showRun(answer.run)
    if (!isLiveRun(answer.run) || polls === 5) return normalizeAgentRun(answer.run)
    await pause(1500)
    if (left.aborted) return null
  }
}

const attempts = new Map<string, number>()
const recovering = new Set<string>()

/** An answer that broke off may go on all the same, in another process of the service. */
const mayGoOn = (run: AgentRun): boolean => isLiveRun(run) || run.status === 'interrupted'

/** Looks after what is still under way, forty times at most; a failed look counts and the next one comes all the same. */
export function recoverRuns(): void {
  const { isLoading, pendingRuns } = agentState()
  if (isLoading) return
  for (const { id } of pendingRuns.filter(mayGoOn)) {
    const count = attempts.get(id) ?? 0
    if (recovering.has(id) || count >= 40) continue
    attempts.set(id, count + 1)
    recovering.add(id)
    follow(id)
      .catch((error: unknown) => console.warn('[Agent Chat] Automatic run recovery failed:', error))
      .then(() => pause(1500))
      .finally(() => {
        recovering.delete(id)
        recoverRuns()
      })
  }
}
