import { useEffect, useState } from 'react'
import { readStored, writeStored } from '#client/core/storage.ts'
import { usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { startNewConversation, switchToSession } from './conversation.ts'
import { forgetEverything, useAgentState } from './state.ts'

/** Whose conversation is open; it outlasts the panel, but not a change of person or company. */
let present: string | null = null

/** Opens the conversation of this person in this company where they left it. False until it is theirs. */
export function useConversationOf(scope: string | null): boolean {
  const [own, setOwn] = useState(present)
  const mode = usePageAssistantDockStore((state) => state.mode)
  useEffect(() => {
    if (!scope) return
    const key = `${scope}:session`
    if (present !== scope) {
      startNewConversation()
      forgetEverything()
      present = scope
      const last = readStored(key)
      if (last) void switchToSession(last)
    }
    setOwn(scope)
    return useAgentState.subscribe(({ sessionId }, before) => {
      if (sessionId !== before.sessionId) writeStored(key, sessionId ?? '')
    })
  }, [scope])
  useEffect(() => {
    useAgentState.setState(({ modes }) => ({ modes: { ...modes, copilot: mode } }))
  }, [mode])
  return scope !== null && own === scope
}
