/*
 * Gathers the fourteen module records into one ordered list, in which config.ts looks up labels
 * and icons by id; a new module has to be added here as well.
 */
import type { DemoModule } from '../records.ts'
import { ai, dashboard, invoiceLedger, journal, ledger, period, reconciliation, reports } from './books-modules.ts'
import { account, expenseClaims, legal, payroll, settings, taxCentre } from './company-modules.ts'

export const MainDemoModules: readonly DemoModule[] = [
  dashboard,
  ai,
  journal,
  invoiceLedger,
  reconciliation,
  ledger,
  reports,
  period,
  taxCentre,
  legal,
  payroll,
  expenseClaims,
  settings,
  account,
]
