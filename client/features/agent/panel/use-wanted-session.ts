import { useEffect } from 'react'
import { usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { switchToSession } from '../conversations/chats.ts'

/** Somebody comes from the news of an answer that they hadn't waited for. */
export function useWantedSession(isReady: boolean): void {
  const { wantedSession, sessionShown } = usePageAssistantDockStore()
  useEffect(() => {
    if (!isReady || !wantedSession) return
    sessionShown()
    void switchToSession(wantedSession)
  }, [isReady, wantedSession, sessionShown])
}
