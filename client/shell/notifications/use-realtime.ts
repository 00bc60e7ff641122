import { useEffect, useEffectEvent } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { refreshSession } from '#client/core/request/refresh-session.ts'
import { getTokens } from '#client/core/request/tokens.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import {
  connectRealtime,
  disconnectRealtime,
  hasRealtimeSocket,
  onRealtimeMessage,
  type RealtimeMessage,
} from './realtime-socket.ts'

/** Keeps the socket in step with the signed-in user and the company they work in. */
export function useRealtimeConnection(): void {
  const userId = useAuth().user?.id
  const workspaceId = useWorkspace().currentWorkspace?.id

  useEffect(() => {
    if (!userId || !workspaceId) return disconnectRealtime()
    const { access } = getTokens()
    if (access) return connectRealtime(workspaceId, access)
    let isOver = false
    refreshSession().then(
      (token) => {
        if (token && !isOver && !hasRealtimeSocket()) connectRealtime(workspaceId, token)
      },
      () => undefined,
    )
    return () => {
      isOver = true
    }
  }, [userId, workspaceId])
}

/** Hears messages of one type, or all with "*", while the calling component is shown. */
export function useRealtimeEvent(type: string, handler: (message: RealtimeMessage) => void): void {
  const handle = useEffectEvent(handler)
  useEffect(() => onRealtimeMessage(type, (message) => handle(message)), [type])
}
