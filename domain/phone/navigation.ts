import { BottomNavItems, filterNavGroups, type NavContext, type NavGroup, SidebarNavCatalogue } from '../navigation.ts'
import { pageIconFor, pageNameFor } from '../pages.ts'
import { pathnameOf } from '../paths.ts'

/** An entry of the bar at a phone's lower edge. */
export interface PhoneTabBarItem {
  id: 'dashboard' | 'calendar-todos' | 'agent' | 'bookkeeping' | 'tax-hub' | 'more'
  path: string
  label: string
  /** Pages under which the entry is the current one, beside those below its own path. */
  childRoutes?: readonly string[]
}

export const PhoneTabBarItems: readonly PhoneTabBarItem[] = [
  { id: 'dashboard', path: '/dashboard', label: '经营概览', childRoutes: ['/'] },
  { id: 'calendar-todos', path: '/calendar-todos', label: '日历待办', childRoutes: ['/tax-calendar'] },
  { id: 'agent', path: '/agent', label: 'AI 助手' },
  {
    id: 'bookkeeping',
    path: '/bookkeeping',
    label: '账务',
    childRoutes: ['/journal-entries', '/invoices', '/reconciliation', '/ledger'],
  },
  {
    id: 'tax-hub',
    path: '/tax-hub',
    label: '财税',
    childRoutes: ['/tax', '/related-party-compliance', '/legal', '/payroll', '/expense-claims'],
  },
  {
    id: 'more',
    path: '/more',
    label: '更多',
    childRoutes: [
      ...['/reports', '/finance-checks', '/period-end', '/audit-logs', '/audit-snapshots', '/settings', '/me'],
      ...['/notifications', '/employee', '/qr-scan'],
    ],
  },
]

const isAtOrBelow = (pathname: string, path: string) => pathname === path || pathname.startsWith(`${path}/`)

export const isPhoneTabActive = ({ path, childRoutes = [] }: PhoneTabBarItem, pathname: string): boolean =>
  [path, ...childRoutes].some((route) => isAtOrBelow(pathname, route))

const quickEntryPages = new Set([
  ...['/', '/dashboard', '/bookkeeping', '/reports', '/tax-hub', '/me', '/more', '/journal-entries'],
])

/** Pages from which a new voucher is one tap away. */
export const hasQuickEntry = (pathname: string): boolean => quickEntryPages.has(pathname)

const phoneLabels: Readonly<Record<string, string>> = {
  工作台: '首页',
  记账中心: '账务',
  账簿报表: '报表与期末',
  税法合规: '财税',
}

/** All pages, under the names that phones have for their groups. */
export const PhoneDrawerCatalogue: readonly NavGroup[] = [
  ...SidebarNavCatalogue.map((group) => ({
    ...group,
    label: phoneLabels[group.label] ?? group.label,
    items: group.items.map(({ badge, ...item }) => item),
  })),
  { label: '系统', items: BottomNavItems },
]

/** Whole parts of the path decide: 税务中心 isn't the current entry on the tax calendar. */
export function isNavRailItemActive(url: string, pathname: string): boolean {
  const path = pathnameOf(url)
  return path === '/' ? pathname === path : isAtOrBelow(pathname, path)
}

/** What stands at the left of a tablet: the tab bar's entries and, below them, all pages. */
export function navRailGroups(context: NavContext): NavGroup[] {
  const groups = filterNavGroups(PhoneDrawerCatalogue, context)
  const common = PhoneTabBarItems.filter(({ label }) => groups.every((group) => group.label !== label))
  const isCommon = (url: string) => common.some(({ path }) => path === pathnameOf(url))
  const entry = (path: string, title: string) => ({ id: path, title, url: path, icon: pageIconFor(path) })
  const rest = groups.map((group) => {
    const hub = PhoneTabBarItems.find(({ label }) => label === group.label)
    const items = group.items.filter(({ url }) => !isCommon(url))
    return { ...group, items: hub ? [entry(hub.path, pageNameFor(hub.path) || hub.label), ...items] : items }
  })
  const first = { label: '常用', items: common.map(({ label, path }) => entry(path, label)) }
  return [first, ...rest].filter(({ items }) => items.length > 0)
}
