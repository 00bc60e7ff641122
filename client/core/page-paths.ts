import { isMarketingLandingHost } from './sites.ts'

const isOneOf = (pathname: string, paths: string[]): boolean => paths.includes(pathname.replace(/(.)\/$/, '$1'))

/** Sign-in, registration and invitation pages. */
export const isAuthPagePath = ({ pathname }: Pick<Location, 'pathname'>): boolean =>
  isOneOf(pathname, ['/auth', '/register', '/join'])

export const isMarketingLandingPath = ({ hostname, pathname }: Pick<Location, 'hostname' | 'pathname'>): boolean =>
  isMarketingLandingHost(hostname) && isOneOf(pathname, ['/landing'])

/** The front page is shown in light, whatever theme people work in, and so is the bare address where it leads there. */
export const isAlwaysLight = ({ pathname }: Pick<Location, 'pathname'>): boolean =>
  isOneOf(pathname, ['/landing']) || (pathname === '/' && isMarketingLandingHost(location.hostname))
