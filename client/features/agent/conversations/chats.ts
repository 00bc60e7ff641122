/*
 * Moves the assistant's window between conversations: it opens one with its history, branches it,
 * adds or closes its chats, and merges in what another window has said. The result lands in the
 * shared agent state, and forks, new chats and reopening all reach their history through
 * switchToSession. Each request takes a handle from openConversation() before it waits and looks
 * at `aborted` afterwards, so a late reply can't write over a conversation opened meanwhile.
 * Loading the module also registers a realtime listener and a state subscription, which together
 * keep the open conversation up to date.
 */
import { refresh } from '#client/core/cache/client.ts'
import { notPossible } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { onRealtimeMessage } from '#client/shell/notifications/realtime-socket.ts'
import { agentSessionsApi } from '#domain/agent/api.ts'
import { type AgentMessage, normalizeAgentRun, type RetriedQuestion } from '#domain/agent/conversations/records.ts'
import { failureFrom } from '#domain/failures.ts'
import { followLocalRun, localMessages, reasonToKeepChat } from '../local/runs.ts'
import { reopenDraft } from '../state/drafts.ts'
import {
  agentState,
  changeDraft,
  leaveConversation,
  moveDraft,
  openConversation,
  setAgentState,
  useAgentState,
} from '../state/state.ts'
import { recoverRuns } from './runs.ts'

export const startNewConversation = (): void => leaveConversation()

/** One on the user's own machine, of which the service doesn't know yet. */
export const isLocalSession = (id: string | null): boolean => id?.startsWith('local:') === true

/**
 * Guards what only the service can do: with no conversation open, or with a `local:` id, it throws
 * with the caller's reason before anything is sent.
 */
const cloudSession = (reason: string): string => {
  const { sessionId } = agentState()
  if (!sessionId || isLocalSession(sessionId)) throw notPossible(reason)
  return sessionId
}

/**
 * Needs no request, so it ends at once. An empty message list still counts as a conversation,
 * being truthy; only undefined leads to the error, and then no session id is set.
 */
function openLocalSession(sessionId: string): boolean {
  const messages = localMessages(sessionId)
  leaveConversation(messages ? { sessionId, messages } : { error: notPossible('本地会话不存在') })
  if (messages) followLocalRun()
  return messages !== undefined
}

/** Nothing can be asked where nothing is any more; what was typed for it begins a new conversation. */
export function leaveMissing(error: unknown): boolean {
  if (failureFrom(error).status !== 404) return false
  // The draft moves first, while agentState() still names the conversation that is gone; after
  // leaving, its old place could no longer be read from there.
  moveDraft(agentState(), { sessionId: null, chatId: null })
  leaveConversation({ error: error as Error })
  return true
}

/** True once the conversation is open with its history. */
export async function switchToSession(sessionId: string, chatId?: string): Promise<boolean> {
  const now = agentState()
  // Without a chatId, whichever chat of this session is open will do. A history that is 'loading'
  // or 'failed' doesn't pass, so asking again for the same id loads it anew.
  if (now.sessionId === sessionId && (!chatId || now.chatId === chatId) && now.history === 'ready') return true
  if (isLocalSession(sessionId)) return openLocalSession(sessionId)
  leaveConversation({ sessionId, chatId: chatId || null, history: 'loading' })
  // Taken after leaveConversation, so that it stands for the conversation just begun and not for
  // the one being left.
  const left = openConversation()
  try {
    const { session } = await call(agentSessionsApi.one, {
      params: { id: sessionId },
      query: { chat: chatId || undefined },
    })
    if (left.aborted) return false
    // Typed before it was known which chat this is.
    if (!chatId) moveDraft({ sessionId, chatId: null }, { sessionId, chatId: session.chatId })
    setAgentState({
      chatId: session.chatId,
      chats: session.chats,
      forkOrigin: session.forkOrigin,
      messages: session.messagesHistory,
      pendingRuns: session.pending_runs.map(normalizeAgentRun),
      lastRunId: session.last_run_id,
      history: 'ready',
    })
    followLocalRun()
    reopenDraft(session.messagesHistory)
    recoverRuns()
    return true
  } catch (error) {
    if (left.aborted) return false
    console.error('[Agent Chat] Error loading session history:', error)
    // A 404 leaves the conversation altogether. Other failures keep its id with history 'failed',
    // so that it can be told from an empty one and tried again.
    if (!leaveMissing(error)) setAgentState({ history: 'failed' })
    return false
  }
}

/** What only this window knows stays: answers behind their questions, and what was said since on this machine. */
export function withOwn(stored: readonly AgentMessage[], shown: readonly AgentMessage[]): AgentMessage[] {
  const answered = new Set(stored.flatMap(({ role, run_id }) => (role === 'assistant' ? [run_id] : [])))
  const known = new Set(stored.map(({ run_id }) => run_id))
  // The last shown message whose run the service knows; what follows it was said here since. With
  // no run in common this is -1, and the slice below then appends everything shown.
  const lastKnown = shown.findLastIndex(({ run_id }) => known.has(run_id))
  const answersTo = (question: AgentMessage) =>
    shown.filter(({ role, run_id }) => role === 'assistant' && run_id === question.run_id)
  // With q1 a1 q2 q3 a3 stored and q1 a1 q2 a2 q9 a9 shown, q2 has no stored answer and gets a2
  // behind it, lastKnown is 3, and q9 a9 go to the end.
  return [
    ...stored.flatMap((message) =>
      message.role === 'user' && !answered.has(message.run_id) ? [message, ...answersTo(message)] : [message],
    ),
    ...shown.slice(lastKnown + 1),
  ]
}

/**
 * True while news from another window waits for this window's own answer to end.
 */
let isBehind = false
/** Takes in what was said in another window, once this one has its own answer. */
async function catchUp(): Promise<void> {
  const { sessionId, chatId, history, isLoading } = agentState()
  isBehind = isLoading
  if (isLoading || !sessionId || !chatId || history !== 'ready' || isLocalSession(sessionId)) return
  const left = openConversation()
  const { session } = await call(agentSessionsApi.one, { params: { id: sessionId }, query: { chat: chatId } })
  if (left.aborted) return
  // Looked at a second time because a question may have been asked during the request; the fetched
  // history is then dropped and fetched again later.
  if (agentState().isLoading) {
    isBehind = true
    return
  }
  // The function form merges with the messages shown at this moment, not with those from before
  // the request.
  setAgentState(({ messages }) => ({
    chats: session.chats,
    messages: withOwn(session.messagesHistory, messages),
    pendingRuns: session.pending_runs.map(normalizeAgentRun),
  }))
  recoverRuns()
}
/** The next word of another window comes all the same, unless that one has deleted the conversation. */
const catchUpQuietly = () => {
  // Taken before the request, so that a 404 for a conversation already left doesn't close the one
  // open now. Failures other than a 404 are dropped.
  const open = openConversation()
  void catchUp().catch((error: unknown) => !open.aborted && leaveMissing(error))
}
onRealtimeMessage('conversation', catchUpQuietly)
useAgentState.subscribe(({ isLoading }, before) => {
  // Reacts to the step from loading to not loading, not to every change of state while isBehind is
  // set.
  if (isBehind && before.isLoading && !isLoading) catchUpQuietly()
})

/** With what has been said since, here or in another window. */
export async function openAgain(): Promise<void> {
  const { sessionId, chatId } = agentState()
  if (!sessionId) return
  // Without this, switchToSession would find the history 'ready' and return without loading.
  setAgentState({ history: 'loading' })
  await switchToSession(sessionId, chatId ?? undefined)
}

/**
 * Request ids of forks not yet finished, by session, chat and retried run. A repeated attempt
 * sends the same id again, so the service can recognise it.
 */
const branchIds = new Map<string, string>()

/** The branch stands in any case; it is opened unless its user has gone elsewhere meanwhile. */
async function fork(retried?: string) {
  const reason = '请先同步并选择要创建分支的聊天'
  const sessionId = cloudSession(reason)
  const { chatId } = agentState()
  if (!chatId) throw notPossible(reason)
  const left = openConversation()
  const key = JSON.stringify([sessionId, chatId, retried])
  const request_id = branchIds.get(key) ?? crypto.randomUUID()
  branchIds.set(key, request_id)
  const body = { version: 1, chat_id: chatId, request_id, ...(retried && { retry_run_id: retried }) } as const
  const { session, retry_draft: draft } = await call(agentSessionsApi.fork, { params: { id: sessionId }, body })
  // Thrown before the id is deleted, so the next attempt goes out under the same one.
  if (retried && draft?.run_id !== retried) throw notPossible('重试草稿缺少执行来源，请重试')
  branchIds.delete(key)
  void refresh(['agent-sessions'])
  const isOpen = !left.aborted && (await switchToSession(session.id, session.chatId))
  return { session, draft, isOpen }
}

export const forkConversation = async () => (await fork()).session

export interface RetryDraft extends RetriedQuestion {
  sessionId: string
  chatId: string
}

/** The question comes back into the composer, in a branch that holds what was said before it. */
export async function retryRun(id: string): Promise<RetryDraft | null> {
  const { session, draft, isOpen } = await fork(id)
  const place = { sessionId: session.id, chatId: session.chatId }
  // Stored under the branch's own place, so the question waits there even if the branch wasn't
  // opened.
  if (draft) changeDraft({ text: draft.question, attachments: draft.attachments }, place)
  // The state names the branch, yet it isn't open: its history failed to load. A user who has gone
  // elsewhere gets null instead of this error.
  if (!isOpen && agentState().sessionId === session.id) {
    throw notPossible('分支已保存，但历史加载失败；请从会话列表打开分支')
  }
  return isOpen && draft ? { ...draft, ...place } : null
}

export async function createChat(): Promise<void> {
  const sessionId = cloudSession('请先创建云端会话')
  const left = openConversation()
  const { chat } = await call(agentSessionsApi.addChat, { params: { id: sessionId } })
  if (!left.aborted) await switchToSession(sessionId, chat.id)
}

export async function updateChat(chat: string, patch: { status?: 'active' | 'closed'; title?: string }): Promise<void> {
  const sessionId = cloudSession('请先同步云端会话')
  if (agentState().closingChatId === chat) throw notPossible('此聊天正在关闭，请等待确认')
  const reason = patch.status === 'closed' && reasonToKeepChat(sessionId, chat)
  if (reason) throw notPossible(reason)
  const left = openConversation()
  if (patch.status === 'closed') setAgentState({ closingChatId: chat })
  try {
    const { chats } = await call(agentSessionsApi.updateChat, { params: { id: sessionId, chat }, body: patch })
    if (left.aborted) return
    setAgentState({ chats })
    // A reopened chat is shown itself; otherwise the first one still active is the candidate. If
    // none is left, the window stays where it is.
    const next = patch.status === 'active' ? chat : chats.find(({ status }) => status === 'active')?.id
    const isLeft = patch.status === 'closed' && chat === agentState().chatId
    if (next && (isLeft || patch.status === 'active')) await switchToSession(sessionId, next)
  } finally {
    // Also reached by the early return above. The comparison keeps this call from clearing the
    // mark of another chat's closing.
    if (agentState().closingChatId === chat) setAgentState({ closingChatId: null })
  }
}
