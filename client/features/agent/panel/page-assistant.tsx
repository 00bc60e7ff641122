/*
 * Decides what of the assistant stands beside a page: the panel, a zone to drop it on, or nothing.
 * Permission comes first, then whether the path allows a dock, then whether the panel is open and
 * its preferences are loaded. The keyboard shortcut and the header's drag event reach it through
 * listeners on the window, while openness comes from the shared dock store.
 */
import { useEffect, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useAddress } from '#client/shell/address.tsx'
import { dockDrag, isDockAllowedOnPath, usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { useDockPreferences } from '#client/shell/assistant/use-dock-preferences.ts'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { useAgentRuntimeScope } from '../runtime-provider.tsx'

/**
 * Both parts are imported dynamically, so their code isn't part of what each page needs at once.
 */
const PageAssistantDock = lazyPart(async () => (await import('./page-assistant-dock.tsx')).PageAssistantDock)
const DockDropZone = lazyPart(async () => (await import('./dock-drop-zone.tsx')).DockDropZone)

/** Beside every page: closed it is a shortcut; its button stands in the header, the panel comes when it is opened. */
export function PageAssistant() {
  return usePermissions().canUseAI ? <Assistant /> : null
}

/**
 * Kept apart from PageAssistant so that its hooks and its shortcut exist only for those who may
 * use the assistant.
 */
function Assistant() {
  const { open } = usePageAssistantDockStore()
  const isLoaded = useDockPreferences(useAgentRuntimeScope())
  const isMobile = useIsMobile()
  const isDragged = useDockDrag()
  const isAllowed = isDockAllowedOnPath(useAddress().pathname)
  useEffect(() => {
    const toggle = (event: KeyboardEvent) => {
      // With Shift held the key is usually reported as a capital A, hence the lower case.
      if (!(event.metaKey || event.ctrlKey) || !event.shiftKey || event.key.toLowerCase() !== 'a') return
      event.preventDefault()
      // Read at the moment of the key press, so the listener needn't be registered again whenever
      // the panel opens or closes.
      const dock = usePageAssistantDockStore.getState()
      if (isAllowed) dock.setOpen(!dock.open)
      else dock.summon()
    }
    window.addEventListener('keydown', toggle)
    return () => window.removeEventListener('keydown', toggle)
  }, [isAllowed])
  // Stands after the hooks, which must run in the same order at each render; thus the shortcut
  // also works on paths without a dock, where it calls summon.
  if (!isAllowed) return null
  if (open && isLoaded) return <PageAssistantDock />
  return isDragged && !isMobile && <DockDropZone />
}

/** Whether the header's button is being dragged, which the window's right edge takes. */
function useDockDrag(): boolean {
  const [isDragged, setDragged] = useState(false)
  useEffect(() => {
    const begin = () => setDragged(true)
    const end = () => setDragged(false)
    window.addEventListener(dockDrag.event, begin)
    // A drag may end with either event or with both; a second call changes nothing.
    for (const name of ['dragend', 'drop']) document.addEventListener(name, end)
    return () => {
      window.removeEventListener(dockDrag.event, begin)
      for (const name of ['dragend', 'drop']) document.removeEventListener(name, end)
    }
  }, [])
  return isDragged
}
