import { userOfToken } from '#client/core/request/tokens.ts'

/** Where client and service share an origin, these addresses are the service's own. */
export const isServicePath = (path: string): boolean => /^\/(api|ws|health|uploads|mailbox)(\/|$)/.test(path)

/** A file that is missing is missing: only addresses of pages lead to the client. */
export const isPage = (path: string): boolean => !isServicePath(path) && !/\.[^/]*$/.test(path)

const bearer = (headers: Headers): string | null =>
  /^Bearer (.+)$/.exec(headers.get('authorization') ?? '')?.[1] ?? null

/** Without these two an offline start would end on the sign-in page. Everything else there is secret or momentary. */
const keptOfAccount = ['/api/auth/profile', '/api/auth/profile/preferences']

export const isCachedRequest = (path: string, headers: Headers): boolean =>
  path.startsWith('/api/') &&
  (!path.startsWith('/api/auth/') || keptOfAccount.includes(path)) &&
  userOfToken(bearer(headers)) !== null

/** Downloads and exports are not for keeping. */
export const isCachedAnswer = ({ status, headers }: Response): boolean =>
  status === 200 &&
  (headers.get('content-type') ?? '').startsWith('application/json') &&
  !headers.has('content-disposition')

/** What belongs to the user, whichever company the request happens to name. */
const isPersonal = (path: string): boolean =>
  path === '/api/workspaces' || /^\/api\/(auth|notifications|announcements)(\/|$)/.test(path)

/** The same address answers each user and, mostly, each company differently. */
export function cacheKey(address: string, headers: Headers): string {
  const url = new URL(address)
  url.searchParams.set('_user', userOfToken(bearer(headers)) ?? '')
  if (!isPersonal(url.pathname)) url.searchParams.set('_workspace', headers.get('x-workspace-id') ?? '')
  return url.href
}
