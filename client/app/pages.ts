import { accountOpenPages } from '#client/features/account/pages.ts'
import { adminScreens } from '#client/features/admin/pages.ts'
import { agentScreens } from '#client/features/agent/pages.ts'
import { auditScreens } from '#client/features/audit/pages.ts'
import { bankingScreens } from '#client/features/banking/pages.ts'
import { bookkeepingScreens } from '#client/features/bookkeeping/pages.ts'
import { expensesScreens } from '#client/features/expenses/pages.ts'
import { governanceScreens } from '#client/features/governance/pages.ts'
import { homeScreens } from '#client/features/home/pages.ts'
import { inquiriesConsoleScreens, inquiriesOpenPages } from '#client/features/inquiries/pages.ts'
import { inventoryScreens } from '#client/features/inventory/pages.ts'
import { ledgersScreens } from '#client/features/ledgers/pages.ts'
import { legalScreens } from '#client/features/legal/pages.ts'
import { payrollScreens } from '#client/features/payroll/pages.ts'
import { periodEndScreens } from '#client/features/period-end/pages.ts'
import { phoneScreens } from '#client/features/phone/pages.ts'
import { siteOpenPages } from '#client/features/site/pages.ts'
import { taxScreens } from '#client/features/tax/pages.ts'
import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { LoadablePage, Screens } from '#client/shell/pages.ts'
import type { ConsolePath } from '#domain/admin/pages.ts'
import type { Pages } from '#domain/pages.ts'

/*
 * What each path shows. A page that isn't here doesn't exist: no menu, search or address leads to it.
 */

/** Open to everyone. */
export const publicPages: Partial<Record<`/${string}`, LoadablePage>> = {
  ...accountOpenPages,
  ...siteOpenPages,
  ...inquiriesOpenPages,
}

export const openPageAt = (pathname: string): LoadablePage | undefined =>
  publicPages[pathname.replace(/(.)\/$/, '$1') as `/${string}`]

/** One list, whose sections belong to several areas; phones have a menu and a screen for each. */
const settings = lazyPage(() => import('./settings/settings-page.tsx'))
const accountSettings = {
  ...settings,
  phone: phoneScreen(() => import('#client/features/account/phone/mobile-account-settings.tsx'), {
    isComplete: (pathname) => /\/(profile|notifications|data-privacy)$/.test(pathname),
  }),
}
const workspaceSettings = {
  ...settings,
  phone: phoneScreen(() => import('./settings/mobile-workspace-settings.tsx'), {
    // From the first of its sections the page leads to those that phones don't list.
    isComplete: (pathname) => !/workspace(\/general)?$/.test(pathname),
  }),
}

const settingsScreens = {
  '/settings': {
    ...settings,
    phone: phoneScreen(() => import('./settings/mobile-settings.tsx'), {
      understands: ['tab=appearance', 'tab=members'],
      isMenu: true,
    }),
  },
  '/settings/account': accountSettings,
  '/settings/account/:tab': accountSettings,
  '/settings/workspace': workspaceSettings,
  '/settings/workspace/:tab': workspaceSettings,
}

/** The pages that open as tabs, for people who work in a company. */
export const workspacePages: Screens<Pages> = {
  ...agentScreens,
  ...auditScreens,
  ...bankingScreens,
  ...bookkeepingScreens,
  ...expensesScreens,
  ...governanceScreens,
  ...homeScreens,
  ...inventoryScreens,
  ...ledgersScreens,
  ...legalScreens,
  ...payrollScreens,
  ...periodEndScreens,
  ...phoneScreens,
  ...taxScreens,
  ...settingsScreens,
}

/** The operators' console; it is there as soon as it has a page. */
export const consolePages: Partial<Record<ConsolePath, LoadablePage>> = { ...adminScreens, ...inquiriesConsoleScreens }
