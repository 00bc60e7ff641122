import { BottomNavItems, filterNavGroups, type NavContext, type NavGroup, SidebarNavCatalogue } from '../navigation.ts'
import { pageIconFor, pageTitleFor } from '../pages.ts'
import { fitsPattern, pathnameOf } from '../paths.ts'

/** An entry of the bar at a phone's lower edge. */
export interface PhoneTabBarItem {
  id: 'dashboard' | 'calendar-todos' | 'agent' | 'bookkeeping' | 'tax-hub' | 'more'
  path: string
  label: string
  /** Pages under which the entry is the current one, beside those below its own path. */
  childRoutes?: readonly string[]
}

export const PhoneTabBarItems: readonly PhoneTabBarItem[] = [
  { id: 'dashboard', path: '/dashboard', label: '工作台', childRoutes: ['/'] },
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

/** Pages of the tab bar, and those that menus lead to: they have the bar in place of a way back. */
export const PhoneRootPaths: ReadonlySet<string> = new Set([
  ...['/', '/dashboard', '/agent', '/bookkeeping', '/tax-hub', '/more', '/me', '/audit-snapshots'],
  ...['/journal-entries', '/invoices', '/expense-claims', '/tax-calendar', '/period-end', '/reconciliation'],
  ...['/reports', '/accounts', '/payroll', '/audit-logs', '/notifications', '/employee', '/settings'],
])

/** Where "返回" leads, when that isn't the path above. */
const backs: Readonly<Record<string, string>> = {
  '/qr-scan': '/more',
  '/appeals': '/more',
  '/tax': '/tax-hub',
  '/tax-calculator': '/tax-hub',
  '/tax-advanced': '/tax',
  '/tax-filing-forms': '/tax',
  '/tech-achievements': '/tax',
  '/ledger': '/reports',
  '/trial-balance': '/reports',
  '/opening-balances': '/reports',
  '/multi-column-ledger': '/ledger',
  '/auxiliary-ledger': '/ledger',
  '/cash-journal': '/bookkeeping',
  '/bank-journal': '/bookkeeping',
  '/reconciliation-reports': '/reconciliation',
}

export function parentPathOf(pathname: string): string {
  const parts = pathname.split('/').filter(Boolean)
  return `/${parts.slice(0, -1).join('/')}`
}

/** A fixed page, wherever somebody came from; undefined where the tab bar stands. */
export function phoneBackOf(pathname: string): string | undefined {
  if (PhoneRootPaths.has(pathname)) return undefined
  if (pathname.startsWith('/settings/')) return '/settings'
  return backs[pathname] ?? parentPathOf(pathname)
}

/** What a phone's screen is called where the desktop's page has another name. */
const titles: Readonly<Record<string, string>> = {
  '/journal-entries': '凭证',
  '/journal-entries/detail': '凭证详情',
  '/expense-claims/detail': '报销详情',
  '/expense-claims/create': '新建报销',
  '/audit-logs': '审计日志',
  '/payroll': '薪酬管理',
  '/ledger': '总账查询',
  '/trial-balance': '试算平衡表',
  '/multi-column-ledger': '多栏明细账',
  '/auxiliary-ledger': '辅助核算明细账',
  '/cash-journal': '现金日记账',
  '/bank-journal': '银行日记账',
  '/tax-calculator': '税务中心',
  '/tax-advanced': '高级税务',
  '/tax-filing-forms': '纳税申报表',
  '/tech-achievements': '技术成果',
  '/invoices/new': '新建发票',
  '/invoices/statistics': '发票统计',
  '/invoices/reconciliation': '发票对账',
  '/reconciliation-reports': '对账报告',
  '/appeals': '申诉中心',
}

export const phoneTitleOf = (pathname: string): string | undefined => titles[pathname]

const splitPages = ['/journal-entries/detail', '/invoices/detail', '/invoices/:id']
const besideNoList = ['/invoices/new', '/invoices/statistics', '/invoices/reconciliation']

/** On a tablet these records stand beside their list, and the page is still the list's. */
export const listBeside = (pathname: string): string =>
  !besideNoList.includes(pathname) && splitPages.some((path) => fitsPattern(path, pathname))
    ? parentPathOf(pathname)
    : pathname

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
    items: group.items.map(({ badge, ...item }) => (item.id === 'dashboard' ? { ...item, title: '工作台' } : item)),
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
    return { ...group, items: hub ? [entry(hub.path, pageTitleFor(hub.path) || hub.label), ...items] : items }
  })
  const first = { label: '常用', items: common.map(({ label, path }) => entry(path, label)) }
  return [first, ...rest].filter(({ items }) => items.length > 0)
}
