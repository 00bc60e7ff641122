/*
 * Joins the signed-in user and the current workspace into one frozen scope, which stays the same
 * object while both ids do and is null while either is missing.
 */
import { useMemo } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'

/** Whose conversations on this machine are meant. */
export interface AgentScope {
  readonly userId: string
  readonly workspaceId: string
}

export function useAgentScope(): AgentScope | null {
  const userId = useAuth().user?.id
  const workspaceId = useWorkspace().currentWorkspace?.id
  return useMemo(() => (userId && workspaceId ? Object.freeze({ userId, workspaceId }) : null), [userId, workspaceId])
}
