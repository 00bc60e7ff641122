/*
 * Covers the window's right edge as a drop target that opens the assistant dock. While hovering, a
 * drag is judged by its type alone, because browsers withhold the data until the drop; only then
 * is the value compared.
 */
import { dockDrag, usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'

/** At the window's right edge, while the header's button is dragged. */
export function DockDropZone() {
  return (
    <section
      aria-label="将页面助手停靠到侧边"
      className="fixed inset-y-0 right-0 z-40 flex w-32 items-center justify-center border-2 border-primary border-dashed bg-primary/10 p-2 text-center text-sm"
      onDragOver={(event) => event.dataTransfer.types.includes(dockDrag.type) && event.preventDefault()}
      onDrop={(event) => {
        // Keeps the browser from handling the drop itself, such as by opening dragged content.
        event.preventDefault()
        if (event.dataTransfer.getData(dockDrag.type) === dockDrag.value)
          usePageAssistantDockStore.getState().setOpen(true)
      }}
    >
      松开以停靠页面助手
    </section>
  )
}
