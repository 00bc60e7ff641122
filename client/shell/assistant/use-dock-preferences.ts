import { useEffect, useState } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import {
  dockPreferencesKey,
  readDockPreferences,
  usePageAssistantDockStore,
  writeDockPreferences,
} from './dock-store.ts'

/** Each person finds the panel as they left it in each company. Answers under which key, once it has been read. */
export function useDockPreferences(): string | null {
  const userId = useAuth().user?.id
  const { currentWorkspace } = useWorkspace()
  const site = currentWorkspace?.jurisdiction_profile.jurisdiction.toLowerCase() ?? 'cn'
  const key = dockPreferencesKey(`${userId}:${currentWorkspace?.id ?? 'none'}`, site)
  const [loaded, setLoaded] = useState<string | null>(null)
  const { open, width, followCurrentTab, mode } = usePageAssistantDockStore()

  useEffect(() => {
    usePageAssistantDockStore.setState(readDockPreferences(key))
    setLoaded(key)
  }, [key])
  useEffect(() => {
    if (loaded === key) writeDockPreferences(key, { open, width, followCurrentTab, mode })
  }, [loaded, key, open, width, followCurrentTab, mode])
  return loaded === key ? key : null
}
