import { type ReactNode, useState, useSyncExternalStore } from 'react'
import { UNSAFE_createBrowserHistory as createBrowserHistory, type Location, Router } from 'react-router'

const history = createBrowserHistory({ window, v5Compat: true })
const listeners = new Set<() => void>()
let address: Location | undefined
/** First read when the client is drawn: until then start-up may still tidy the address. */
const currentAddress = () => {
  address ??= history.location
  return address
}

history.listen(({ location }) => {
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
