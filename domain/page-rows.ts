import type { PermissionCode } from './permissions.ts'

export type TabType =
  | 'dashboard'
  | 'bookkeeping'
  | 'reports'
  | 'settings'
  | 'agent'
  | 'skill-market'
  | 'contract-review'
  | 'ledger'
  | 'trial-balance'
  | 'vouchers'
  | 'tax-calendar'
  | 'compliance'
  | 'inventory'

/** What a menu, a tab or the search draws beside a title, by its name in the icon library. */
export type PageIcon =
  | 'arrows-left-right'
  | 'bank'
  | 'book-bookmark'
  | 'book-open'
  | 'calendar-check'
  | 'calendar-dots'
  | 'chart-bar'
  | 'chart-line-up'
  | 'clock-counter-clockwise'
  | 'currency-circle-dollar'
  | 'file-text'
  | 'fingerprint'
  | 'folder-open'
  | 'gear'
  | 'handshake'
  | 'invoice'
  | 'list-checks'
  | 'magnifying-glass'
  | 'note-pencil'
  | 'package'
  | 'percent'
  | 'puzzle-piece'
  | 'question'
  | 'receipt'
  | 'scales'
  | 'shield-check'
  | 'sparkle'
  | 'tree-view'
  | 'users-three'
  | 'wallet'

export interface PageRow {
  /** Without it the client must have a screen for the path. `above`: that of the page above shows it; `elsewhere`: another page or site. */
  screen?: 'to come' | 'above' | 'elsewhere'
  /** In menus, its tab, its header, the search and on phones. Without one it is called as the page above it. */
  name?: string
  /** A line beside the name, in its header. */
  description?: string
  /** What companies outside the mainland read there. */
  descriptionElsewhere?: string
  /** It and what lies below it open in the tab of that page. */
  sectionOf?: `/${string}`
  /** It has a tab of its own, of this kind. */
  tab?: TabType
  /** Where it isn't that of the page above it, or of its kind of tab. */
  icon?: PageIcon
  permission?: PermissionCode
  /** One of these codes lets somebody read the page, and those below it; without any it is for everybody. */
  readers?: readonly PermissionCode[]
  /** About what only the mainland has: no menu offers it, or the pages below it, to a company from elsewhere. */
  isMainlandOnly?: true
}

export type PageRows = Readonly<Record<`/${string}`, PageRow>>

export const readersOfBooks = ['entries:view', 'reports:view'] as const
