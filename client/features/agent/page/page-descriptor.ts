import { PageContextParamKeys, RouteKeyByPath, RouteKeyByTabType } from '#domain/agent/page/page-catalogue.ts'
import {
  longestPageText as longest,
  type PageDescriptor,
  type PageSnapshot,
  pageCapabilitiesFor,
  sanitizePageText,
} from '#domain/agent/page/page-context.ts'
import { isRecord } from '#domain/records.ts'

const allowedParams = (entries: Iterable<[string, string]>): Record<string, string> =>
  Object.fromEntries(
    [...entries].filter(([name, value]) => PageContextParamKeys.includes(name) && value.length <= longest),
  )

export const pageParamsFromPath = (path: string): Record<string, string> =>
  allowedParams(new URLSearchParams(path.split('?').slice(1).join('?')))

const origin = 'https://app.invalid'
const pathnameOf = (path: string): string => (URL.canParse(path, origin) ? new URL(path, origin).pathname : '')

const isBelow = (pathname: string, prefix: string) => pathname === prefix || pathname.startsWith(`${prefix}/`)

export interface DescribedPage {
  id?: string
  type?: string
  title?: string
  path?: string
  state?: unknown
  resourceId?: string
  selection?: readonly unknown[]
  pageSnapshot?: PageSnapshot
}

export function pageDescriptorFor(described: DescribedPage | null): PageDescriptor | null {
  if (!described) return null
  const { id, type = '', path = '', state, resourceId, selection = [], pageSnapshot } = described
  const pathname = path ? pathnameOf(path) : ''
  const hasPath = path !== '' && !path.trimStart().startsWith('?')
  const known = RouteKeyByPath.find(([prefix]) => isBelow(pathname, prefix))?.[1]
  const byType = Object.hasOwn(RouteKeyByTabType, type) ? RouteKeyByTabType[type] : undefined
  const routeKey = known ?? (hasPath ? 'generic' : byType)
  if (!routeKey) return null
  const params = { ...paramsFromState(state), ...pageParamsFromPath(path) }
  const title = sanitizePageText(described.title)
  const { kind, capabilities, actions } = pageCapabilitiesFor(routeKey)
  return {
    routeKey,
    kind,
    ...(id && { tabId: id.slice(0, longest) }),
    ...(resourceId && { resourceId: resourceId.slice(0, longest) }),
    ...(Object.keys(params).length > 0 && { params }),
    ...(selection.length > 0 && {
      selection: selection.filter((one): one is string => typeof one === 'string').slice(0, 20),
    }),
    ...(title && { title }),
    ...(hasPath && pathname && { pathname }),
    ...(pageSnapshot && { pageSnapshot }),
    capabilities: [...capabilities],
    actions: [...actions],
    followCurrentTab: true,
  }
}

const paramsFromState = (state: unknown): Record<string, string> =>
  allowedParams(
    Object.entries(isRecord(state) ? state : {}).flatMap(([name, value]): [string, string][] =>
      ['string', 'number', 'boolean'].includes(typeof value) ? [[name, String(value)]] : [],
    ),
  )
