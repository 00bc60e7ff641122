/*
 * Joins the sign-in state to the workspace store and hands the result down through a context. Once
 * it is known who is signed in, an effect restores that user's workspaces into the store, and a
 * change of the store gives readers of the context a new value. Until the store's userId matches
 * the signed-in user, they see an empty state that is still loading.
 */
import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react'
import { useStore } from 'zustand'
import { useAuth } from '../auth/auth-provider.tsx'
import {
  emptyWorkspaces,
  refreshMember,
  restoreWorkspaces,
  setDefaultWorkspace,
  setWorkspaces,
  switchWorkspace,
  type WorkspaceState,
  workspaceStore,
} from './store.ts'

export interface WorkspaceContextValue extends Omit<WorkspaceState, 'userId'> {
  switchWorkspace: typeof switchWorkspace
  setDefaultWorkspace: typeof setDefaultWorkspace
  setWorkspaces: typeof setWorkspaces
  refreshMember: typeof refreshMember
}

/**
 * What a component reads with no provider above it: the empty state, loading without end, and
 * actions that do nothing instead of throwing.
 */
const outside: WorkspaceContextValue = {
  ...emptyWorkspaces,
  isLoading: true,
  switchWorkspace: () => undefined,
  setWorkspaces: () => undefined,
  setDefaultWorkspace: async () => undefined,
  refreshMember: async () => undefined,
}

export const WorkspaceContext = createContext<WorkspaceContextValue>(outside)

export const useWorkspace = (): WorkspaceContextValue => useContext(WorkspaceContext)

/** Second element of every query key that holds a company's data. */
export const useWorkspaceId = (): string => useWorkspace().currentWorkspace?.id ?? ''

export function WorkspaceProvider({ children }: { children: ReactNode }) {
  const { user, loading, isUnreachable } = useAuth()
  const userId = user?.id ?? null
  const state = useStore(workspaceStore)

  useEffect(() => {
    // While nobody can say who is signed in, the user's open tabs stay as they are.
    if (!loading && !isUnreachable) void restoreWorkspaces(userId)
  }, [userId, loading, isUnreachable])

  useEffect(() => {
    // The listener is registered once, so it asks the store for the present workspace; the state
    // of the first render would be out of date by then. An event with a null workspaceId matches
    // nothing, because a missing workspace yields undefined here.
    const follow = (event: Event) => {
      const { workspaceId } = (event as CustomEvent<{ workspaceId: string | null }>).detail
      if (workspaceId === workspaceStore.getState().currentWorkspace?.id) void refreshMember()
    }
    window.addEventListener('workspace:access-changed', follow)
    return () => window.removeEventListener('workspace:access-changed', follow)
  }, [])

  const value = useMemo(() => {
    // What was restored for somebody else never shows, not even until the restore has begun.
    const isCurrent = !loading && state.userId === userId
    // Takes userId out, which the context type leaves out as well; the actions are added beside
    // what remains.
    const { userId: _, ...shown } = isCurrent ? state : { ...emptyWorkspaces, isLoading: true }
    return { ...shown, switchWorkspace, setDefaultWorkspace, setWorkspaces, refreshMember }
  }, [state, userId, loading])

  return <WorkspaceContext value={value}>{children}</WorkspaceContext>
}
