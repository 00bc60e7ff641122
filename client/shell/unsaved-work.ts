/** Everything that can tell whether typed work would be lost if the page went away now. */
const holders = new Map<() => boolean, string | undefined>()

export const hasUnsavedWork = (): boolean => [...holders.keys()].some((holds) => holds())

/** Where something would be lost that belongs to no tab. */
export const placesOfUnsavedWork = (): string[] =>
  [...holders].flatMap(([holds, place]) => (place && holds() ? [place] : []))

/** Other pages of this browser can see the lock. The returned function takes or leaves it, as the moment demands. */
export function holdWhile(isNeeded: () => boolean, name: string): () => void {
  let leave: (() => void) | undefined
  return () => {
    if (!isNeeded()) {
      leave?.()
      leave = undefined
    } else if (!leave) {
      const isOver = new Promise<void>((done) => {
        leave = done
      })
      void navigator.locks?.request(name, { mode: 'shared' }, () => isOver)
    }
  }
}

const unsavedWorkLock = 'zelm-unsaved-work'

/** To be called when a holder's answer has changed. */
export const showUnsavedWork = holdWhile(hasUnsavedWork, unsavedWorkLock)

/** Whether any page would lose something, this one or another: they share the files that the browser keeps. */
export async function isWorkUnsavedAnywhere(): Promise<boolean> {
  if (hasUnsavedWork()) return true
  const { held = [] } = (await navigator.locks?.query()) ?? {}
  return held.some(({ name }) => name === unsavedWorkLock)
}

function warnBeforeUnload(event: BeforeUnloadEvent) {
  if (hasUnsavedWork()) event.preventDefault()
}

export function watchUnsavedWork(holds: () => boolean, place?: string): () => void {
  holders.set(holds, place)
  showUnsavedWork()
  window.addEventListener('beforeunload', warnBeforeUnload)
  return () => {
    holders.delete(holds)
    showUnsavedWork()
    if (holders.size === 0) window.removeEventListener('beforeunload', warnBeforeUnload)
  }
}
