import { useEffect, useEffectEvent, useRef } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'
import { startNewConversation, switchToSession } from '../conversations/chats.ts'
import { useAgentState } from '../state/state.ts'
import { type Place, resolveConversationUrlAction, stripSessionParams, takeNewConversationRequest } from './address.ts'

interface Options {
  /** Whose conversation it is has been settled. */
  isReady: boolean
  /** A link has asked for a new one. */
  onNew: () => void
}

/**
 * Keeps the page's address and the open conversation in step, and begins a new one on request. Its effects rest while
 * the page is hidden, so that then neither leads the other.
 */
export function useConversationAddress({ isReady, onNew }: Options) {
  const [parameters, setParameters] = useSearchParams()
  const { key } = useLocation()
  const sessionId = useAgentState((state) => state.sessionId)
  const chatId = useAgentState((state) => state.chatId)
  const agreed = useRef<Place>(null)
  const handled = useRef<string>(undefined)
  const search = parameters.toString()

  const align = useEffectEvent(() => {
    const asked = takeNewConversationRequest(parameters)
    if (asked.isRequested) {
      if (handled.current === key) return
      handled.current = key
      onNew()
      startNewConversation()
      setParameters(asked.parameters, { replace: true })
      return
    }
    const address = { sessionId: parameters.get('session') || null, chatId: parameters.get('chat') || null }
    const open = { sessionId, chatId }
    const action = resolveConversationUrlAction({ address, open, agreed: agreed.current })
    agreed.current = action === 'restore-state' ? address : open
    if (action === 'restore-state') void switchToSession(address.sessionId ?? '', address.chatId ?? undefined)
    if (action === 'sync-url') setParameters(withParameters({ session: sessionId, chat: chatId }), { replace: true })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may have left the others behind
  useEffect(() => {
    if (isReady) align()
  }, [isReady, search, key, sessionId, chatId])

  /** Leaves a task that was shown, too. */
  const startFreshConversation = () => {
    startNewConversation()
    setParameters((present) => withParameters({ task: null })(stripSessionParams(present)), { replace: true })
  }
  function leaveTask() {
    if (parameters.has('task')) setParameters(withParameters({ task: null }), { replace: true })
  }
  return { startFreshConversation, leaveTask }
}
