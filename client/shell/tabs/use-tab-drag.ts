import { type PointerEvent, useState } from 'react'

interface Drag {
  from: number
  to: number
  /** How far the dragged tab has moved, and how far the tabs it passes make way. */
  by: number
  width: number
}

/** Less than this is an unsteady click. */
const leastMove = 6

const centresOf = (tabs: readonly Element[]) =>
  tabs.map((tab) => tab.getBoundingClientRect()).map(({ left, width }) => left + width / 2)

function nearest(centres: readonly number[], x: number) {
  const distances = centres.map((centre) => Math.abs(centre - x))
  return distances.indexOf(Math.min(...distances))
}

/** The click that follows a drag isn't meant for the tab. */
function ignoreNextClick() {
  const stop = (event: Event) => event.stopPropagation()
  window.addEventListener('click', stop, { capture: true })
  setTimeout(() => window.removeEventListener('click', stop, { capture: true }))
}

/** Sorts the strip with the pointer; places count as the tabs are shown. Esc puts the tab back. */
export function useTabDrag(onDrop: (from: number, to: number) => void) {
  const [drag, setDrag] = useState<Drag | null>(null)

  function start(event: PointerEvent<HTMLElement>) {
    const tab = event.currentTarget
    const tabs = [...(tab.closest('[role=tablist]')?.querySelectorAll('[role=tab]') ?? [])]
    const from = tabs.indexOf(tab)
    if (event.button !== 0 || from < 0) return
    const centres = centresOf(tabs)
    const startX = event.clientX
    const ending = new AbortController()
    let to: number | undefined

    const move = ({ clientX }: globalThis.PointerEvent) => {
      const by = clientX - startX
      if (to === undefined && Math.abs(by) < leastMove) return
      to = nearest(centres, (centres[from] ?? 0) + by)
      setDrag({ from, to, by, width: tab.offsetWidth })
    }
    const end = () => {
      ending.abort()
      setDrag(null)
    }
    const drop = () => {
      end()
      if (to === undefined) return
      ignoreNextClick()
      if (to !== from) onDrop(from, to)
    }
    const putBack = () => {
      end()
      if (to !== undefined) window.addEventListener('pointerup', ignoreNextClick, { once: true })
    }
    const { signal } = ending
    window.addEventListener('pointermove', move, { signal })
    window.addEventListener('pointerup', drop, { signal })
    window.addEventListener('pointercancel', end, { signal })
    window.addEventListener('keydown', ({ key }) => key === 'Escape' && putBack(), { signal })
  }

  function offsetOf(index: number) {
    if (!drag) return 0
    if (index === drag.from) return drag.by
    if (index > drag.from && index <= drag.to) return -drag.width
    return index < drag.from && index >= drag.to ? drag.width : 0
  }

  return { start, offsetOf, dragged: drag?.from }
}
