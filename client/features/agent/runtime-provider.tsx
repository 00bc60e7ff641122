/*
 * Gathers person, workspace and site into one scope and hands it down by context, where
 * `useAgentRuntimeScope` picks it up.
 */
import { createContext, type ReactNode, useContext, useMemo, useSyncExternalStore } from 'react'
import { getWorkspaceScope, subscribeWorkspaceScope } from '#client/core/workspace/scope.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { agentSiteKey } from '#domain/agent/site.ts'

export interface AgentRuntimeScope {
  /** User and company. */
  person: string
  /**
   * `null` while there is no current workspace.
   */
  workspaceId: string | null
  siteKey: string
}

const Scope = createContext<AgentRuntimeScope | null>(null)

/** Says whose conversation it is. The conversation itself comes when somebody opens it. */
export function AgentRuntimeProvider({ children }: { children: ReactNode }) {
  const person = useSyncExternalStore(subscribeWorkspaceScope, getWorkspaceScope) ?? ''
  const { currentWorkspace } = useWorkspace()
  const workspaceId = currentWorkspace?.id ?? null
  const siteKey = agentSiteKey(currentWorkspace?.jurisdiction_profile.jurisdiction, location.hostname)
  // Keeps the same object until one of its parts changes. `useOpenRuntime` has the scope as an
  // effect dependency, so a new object on each render would run that effect each time.
  const scope = useMemo(() => ({ person, workspaceId, siteKey }), [person, workspaceId, siteKey])
  return <Scope value={scope}>{children}</Scope>
}

export function useAgentRuntimeScope(): AgentRuntimeScope {
  const scope = useContext(Scope)
  // The context default is `null`, so a missing provider is told at once.
  if (!scope) throw new Error('useAgentRuntime must be used inside AgentRuntimeProvider')
  return scope
}
