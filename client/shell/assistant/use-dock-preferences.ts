import { useEffect, useState } from 'react'
import {
  dockPreferencesKey,
  readDockPreferences,
  usePageAssistantDockStore,
  writeDockPreferences,
} from './dock-store.ts'

/** Each person finds the panel as they left it in each company. False until that has been read. */
export function useDockPreferences({ person, siteKey }: { person: string; siteKey: string }): boolean {
  const key = dockPreferencesKey(person, siteKey)
  const [loaded, setLoaded] = useState<string | null>(null)
  const { open, width, followCurrentTab, mode } = usePageAssistantDockStore()

  useEffect(() => {
    usePageAssistantDockStore.setState(readDockPreferences(key))
    setLoaded(key)
  }, [key])
  useEffect(() => {
    if (loaded === key) writeDockPreferences(key, { open, width, followCurrentTab, mode })
  }, [loaded, key, open, width, followCurrentTab, mode])
  return loaded === key
}
