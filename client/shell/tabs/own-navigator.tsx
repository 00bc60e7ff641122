import { type ReactNode, useContext, useMemo } from 'react'
import { type Location, UNSAFE_NavigationContext as NavigationContext, type Navigator } from 'react-router'
import { pathWithContext } from './tab-path.ts'

interface OwnNavigatorProps {
  /** The address of the page inside. */
  location: Location
  children: ReactNode
}

/**
 * Lets a page replace its own address alone. Effects and late answers may come when the browser has gone on to another
 * page, and would call back whoever has pressed the next one.
 */
export function OwnNavigator({ location: { pathname, search }, children }: OwnNavigatorProps) {
  const context = useContext(NavigationContext)
  const own = pathWithContext(pathname, search)
  const value = useMemo(() => {
    const replace: Navigator['replace'] = (...step) => {
      if (pathWithContext(location.pathname, location.search) === own) context.navigator.replace(...step)
    }
    const navigator: Navigator = Object.create(context.navigator, { replace: { value: replace } })
    return { ...context, navigator }
  }, [context, own])
  return <NavigationContext.Provider value={value}>{children}</NavigationContext.Provider>
}
