import { forgetPrevious, refresh } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { chatGoalsApi } from '#domain/agent/api.ts'
import { agentSessionListApi } from '#domain/agent/conversations/list.ts'
import { isLocalSession } from '../conversations/chats.ts'
import { sessionFamily } from '../conversations/list.ts'
import { clearChatGoal, createChatGoal, type GoalChange, type NewGoal, updateChatGoal } from '../requests.ts'
import { adopt, agentState, changeDraft, noGoal, openConversation, type Place } from '../state/state.ts'

const family = 'chat-goal'

/** What the chat works towards; one that stands on the user's own machine has no goal. */
export function useChatGoal(chatId: string | null) {
  const isKept = chatId !== null && !isLocalSession(chatId)
  const params = { id: chatId ?? '' }
  const ways = { enabled: isKept, refetchInterval: 15_000, staleTime: 0, ...forgetPrevious }
  const { data, isError, refetch } = useRead(family, chatGoalsApi.read, { params }, ways)
  return { goal: (isKept && data?.goal) || null, isError, refetch }
}

/** The open chat; before the first question it is made here. */
async function placeForGoal(): Promise<Place & { chatId: string }> {
  const { sessionId, chatId } = agentState()
  if (chatId) return { sessionId, chatId }
  const left = openConversation()
  const { session } = await call(agentSessionListApi.create, { body: {} })
  const place = { sessionId: session.id, chatId: session.chatId ?? '' }
  if (!left.aborted) adopt(place)
  void refresh([sessionFamily])
  return place
}

/** What was typed stays until the goal is set. */
async function startGoal(goal: NewGoal): Promise<void> {
  const { sessionId, chatId } = agentState()
  const place = await placeForGoal()
  await createChatGoal(place.chatId, goal)
  for (const typedAt of [{ sessionId, chatId }, place]) changeDraft({ goal: noGoal }, typedAt)
}

export function useChatGoalMutations(chatId: string | null) {
  const id = chatId ?? ''
  const refreshes = [family]
  return {
    create: useWork(startGoal, { action: '设置目标', refreshes }),
    update: useWork((change: GoalChange) => updateChatGoal(id, change), { action: '更新目标', refreshes }),
    clear: useWork(() => clearChatGoal(id), { action: '清除目标', refreshes }),
  }
}
