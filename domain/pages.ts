import { accountPages } from './account/pages.ts'
import { agentPages } from './agent/pages.ts'
import { auditPages } from './audit/pages.ts'
import { bankingPages } from './banking/pages.ts'
import { bookkeepingPages } from './bookkeeping/pages.ts'
import { expensesPages } from './expenses/pages.ts'
import { governancePages } from './governance/pages.ts'
import { homePages } from './home/pages.ts'
import { inventoryPages } from './inventory/pages.ts'
import type { JurisdictionCode } from './jurisdictions/index.ts'
import { ledgersPages } from './ledgers/pages.ts'
import { legalPages } from './legal/pages.ts'
import type { PageIcon, PageRow, TabType } from './page-rows.ts'
import { fitsPattern, pathnameOf } from './paths.ts'
import { payrollPages } from './payroll/pages.ts'
import { periodEndPages } from './period-end/pages.ts'
import { hasPermission, isForOwnPayslips, type PermissionCode } from './permissions.ts'
import { phonePages } from './phone/pages.ts'
import { sitePages } from './site/pages.ts'
import { taxPages } from './tax/pages.ts'
import { workspacesPages } from './workspaces/pages.ts'

export type { TabType } from './page-rows.ts'

/** Each area has its own rows; a new area is named here. */
const table = {
  ...accountPages,
  ...agentPages,
  ...auditPages,
  ...bankingPages,
  ...bookkeepingPages,
  ...expensesPages,
  ...governancePages,
  ...homePages,
  ...inventoryPages,
  ...ledgersPages,
  ...legalPages,
  ...payrollPages,
  ...periodEndPages,
  ...phonePages,
  ...sitePages,
  ...taxPages,
  ...workspacesPages,
}

export type Pages = typeof table

/** The paths of those rows for which the client must have a screen. */
export type ScreenPath<Rows = Pages> = {
  [Path in keyof Rows]: Rows[Path] extends { screen: string } ? never : Path
}[keyof Rows]

/** Where menus and links may lead. */
export type PagePath = {
  [Path in keyof Pages]: Pages[Path] extends { screen: 'elsewhere' } ? never : Path
}[keyof Pages]

export const pages: ReadonlyMap<string, PageRow> = new Map(Object.entries(table))

/** The value of a column for the page itself or for the nearest page above it. */
function nearest<T>(path: string, column: (row: PageRow) => T | undefined): T | undefined {
  for (let at = path; at; at = at.slice(0, at.lastIndexOf('/'))) {
    const row = pages.get(at)
    const value = row && column(row)
    if (value !== undefined) return value
  }
  return undefined
}

export const pageNameFor = (path: string): string => nearest(pathnameOf(path), (row) => row.name) ?? ''

/** The page whose tab shows what stands at an address. */
export const pageAround = (path: string): string =>
  nearest(pathnameOf(path), ({ sectionOf }) => sectionOf) ?? pathnameOf(path)

/** The tab in which a page opens; some pages have the kind of the page above them. */
export function tabFor(path: string): { type: TabType; name: string } | undefined {
  const page = pageAround(path)
  const type = nearest(page, ({ tab }) => tab)
  return type && { type, name: pageNameFor(page) }
}

/** The icons of pages that have none of their own. */
const TabTypeIcons: Readonly<Record<TabType, PageIcon>> = {
  dashboard: 'chart-line-up',
  agent: 'sparkle',
  'skill-market': 'puzzle-piece',
  'tax-calendar': 'calendar-check',
  reports: 'chart-bar',
  bookkeeping: 'book-open',
  ledger: 'book-open',
  'trial-balance': 'percent',
  vouchers: 'receipt',
  compliance: 'scales',
  settings: 'gear',
  'contract-review': 'invoice',
  inventory: 'package',
}

export function pageIconFor(path: string): PageIcon {
  const own = nearest(pathnameOf(path), (row) => row.icon)
  const type = tabFor(path)?.type
  return own ?? (type ? TabTypeIcons[type] : 'file-text')
}

export interface Visitor {
  role?: string | null
  /** Until they are known, every page is open. */
  permissions?: readonly string[] | null
  /** Of the company at hand; unknown while there is none. */
  jurisdiction?: string | null
}

/** Whether the page at an address has anything to show to this member. */
export function mayReadPage(path: string, { role, permissions, jurisdiction = 'CN' }: Visitor): boolean {
  if (jurisdiction && jurisdiction !== 'CN' && nearest(pathnameOf(path), (row) => row.isMainlandOnly)) return false
  const readers = nearest(pathnameOf(path), (row) => row.readers)
  if (!readers || !permissions) return true
  return readers.some((code) => hasPermission(permissions, code) && !isForOwnPayslips(role, code))
}

/** What the header says: details of a record have a row for all of them. */
export function headerFor(path: string, jurisdiction: JurisdictionCode = 'CN'): { name: string; description?: string } {
  const row =
    pages.get(path) ?? [...pages].find(([pattern]) => pattern.includes(':') && fitsPattern(pattern, path))?.[1]
  const description = (jurisdiction !== 'CN' && row?.descriptionElsewhere) || row?.description
  return { name: row?.name ?? pageNameFor(path), ...(description && { description }) }
}

export const permissionOf = (path: string): PermissionCode | undefined => pages.get(pathnameOf(path))?.permission
