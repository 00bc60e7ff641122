/** Everything that can tell whether typed work would be lost if the page went away now. */
const holders = new Set<() => boolean>()

export const hasUnsavedWork = (): boolean => [...holders].some((holds) => holds())

function warnBeforeUnload(event: BeforeUnloadEvent) {
  if (hasUnsavedWork()) event.preventDefault()
}

export function watchUnsavedWork(holds: () => boolean): () => void {
  holders.add(holds)
  window.addEventListener('beforeunload', warnBeforeUnload)
  return () => {
    holders.delete(holds)
    if (holders.size === 0) window.removeEventListener('beforeunload', warnBeforeUnload)
  }
}
