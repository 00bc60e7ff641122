import { useEffect, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { dockDrag, dockToggleLabel, usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { useDockPreferences } from '#client/shell/assistant/use-dock-preferences.ts'
import { Button } from '#client/ui/button.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { useAgentRuntimeScope } from './runtime-provider.tsx'

const PageAssistantDock = lazyPart(async () => (await import('./page-assistant-dock.tsx')).PageAssistantDock)

/** Beside every page: closed it is a shortcut and, on phones, a button; the panel itself comes when it is opened. */
export function PageAssistant() {
  return usePermissions().canUseAI ? <Assistant /> : null
}

function Assistant() {
  const { open, setOpen } = usePageAssistantDockStore()
  const isLoaded = useDockPreferences(useAgentRuntimeScope())
  const isMobile = useIsMobile()
  useEffect(() => {
    const toggle = (event: KeyboardEvent) => {
      if (!(event.metaKey || event.ctrlKey) || !event.shiftKey || event.key.toLowerCase() !== 'a') return
      event.preventDefault()
      const dock = usePageAssistantDockStore.getState()
      dock.setOpen(!dock.open)
    }
    window.addEventListener('keydown', toggle)
    return () => window.removeEventListener('keydown', toggle)
  }, [])
  if (open && isLoaded) return <PageAssistantDock />
  if (!isMobile) return <DropZone />
  return (
    <Button
      type="button"
      variant="outline"
      size="sm"
      aria-label={dockToggleLabel(false)}
      className="fixed right-3 bottom-20 z-30 bg-background shadow-md"
      onClick={() => setOpen(true)}
    >
      页面助手
    </Button>
  )
}

/** While the header's button is dragged, the window's right edge takes it. */
function DropZone() {
  const [isShown, setShown] = useState(false)
  useEffect(() => {
    const show = () => setShown(true)
    const hide = () => setShown(false)
    window.addEventListener(dockDrag.event, show)
    for (const end of ['dragend', 'drop']) document.addEventListener(end, hide)
    return () => {
      window.removeEventListener(dockDrag.event, show)
      for (const end of ['dragend', 'drop']) document.removeEventListener(end, hide)
    }
  }, [])
  if (!isShown) return null
  return (
    <section
      aria-label="将页面助手停靠到侧边"
      className="fixed inset-y-0 right-0 z-40 flex w-32 items-center justify-center border-2 border-primary border-dashed bg-primary/10 p-2 text-center text-sm"
      onDragOver={(event) => event.dataTransfer.types.includes(dockDrag.type) && event.preventDefault()}
      onDrop={(event) => {
        event.preventDefault()
        if (event.dataTransfer.getData(dockDrag.type) === dockDrag.value)
          usePageAssistantDockStore.getState().setOpen(true)
      }}
    >
      松开以停靠页面助手
    </section>
  )
}
