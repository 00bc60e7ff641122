import { fitsPattern, parentPathOf } from '../paths.ts'

/* What the header of a phone or tablet says, page by page. The menus are in `navigation.ts`. */

/** Pages of the tab bar, and those that menus lead to: they have the bar in place of a way back. */
export const PhoneRootPaths: ReadonlySet<string> = new Set([
  ...['/', '/dashboard', '/calendar-todos', '/agent', '/bookkeeping', '/tax-hub', '/more', '/me', '/audit-snapshots'],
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

/** A fixed page, wherever somebody came from; undefined where the tab bar stands. */
export function phoneBackOf(pathname: string): string | undefined {
  if (PhoneRootPaths.has(pathname)) return undefined
  if (pathname.startsWith('/settings/')) return '/settings'
  return backs[pathname] ?? parentPathOf(pathname)
}

const splitPages = ['/journal-entries/detail', '/invoices/detail', '/invoices/:id']
const besideNoList = ['/invoices/new', '/invoices/statistics', '/invoices/reconciliation']

/** On a tablet these records stand beside their list, and the page is still the list's. */
export const listBeside = (pathname: string): string =>
  !besideNoList.includes(pathname) && splitPages.some((path) => fitsPattern(path, pathname))
    ? parentPathOf(pathname)
    : pathname
