import { createContext, type ReactNode, useCallback, useContext, useLayoutEffect, useMemo, useState } from 'react'
import { getSidebarCollapsed, setSidebarCollapsed, useSyncedPreference } from '#client/core/preferences/index.ts'

export interface HeaderActionsValue {
  /** What the page in front puts at the right end of the header. */
  actions: ReactNode
  setActions: (actions: ReactNode) => void
  /** What the page in front calls itself in place of its usual name. */
  title: string | null
  setTitle: (title: string | null) => void
  appSidebarOpen: boolean
  setAppSidebarOpen: (open: boolean) => void
}

const HeaderActions = createContext<HeaderActionsValue | null>(null)

export function useHeaderActions(): HeaderActionsValue {
  const value = useContext(HeaderActions)
  if (!value) throw new Error('useHeaderActions must be used within a HeaderActionsProvider')
  return value
}

export function HeaderActionsProvider({ children }: { children: ReactNode }) {
  const [actions, setActions] = useState<ReactNode>(null)
  const [title, setTitle] = useState<string | null>(null)
  const [appSidebarOpen, setOpen] = useState(() => !getSidebarCollapsed())

  useSyncedPreference('sidebar', ({ collapsed }) => {
    if (typeof collapsed === 'boolean') setOpen(!collapsed)
  })

  const setAppSidebarOpen = useCallback((open: boolean) => {
    setOpen(open)
    setSidebarCollapsed(!open)
  }, [])

  const value = useMemo(
    () => ({ actions, setActions, title, setTitle, appSidebarOpen, setAppSidebarOpen }),
    [actions, title, appSidebarOpen, setAppSidebarOpen],
  )
  return <HeaderActions.Provider value={value}>{children}</HeaderActions.Provider>
}

/** For a page whose heading says more than its name. */
export function usePageTitle(title: string) {
  const { setTitle } = useHeaderActions()
  useLayoutEffect(() => {
    setTitle(title)
    return () => setTitle(null)
  }, [title, setTitle])
}
