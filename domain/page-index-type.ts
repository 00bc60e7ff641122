import type { JurisdictionCode } from './jurisdictions/index.ts'
import type { PagePath, Pages } from './pages.ts'

export interface PageShortcut {
  /** Its place among the shortcuts of all areas: what people need most comes first. */
  rank: number
  id: string
  subtitle: string
  path: PagePath | '/help' | `/settings?tab=${string}`
  /** Only for a section without a path of its own: any other is called as the table of pages says. */
  title?: string
  /** Other names that people know the page by, and what they do there. */
  keywords: readonly string[]
  jurisdictions?: readonly JurisdictionCode[]
  /** Offered only to workspaces with cross-border, Hong Kong or Macau business. */
  integratedBusiness?: boolean
  /** Offered only where goods are kept in stock. */
  needsInventory?: boolean
}

/** What the agent may know of each kind of page, and what it may offer there. The service grants nothing by it. */
export type PageKind = 'non_agent' | 'read_only' | 'agent'

export interface PageCapabilityEntry {
  readonly kind: PageKind
  readonly capabilities: readonly string[]
  readonly actions: readonly string[]
}

/** Addresses that lead to a page without being one. */
type FormerPath = '/vouchers' | '/contracts' | '/tax-filing'

/** How the search and the agent know the pages of an area. It loads with them, not with the shell. */
export interface PageIndex {
  shortcuts?: readonly PageShortcut[]
  /** By route key. What isn't listed in `paths` takes the row of the page above it, or `generic`. */
  agent?: Readonly<
    Record<string, Partial<PageCapabilityEntry> & { kind: PageKind; paths?: readonly (keyof Pages | FormerPath)[] }>
  >
}
