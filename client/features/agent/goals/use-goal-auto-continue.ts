import { useEffect, useRef, useState } from 'react'
import {
  buildGoalContinuationPrompt,
  decideGoalContinuation,
  goalAtRest,
  isAsking,
  objectiveIn,
} from '#domain/agent/conversations/goal-continuation.ts'
import type { ChatGoal } from '#domain/agent/conversations/goals.ts'
import { failureFrom } from '#domain/failures.ts'
import { unanswered } from '../cards/use-answer.ts'
import { sendMessageForSurface } from '../page/surroundings.ts'
import { type AgentState, agentState, isReadOnly, setAgentState, useAgentState } from '../state/state.ts'
import type { useChatGoal } from './chat-goal.ts'

/** Something that its person has begun, or has to decide. */
function isWaitingForPerson({ messages, bookkeepingDrafts, ...state }: AgentState): boolean {
  const last = messages.at(-1)
  const draft = bookkeepingDrafts.find(({ id }) => id === last?.draft_session_id)
  const isEdited = draft?.entries.some(
    ({ entryNumber, fields }) => !entryNumber && Object.values(fields).some(({ source }) => source === 'user'),
  )
  return (
    state.pendingActionPlanId !== null ||
    // A skill was chosen for the question that is being written.
    state.contextProfile.skills.length > 0 ||
    messages.some(({ actionPlan }) => actionPlan?.status === 'pending') ||
    (last !== undefined && isAsking(last)) ||
    isEdited === true
  )
}

/** After a stop or a broken answer a goal rests until its person writes. */
function isBrokenOff({ error, messages, pendingRuns }: AgentState): boolean {
  const last = messages.at(-1)
  const isAnswered = !last || (last.role === 'assistant' && !unanswered.includes(last.module))
  return error !== null || !isAnswered || pendingRuns.some(({ status }) => status !== 'completed')
}

const isOpenToGoal = (state: AgentState): boolean =>
  state.history === 'ready' &&
  state.chats.some(({ id }) => id === state.chatId) &&
  !isReadOnly(state) &&
  state.closingChatId !== state.chatId &&
  state.contextProfile.source === 'cloud'

const mayGoOn = (goal: ChatGoal | null, state: AgentState): boolean =>
  isOpenToGoal(state) &&
  decideGoalContinuation({
    goal,
    isStreaming: state.isStreaming,
    isLoading: state.isLoading,
    hasPendingActionPlan: isWaitingForPerson(state),
    lastRunFailed: isBrokenOff(state),
    consecutiveContinuations: goal?.timesContinued ?? 0,
  }).shouldContinue

/** Of all windows that show a chat, one goes on with its goal. */
function useIsDriver(chatId: string | null): boolean {
  const [driven, setDriven] = useState<string | null>(null)
  useEffect(() => {
    if (!chatId) return
    const leaving = new AbortController()
    const { signal } = leaving
    const drive = () =>
      new Promise<void>((done) => {
        if (signal.aborted) return done()
        signal.addEventListener('abort', () => done())
        setDriven(chatId)
      })
    // Without locks, the service still lets only one of them have each turn.
    if (navigator.locks) void navigator.locks.request(`goal of ${chatId}`, { signal }, drive).catch(() => undefined)
    else void drive()
    return () => {
      leaving.abort()
      setDriven(null)
    }
  }, [chatId])
  return chatId !== null && driven === chatId
}

interface Driven extends ReturnType<typeof useChatGoal> {
  chatId: string | null
  /** Its person is changing the goal. */
  isChanging: boolean
}

/** Sends an active goal on whenever its chat has come to rest. */
export function useGoalAutoContinue({ chatId, goal, isError, refetch, isChanging }: Driven): void {
  const isDriver = useIsDriver(chatId)
  const isDue = useAgentState((state) => state.chatId === chatId && mayGoOn(goal, state))
  const lastPrompt = useRef('')
  // biome-ignore lint/correctness/useExhaustiveDependencies: a goal with other counts, or read at last, may go on
  useEffect(() => {
    if (!isDriver || !isDue || isChanging) return
    let isLeft = false
    async function goOn() {
      // The answer may just have reached the goal, and another window paused it.
      const { data, isSuccess } = await refetch()
      const goal = (isSuccess && data.goal) || null
      const state = agentState()
      if (isLeft || !goal || state.chatId !== chatId || !mayGoOn(goal, state)) return
      const question = buildGoalContinuationPrompt(goal)
      const before = state.messages.findLast(({ role, content }) => role === 'user' && objectiveIn(content))
      if (question === lastPrompt.current || question === before?.content) return
      lastPrompt.current = question
      await sendMessageForSurface('workspace', { question })
      // Another window knew better: nothing that its person would have to mend.
      setAgentState(({ error }) => (error && failureFrom(error).code === goalAtRest ? { error: null } : {}))
    }
    void goOn()
    return () => {
      isLeft = true
    }
  }, [chatId, goal, isError, isDriver, isDue, isChanging, refetch])
}
