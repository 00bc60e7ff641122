/*
 * Gathers the chats of the open session from the agent state and pairs them with the actions on
 * them. Creating, forking, closing and reopening go through one useAct, whose progress and error
 * come back as isBusy and error. Opening a chat bypasses it.
 */
import { createChat, forkConversation, switchToSession, updateChat } from '../conversations/chats.ts'
import { useAgentState } from '../state/state.ts'
import { useAct } from '../state/use-act.ts'

/**
 * An empty title counts as none, so the first untitled chat is called 聊天 1.
 */
export const chatName = (title: string | null, index: number): string => title || `聊天 ${index + 1}`

/** The chats of the open conversation, and what can be done with them. */
export function useChats(chatId: string | null) {
  const sessionId = useAgentState((state) => state.sessionId) ?? ''
  const chats = useAgentState((state) => state.chats)
  const isLoading = useAgentState((state) => state.isLoading)
  const { running, error, act } = useAct()
  const current = chats.find(({ id }) => id === chatId)
  // A chat can be closed only while another active one remains, and not while loading; with one
  // active chat canClose is false.
  const active = chats.filter(({ status }) => status === 'active')
  const turn = (id: string, status: 'active' | 'closed') =>
    void act('update', '更新聊天失败', () => updateChat(id, { status }))
  return {
    chatId,
    current,
    active,
    closed: chats.filter(({ status }) => status !== 'active'),
    isBusy: running !== null,
    error,
    canClose: current?.status === 'active' && active.length > 1 && !isLoading,
    open: (id: string) => void switchToSession(sessionId, id),
    create: () => void act('create', '创建聊天失败', createChat),
    reopen: (id: string) => turn(id, 'active'),
    close: () => turn(chatId ?? '', 'closed'),
    fork: () => void act('fork', '创建分支失败', forkConversation),
  }
}
export type Chats = ReturnType<typeof useChats>
