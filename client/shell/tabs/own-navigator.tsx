import { type ReactNode, useContext, useMemo } from 'react'
import { type Location, UNSAFE_NavigationContext as NavigationContext, type Navigator, type To } from 'react-router'
import { asWholePage } from '../pages.ts'
import { pathWithContext } from './tab-path.ts'

interface OwnNavigatorProps {
  /** The address of the page inside. */
  location: Location
  /** The desktop's page on a phone: its own addresses keep saying so, whatever the page makes of them. */
  isWholePage?: boolean | undefined
  children: ReactNode
}

/**
 * Lets a page replace its own address alone. Effects and late answers may come when the browser has gone on to another
 * page, and would call back whoever has pressed the next one.
 */
export function OwnNavigator({ location: { pathname, search }, isWholePage, children }: OwnNavigatorProps) {
  const context = useContext(NavigationContext)
  const own = pathWithContext(pathname, search)
  const value = useMemo(() => {
    const marked = (to: To, state: unknown) => {
      const { pathname, search } =
        typeof to === 'string' ? new URL(to, location.href) : { pathname: '', search: '', ...to }
      return isWholePage && pathWithContext(pathname, search) === own ? { ...Object(state), ...asWholePage } : state
    }
    const push: Navigator['push'] = (to, state, options) => context.navigator.push(to, marked(to, state), options)
    const replace: Navigator['replace'] = (to, state, options) => {
      if (pathWithContext(location.pathname, location.search) === own)
        context.navigator.replace(to, marked(to, state), options)
    }
    const navigator: Navigator = Object.create(context.navigator, {
      push: { value: push },
      replace: { value: replace },
    })
    return { ...context, navigator }
  }, [context, own, isWholePage])
  return <NavigationContext.Provider value={value}>{children}</NavigationContext.Provider>
}
