import { isUsSite } from '#client/core/sites.ts'
import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import type { ConsolePath } from '#domain/admin/pages.ts'
import type { PagePath } from '#domain/pages.ts'

/*
 * What each path shows. A page that isn't here doesn't exist: no menu, search or address leads to it.
 */

/** Open to everyone: the end of a session leaves people here with what they typed. */
export const publicPages: Partial<Record<`/${string}`, LoadablePage>> = {
  '/auth': lazyPage(() =>
    isUsSite()
      ? import('#client/features/account/us/us-tax-auth-page.tsx')
      : import('#client/features/account/sign-in-page.tsx'),
  ),
  '/register': lazyPage(() =>
    isUsSite()
      ? import('#client/features/account/us/us-tax-register-page.tsx')
      : import('#client/features/account/register-page.tsx'),
  ),
  '/forgot-password': lazyPage(() => import('#client/features/account/forgot-password-page.tsx')),
  '/reset-password': lazyPage(() => import('#client/features/account/reset-password-page.tsx')),
  '/join': lazyPage(() => import('#client/features/account/join-page.tsx')),
  '/oauth/authorize': lazyPage(() => import('#client/features/account/tools/local-oauth-authorize-page.tsx')),
  '/auth/zuzezu/callback': lazyPage(() => import('#client/features/account/zuzezu-callback-page.tsx')),
}

export const usTaxIntake = lazyPage(() => import('#client/features/tax/us/us-tax-intake-page.tsx'))

export const workspaceChoice = lazyPage(() => import('#client/features/workspaces/select-page.tsx'))

const vouchers = lazyPage(() => import('#client/features/bookkeeping/voucher-list-page.tsx'))

const invoices = lazyPage(() => import('#client/features/banking/invoices/invoices-page.tsx'))

const expenseClaims = lazyPage(() => import('#client/features/expenses/expense-claims-page.tsx'))

const customLedgers = lazyPage(() => import('#client/features/ledgers/custom/views-page.tsx'))
const customLedgerBuilder = lazyPage(() => import('#client/features/ledgers/custom/builder-page.tsx'))

const calendar = lazyPage(() => import('#client/features/tax/calendar/calendar-todos.tsx'))
const taxCenter = lazyPage(() => import('#client/features/tax/center/tax-center-page.tsx'))
const taxTool = lazyPage(() => import('#client/features/tax/jurisdiction-tax-route.tsx'))

const accountSettings = lazyPage(() => import('#client/features/account/settings/account-settings-page.tsx'))
const workspaceSettings = lazyPage(() => import('./workspace-settings-page.tsx'))

/** The pages that open as tabs, for people who work in a company. */
export const workspacePages: Partial<Record<PagePath, LoadablePage>> = {
  '/journal-entries': vouchers,
  '/journal-entries/detail': vouchers,
  '/journal-entries/new': lazyPage(() => import('#client/features/bookkeeping/entry/new-voucher-page.tsx')),
  '/accounts': lazyPage(() => import('#client/features/bookkeeping/accounts/accounts-page.tsx')),
  '/opening-balances': lazyPage(() => import('#client/features/bookkeeping/opening/opening-balances-page.tsx')),
  '/invoices': invoices,
  '/invoices/detail': invoices,
  '/invoices/new': lazyPage(() => import('#client/features/banking/invoices/new-invoice-page.tsx')),
  '/invoices/:id': lazyPage(() => import('#client/features/banking/invoices/invoice-page.tsx')),
  '/invoices/statistics': lazyPage(() => import('#client/features/banking/invoices/statistics-page.tsx')),
  '/inventory': lazyPage(() => import('#client/features/inventory/inventory-page.tsx')),
  '/ledger': lazyPage(() => import('#client/features/ledgers/ledger-page.tsx')),
  '/cash-journal': lazyPage(() => import('#client/features/ledgers/cash-journal-page.tsx')),
  '/bank-journal': lazyPage(() => import('#client/features/ledgers/bank-journal-page.tsx')),
  '/trial-balance': lazyPage(() => import('#client/features/ledgers/trial-balance-page.tsx')),
  '/multi-column-ledger': lazyPage(() => import('#client/features/ledgers/multi-column-ledger-page.tsx')),
  '/auxiliary-ledger': lazyPage(() => import('#client/features/ledgers/auxiliary-ledger-page.tsx')),
  '/reports': lazyPage(() => import('#client/features/ledgers/reports/reports-page.tsx')),
  '/reconciliation': lazyPage(() => import('#client/features/banking/reconciliation-page.tsx')),
  '/invoices/reconciliation': lazyPage(
    () => import('#client/features/banking/settlement/invoice-reconciliation-page.tsx'),
  ),
  '/reconciliation-reports': lazyPage(
    () => import('#client/features/banking/settlement/reconciliation-reports-page.tsx'),
  ),
  '/finance-checks': lazyPage(() => import('#client/features/period-end/checks/finance-checks-page.tsx')),
  '/period-end': lazyPage(() => import('#client/features/period-end/period-end-page.tsx')),
  '/expense-claims': expenseClaims,
  '/expense-claims/create': expenseClaims,
  '/expense-claims/detail': expenseClaims,
  '/payroll': lazyPage(() => import('#client/features/payroll/payroll-page.tsx')),
  '/tax': taxCenter,
  '/tax-hub': taxCenter,
  '/tax-calculator': taxTool,
  '/tax-filing-forms': taxTool,
  '/tax-advanced': taxTool,
  '/calendar-todos': calendar,
  '/tax-calendar': calendar,
  '/hk-profits-tax-workpapers': lazyPage(
    () => import('#client/features/tax/workpapers/hk-profits-tax-workpapers-page.tsx'),
  ),
  '/mo-complementary-tax-workpapers': lazyPage(
    () => import('#client/features/tax/workpapers/mo-complementary-tax-workpapers-page.tsx'),
  ),
  '/related-party-compliance': lazyPage(
    () => import('#client/features/tax/related-parties/related-party-compliance-page.tsx'),
  ),
  '/custom-ledgers': customLedgers,
  '/custom-ledgers/:id': customLedgers,
  '/custom-ledgers/new': customLedgerBuilder,
  '/custom-ledgers/:id/edit': customLedgerBuilder,
  '/audit-logs': lazyPage(() => import('#client/features/audit/audit-logs-page.tsx')),
  '/audit-snapshots': lazyPage(() => import('#client/features/audit/audit-snapshots-page.tsx')),

  '/settings': lazyPage(() => import('#client/features/account/settings/settings-hub-page.tsx')),
  '/settings/account': accountSettings,
  '/settings/account/:tab': accountSettings,
  '/settings/workspace': workspaceSettings,
  '/settings/workspace/:tab': workspaceSettings,
  '/tech-achievements': lazyPage(() => import('#client/features/payroll/achievements/tech-achievements-page.tsx')),
  '/settings/tax-deductions': lazyPage(
    () => import('#client/features/payroll/deductions/tax-deduction-settings-page.tsx'),
  ),
  '/settings/tax-calendar': lazyPage(() => import('#client/features/tax/calendar/tax-calendar-settings-page.tsx')),
}

/** The operators' console; it is there as soon as it has a page. */
export const consolePages: Partial<Record<ConsolePath, LoadablePage>> = {}
