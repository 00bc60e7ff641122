import { giveFocus } from './give-focus.ts'

const frames = '[role=dialog], [role=alertdialog], [role=menu], [data-agent-page-surface]'
const rows = 'tr, li'
/** The lines of a form are fieldsets, one beside the other. */
const neighbours = `${rows}, fieldset`
const reachable =
  ':is(a[href], button, input:not([type=hidden]), select, textarea, [tabindex="0"]):not(:disabled, [aria-hidden=true])'

interface Step {
  place: Element
  next: Element | null
  previous: Element | null
}
/** From what had the focus outwards, up to the panel or page around it. */
interface Trail {
  frame: Element | null
  name: string
  steps: readonly Step[]
}

const nameOf = (element: Element): string => element.getAttribute('aria-label') ?? element.textContent

function trailOf(element: Element): Trail {
  const frame = element.closest(frames)
  const steps: Step[] = []
  for (let place: Element | null = element; place && place !== frame && place !== document.body; ) {
    steps.push({ place, next: place.nextElementSibling, previous: place.previousElementSibling })
    place = place.parentElement
  }
  return { frame, name: nameOf(element), steps }
}

const isThere = (place: Element) =>
  place.isConnected && place.checkVisibility({ contentVisibilityAuto: false, visibilityProperty: true })

const firstWithin = (place: Element | null, wanted = reachable, name?: string) =>
  place && isThere(place)
    ? [...place.querySelectorAll(wanted)].find((one) => (!name || nameOf(one) === name) && isThere(one))
    : undefined

/** The control itself, or its row, or the row that has taken its place, or what stands around it. */
function survivorOf({ name, steps }: Trail): Element | undefined {
  const [control] = steps
  if (control?.place.matches(reachable) && isThere(control.place)) return control.place
  const at = steps.findIndex(({ place }, index) => index > 0 && isThere(place))
  const around = steps[at]?.place
  if (!around) return undefined
  const row = steps.slice(0, at).find(({ place }) => place.matches(neighbours))
  const beside = row && (firstWithin(row.next) ?? firstWithin(row.previous))
  if (beside) return beside
  // Where a place is drawn anew, the same control may be back. The place itself would be read out with all that it holds.
  const twin = name && firstWithin(around, reachable, name)
  return twin || (firstWithin(around.closest(rows)) ?? firstWithin(around, 'h1, h2, h3') ?? around)
}

/** Long enough for a closing panel to give the focus back by itself. */
const patience = 60

/**
 * When what has the focus leaves the page or goes off, browsers begin anew at the top. This goes on where the work was,
 * and gives a field that was off while it was saved its focus back.
 */
export function keepFocus(): () => void {
  let trails: readonly Trail[] = []
  let timer: ReturnType<typeof setTimeout> | undefined
  let isOff = false

  const remember = ({ target }: FocusEvent) => {
    if (!(target instanceof Element)) return
    isOff = false
    const trail = trailOf(target)
    trails = [trail, ...trails.filter(({ frame }) => frame !== trail.frame && frame?.isConnected !== false)]
  }
  const goOn = () => {
    timer = undefined
    const last = trails[0]?.steps[0]?.place
    if (!last || (document.activeElement && document.activeElement !== document.body)) return
    if (last.isConnected && last.matches(':disabled')) {
      isOff = true
      return
    }
    if (last.isConnected && !isOff) return
    for (const trail of trails) {
      const survivor = survivorOf(trail)
      if (survivor instanceof HTMLElement) return giveFocus(survivor)
    }
    giveFocus(document.querySelector('h1'))
  }
  const observer = new MutationObserver(() => {
    const last = trails[0]?.steps[0]?.place
    if (!timer && last && (isOff || !last.isConnected || last.matches(':disabled'))) timer = setTimeout(goOn, patience)
  })
  observer.observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled'] })
  document.addEventListener('focusin', remember)
  return () => {
    clearTimeout(timer)
    observer.disconnect()
    document.removeEventListener('focusin', remember)
  }
}
