import { type ReactNode, useState, useSyncExternalStore } from 'react'
import { UNSAFE_createBrowserHistory as createBrowserHistory, type Location, Router } from 'react-router'

const history = createBrowserHistory({ window, v5Compat: true })
const listeners = new Set<() => void>()
let address: Location | undefined
/** The steps of this window, by the place that the browser keeps for each. */
const steps: Location[] = []
/** A link leads to a new one, the way back to an old one. */
export const place = (): number => Number(window.history.state?.idx ?? 0)

/** First read when the client is drawn: until then start-up may still tidy the address. */
const currentAddress = () => {
  address ??= steps[place()] = history.location
  return address
}

/** Where the browser's own way back leads, as far as that is known to be in the product. */
export const addressBefore = (): Location | undefined => steps[place() - 1]

/** Whether a step back stays in the product; the browser's own count includes other sites. */
export const canStepBack = (): boolean => place() > 0

history.listen(({ location }) => {
  steps[place()] = location
  address = location
  for (const listener of listeners) listener()
})

function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

/** The browser's address, for the shell. A page reads the address of its own tab with `useLocation`. */
export const useAddress = (): Location => useSyncExternalStore(subscribe, currentAddress)

/**
 * The router, whose own location never moves. If it did, React would run every page that is kept behind the one in
 * front at each step, although each has an address of its own. What follows the address stands in a `FrozenRouter`.
 */
export function AddressProvider({ children }: { children: ReactNode }) {
  const [start] = useState(currentAddress)
  return (
    <Router navigator={history} location={start}>
      {children}
    </Router>
  )
}
