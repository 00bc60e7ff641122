import { useEffect, useState } from 'react'
import { isMobile } from '#client/ui/use-is-mobile.ts'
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
    const kept = readDockPreferences(key)
    // On a phone the panel would cover the page that somebody has opened.
    usePageAssistantDockStore.setState({ ...kept, open: kept.open && !isMobile() })
    setLoaded(key)
  }, [key])
  useEffect(() => {
    if (loaded === key) writeDockPreferences(key, { open, width, followCurrentTab, mode })
  }, [loaded, key, open, width, followCurrentTab, mode])
  return loaded === key
}
