/*
 * Gathers the `agent` sections of the page indexes into lookups, once when the module loads: from
 * route key to capabilities and from path to route key. Paths are sorted longest first, so a
 * reader who takes the first fit gets the closest one, such as '/a/b' before '/a'. The tab types
 * and the permitted address parameters are kept by hand; several tab types may share a route key,
 * as the three for contracts do.
 */
import { indexes } from '../../page-index.ts'
import type { PageCapabilityEntry } from '../../page-index-type.ts'

/**
 * An index without an `agent` section adds no rows.
 */
const rows = indexes.flatMap(({ agent = {} }) => Object.entries(agent))

/**
 * If two indexes use the same route key, the later one replaces the earlier here, while the paths
 * of both stay in `RouteKeyByPath`. Missing lists become empty ones, so readers needn't check for
 * them.
 */
export const PageCapabilityCatalogue: Readonly<Record<string, PageCapabilityEntry>> = Object.fromEntries(
  rows.map(([routeKey, { kind, capabilities = [], actions = [] }]) => [routeKey, { kind, capabilities, actions }]),
)

/** The first that fits counts: a path itself, or one below it. */
export const RouteKeyByPath: readonly (readonly [prefix: string, routeKey: string])[] = rows
  .flatMap(([routeKey, { paths = [] }]) => paths.map((path) => [path, routeKey] as const))
  .sort(([one], [other]) => other.length - one.length)

/** For tabs that have no address to go by. */
export const RouteKeyByTabType: Readonly<Record<string, string>> = {
  dashboard: 'dashboard',
  'calendar-todos': 'calendar_todos',
  reports: 'reports',
  ledger: 'ledger',
  accounts: 'accounts',
  'journal-entries': 'journal_entries',
  reconciliation: 'reconciliation',
  tax: 'tax',
  'expense-claims': 'expense_claims',
  inventory: 'inventory',
  'period-end': 'period_end',
  'opening-balances': 'opening_balances',
  invoice: 'invoice',
  contract: 'contract',
  'contract-review': 'contract',
  'contract-registry': 'contract',
  litigation: 'litigation',
  'tax-filing': 'tax_filing',
  'tax-calendar': 'calendar_todos',
  settings: 'settings',
  agent: 'agent',
  bookkeeping: 'journal_entries',
  vouchers: 'journal_entries',
  compliance: 'non_agent',
  'related-party-compliance': 'related_party_compliance',
  'hk-profits-tax-workpapers': 'hk_workpapers',
  'mo-complementary-tax-workpapers': 'mo_workpapers',
  'tech-achievements': 'tech_achievements',
  'audit-logs': 'audit_logs',
  'audit-snapshots': 'audit_snapshots',
  appeals: 'appeals',
  notifications: 'notifications',
  employee: 'employee_portal',
  search: 'search',
  skills: 'skill_hub',
  more: 'profile_shell',
  'tab-test': 'tab_test',
  'qr-scan': 'auth_qr',
}

/** Nothing else of an address reaches the agent. */
export const PageContextParamKeys: readonly string[] = [
  'period',
  'periodId',
  'tab',
  'from',
  'to',
  'status',
  'search',
  'category',
  'sourceType',
  'taskId',
  'accountId',
  'accountCode',
  'reportId',
  'invoiceId',
  'contractId',
  'claimId',
  'bankAccountId',
  'reconciliationRecordId',
  'entryId',
  'journalEntryId',
  'id',
  'fiscalYear',
  'periodNumber',
  'formType',
]
