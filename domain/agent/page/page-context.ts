import type { PageCapabilityEntry, PageKind } from '../../page-index-type.ts'
import { PageCapabilityCatalogue } from './page-catalogue.ts'

export interface PageControl {
  role: string
  label: string
  type?: string
}

/** What a page showed at the moment of asking: never what was typed into its fields. */
export interface PageSnapshot {
  text: string
  controls: PageControl[]
  tabId?: string
  pathname?: string
  capturedAt: string
}

export interface PageDescriptor {
  routeKey: string
  kind: PageKind
  tabId?: string
  resourceId?: string
  params?: Record<string, string>
  selection?: string[]
  title?: string
  pathname?: string
  pageSnapshot?: PageSnapshot
  capabilities: string[]
  actions: string[]
  followCurrentTab: boolean
}

/** Of every text that a page tells of itself, apart from what it shows. */
export const longestPageText = 120

export const pageCapabilitiesFor = (routeKey: string): PageCapabilityEntry =>
  (Object.hasOwn(PageCapabilityCatalogue, routeKey) && PageCapabilityCatalogue[routeKey]) || {
    kind: 'read_only',
    capabilities: [],
    actions: [],
  }

export const sanitizePageText = (value: unknown): string =>
  typeof value === 'string'
    ? value
        .replace(/<[^>]*>/g, '')
        .replace(/\p{Cc}/gu, '')
        .trim()
        .slice(0, longestPageText)
    : ''

/** What is open beside the page in front. */
export interface PageContextSet {
  pages: PageDescriptor[]
  activeTabId: string | null
}

export const pageContextKey = ({ tabId, pathname, routeKey }: PageDescriptor): string =>
  tabId ? `tab:${tabId}` : `path:${pathname ?? routeKey}`

/** Each page once: where it stood first, as it was told last. */
export const buildPageContextSet = (
  pages: readonly PageDescriptor[] = [],
  activeTabId: string | null = null,
): PageContextSet => ({
  pages: [...new Map(pages.map((page) => [pageContextKey(page), page])).values()],
  activeTabId,
})

export const withPageContext = ({ pages, activeTabId }: PageContextSet, page: PageDescriptor): PageContextSet => ({
  pages: [...pages.filter((other) => pageContextKey(other) !== pageContextKey(page)), page],
  activeTabId,
})

export const pageContextsActiveFirst = ({ pages, activeTabId }: PageContextSet): PageDescriptor[] => {
  const isActive = ({ tabId }: PageDescriptor) => activeTabId !== null && tabId === activeTabId
  return [...pages.filter(isActive), ...pages.filter((page) => !isActive(page))]
}
