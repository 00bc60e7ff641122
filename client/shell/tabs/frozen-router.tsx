import { type ReactNode, useMemo } from 'react'
import {
  type Location,
  UNSAFE_LocationContext as LocationContext,
  NavigationType,
  UNSAFE_RouteContext as RouteContext,
} from 'react-router'

const outermost = { outlet: null, matches: [], isDataRoute: false }

/**
 * Gives what is inside an address of its own. `<Routes location>` would do the same, but it renders again with
 * every step of the browser's address, and so would each page that is kept behind the one in front.
 */
export function FrozenRouter({ location, children }: { location: Location; children: ReactNode }) {
  const value = useMemo(() => ({ location, navigationType: NavigationType.Pop }), [location])
  return (
    <LocationContext.Provider value={value}>
      <RouteContext.Provider value={outermost}>{children}</RouteContext.Provider>
    </LocationContext.Provider>
  )
}
