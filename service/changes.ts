/*
 * Works out which cached answers of the client are outdated once certain kinds of records have
 * changed. Each family pairs an endpoint with the kinds its answer rests on; the endpoint serves
 * here only for its access rule. familiesFor walks through the table and keeps the names of
 * families that the member may ask for and that rest on at least one changed kind. Left without
 * kinds it assumes all of them, while an empty list yields no families. A kind missing from a
 * family's entry means colleagues keep seeing the old answer, so an endpoint that starts to read
 * other records needs its entry extended.
 */
import { aiConfigurationsApi } from '#domain/ai/api.ts'
import { agentAuditEventsApi, auditLogsApi } from '#domain/audit/api.ts'
import { type AuditEntityType, AuditEntityTypes } from '#domain/audit/labels.ts'
import { auditSnapshotsApi } from '#domain/audit/snapshots.ts'
import { bankAccountsApi } from '#domain/banking/accounts/api.ts'
import { voucherDocumentsApi } from '#domain/banking/api.ts'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import { bankTransactionsApi } from '#domain/banking/lines/api.ts'
import { reconciliationMatchesApi } from '#domain/banking/matching/api.ts'
import { reconciliationRecordsApi } from '#domain/banking/reconciliation/api.ts'
import { invoicePaymentsApi } from '#domain/banking/settlement/api.ts'
import { accountsApi, journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { exchangeRatesApi } from '#domain/currency/api.ts'
import { dashboardApi } from '#domain/dashboard/api.ts'
import { dimensionsApi } from '#domain/dimensions/api.ts'
import type { Endpoint } from '#domain/endpoint.ts'
import { expenseCategoriesApi, expenseClaimsApi } from '#domain/expenses/api.ts'
import { algorithmAppealsApi } from '#domain/governance/appeals.ts'
import { inventoryApi } from '#domain/inventory/api.ts'
import { workspaceLearningApi } from '#domain/learning/api.ts'
import { openingBalancesApi, reportsApi } from '#domain/ledgers/api.ts'
import { auxiliaryApi } from '#domain/ledgers/auxiliary.ts'
import { customLedgersApi } from '#domain/ledgers/custom/api.ts'
import { multiColumnApi } from '#domain/ledgers/multi-column.ts'
import { statementsApi } from '#domain/ledgers/statements/api.ts'
import { trialBalanceApi } from '#domain/ledgers/trial-balance.ts'
import { contractsApi } from '#domain/legal/contracts/api.ts'
import { evidenceApi } from '#domain/legal/duties/api.ts'
import { contractRemindersApi, legalRemindersApi } from '#domain/legal/reminders/api.ts'
import { contractReviewsApi } from '#domain/legal/review/api.ts'
import { techAchievementsApi } from '#domain/payroll/achievements/api.ts'
import { laborContractsApi } from '#domain/payroll/contracts/api.ts'
import { employeeTaxDeductionsApi, specialDeductionsApi } from '#domain/payroll/deductions/api.ts'
import { iitFilingsApi } from '#domain/payroll/filings/api.ts'
import { laborPersonsApi } from '#domain/payroll/labor-persons/api.ts'
import { incomeApis } from '#domain/payroll/registers/api.ts'
import { employeesApi } from '#domain/payroll/staff/api.ts'
import { payrollRecordsApi } from '#domain/payroll/wages/api.ts'
import { accountingPeriodsApi, closingApi } from '#domain/period/api.ts'
import { periodEndApi } from '#domain/period-end/api.ts'
import { taxAnnualReportApi } from '#domain/tax/annual/api.ts'
import { taxZonesApi } from '#domain/tax/api.ts'
import { taxCalculationsApi } from '#domain/tax/calculations/api.ts'
import { complianceCalendarApi, taxCalendarApi } from '#domain/tax/calendar/api.ts'
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import { dataTransfersApi } from '#domain/tax/data-transfers/api.ts'
import { researchExpensesApi, taxLossesApi } from '#domain/tax/deductions/api.ts'
import { controlledTransactionsApi, relatedPartiesApi } from '#domain/tax/related-parties/api.ts'
import { taxFilingFormsApi } from '#domain/tax/returns/api.ts'
import { usTaxApi } from '#domain/tax/us/api.ts'
import { hkProfitsTaxWorkpapersApi } from '#domain/tax/workpapers/api.ts'
import { workspacesApi } from '#domain/workspaces/api.ts'
import { invitationsApi, membersApi, rolesApi } from '#domain/workspaces/members.ts'
import { verificationsApi } from '#domain/workspaces/verification.ts'
import { type Member, mayAsk } from './core/access/access.ts'

/** The records that an answer rests on; who may ask for it may also hear that it has changed. */
type RestsOn = readonly [asked: Endpoint, ...kinds: AuditEntityType[]]

/**
 * What the ledgers and statements rest on. One shared kind is enough for a match: a changed
 * 'period' concerns 'trial-balance' and 'balance_sheet' through this list, but not
 * 'exchange-rates', which names a single kind of its own. The constant assertion keeps the literal
 * names; as plain strings they would no longer fit the AuditEntityType that the table demands. The
 * lists below depend on it in the same way.
 */
const vouchers = ['journal_entry', 'account', 'opening_balance', 'period'] as const
/**
 * Bank answers also change when an invoice or a voucher does, hence those two kinds beside the
 * bank's own. Accounts, opening balances and periods are left out, so closing a period doesn't
 * make 'bank-transactions' reload. 'bank-payroll-candidates' adds 'payroll_record' and 'employee'
 * itself, because it is the one bank family that also depends on wages.
 */
const bank = ['bank_account', 'bank_transaction', 'reconciliation', 'invoice', 'journal_entry'] as const
/**
 * A smaller set than the bank's, for answers that depend on invoices and on what has been paid or
 * booked for them. A changed 'bank_transaction' therefore reaches 'business-vat-invoices', whereas
 * a changed 'bank_account' or 'reconciliation' doesn't. The contract families and the tax returns
 * build on this list too, so a kind added here spreads well beyond the invoice pages.
 */
const invoices = ['invoice', 'bank_transaction', 'journal_entry'] as const
/**
 * Named by no family directly; it takes effect through the list for pay below. From there a
 * changed 'staff_income' reaches 'payroll-records' and 'iit-filings', and by way of the closing
 * list 'close-preflight' as well.
 */
const income = ['classified_income', 'staff_income', 'pension_deduction'] as const
/**
 * For answers calculated from wages, other income and the tax withheld on them. Plain lists of
 * master data don't use it: 'employees' and 'employee-tax-deductions' name just 'employee' and
 * 'tax_deduction', so a new payroll record leaves them alone. Families that also follow tax tasks,
 * such as 'iit-filings', add that kind in their own entry.
 */
const pay = ['payroll_record', 'employee', 'tax_deduction', 'iit_filing', 'journal_entry', ...income] as const
/**
 * The contract with its obligations and evidence. Reminders aren't included, so
 * 'contract-reminders' and 'compliance-calendar' add 'contract_reminder' themselves.
 * 'contract-reviews' takes only 'contract' from here and leaves the rest out: a new piece of
 * evidence doesn't make it reload, though it does reach 'contract-attachments'.
 */
const contracts = ['contract', 'contract_obligation', 'contract_evidence'] as const
/**
 * For calendars and reminders, which gather due dates from several areas. 'workspace' is among
 * them, so a change to the workspace itself makes 'tax-calendar' and 'legal-reminders' reload.
 * 'compliance-calendar' combines this list with those for pay and contracts, which makes it one of
 * the families that reload most often.
 */
const deadlines = ['tax_task', 'tax_calendar', 'tax_filing_form', 'iit_filing', 'legal_reminder', 'workspace'] as const
/**
 * Returns draw on booked figures as well as on the tax records, so the invoice kinds are spread
 * in, which makes eight in total. A changed 'tax_loss' thus reaches 'tax_filing_forms' and
 * 'rd-expense-summary' alike. The family 'tax_calculations' stays apart and rests on
 * 'tax_calculation' alone, so a new voucher doesn't touch it.
 */
const returns = ['tax_filing_form', 'tax_task', 'tax_loss', 'rd_expense', 'tax_calculation', ...invoices] as const
/**
 * The checks before closing look at nearly everything that ends up in the books. Spreading the
 * three lists repeats 'journal_entry' three times, giving 20 entries for 18 kinds. That does no
 * harm, because familiesFor asks whether some entry matches and so names a family once. Contracts
 * are not part of it: a changed 'contract' leaves 'close-preflight' and 'finance-data-quality' as
 * they are. It has to stay below the lists it spreads, since constants can't be read before they
 * are set.
 */
const closing = [...vouchers, ...bank, ...pay, 'expense_claim', 'tax_filing_form', 'tax_task'] as const

/** Every family of answers that colleagues can change, by the name under which the client keeps it. */
export const families: Readonly<Record<string, RestsOn>> = {
  accounts: [accountsApi.list, 'account'],
  'journal-entries': [journalEntriesApi.list, ...vouchers],
  'journal-entry': [journalEntriesApi.one, ...vouchers],
  'next-entry-number': [journalEntriesApi.nextNumber, 'journal_entry'],
  'journal-entry-evidence': [voucherDocumentsApi.evidence, ...invoices],
  'related-invoices': [voucherDocumentsApi.invoices, ...invoices],
  'bookkeeping-defaults': [journalEntriesApi.defaults, 'journal_entry', 'learning_case', 'workspace', 'setting'],
  'exchange-rates': [exchangeRatesApi.list, 'exchange_rate'],
  departments: [dimensionsApi.departments, 'journal_entry', 'employee'],
  projects: [dimensionsApi.projects, 'journal_entry'],
  partners: [dimensionsApi.partners, 'journal_entry', 'invoice', 'contract'],

  'account-balances': [reportsApi.accountBalances, ...vouchers],
  'general-ledger': [reportsApi.generalLedger, ...vouchers],
  'account-ledger': [reportsApi.accountLedger, ...vouchers],
  'cash-journal': [reportsApi.cashJournal, ...vouchers],
  'bank-journal': [reportsApi.bankJournal, ...vouchers],
  'auxiliary-ledger': [auxiliaryApi.ledger, ...vouchers],
  'auxiliary-summary': [auxiliaryApi.summary, ...vouchers],
  'multi-column-ledger': [multiColumnApi.ledger, ...vouchers],
  'multi-column-summary': [multiColumnApi.summary, ...vouchers],
  'custom-ledger': [customLedgersApi.preview, ...vouchers],
  'custom-ledger-views': [customLedgersApi.list, 'custom_ledger'],
  'trial-balance': [trialBalanceApi.report, ...vouchers],
  opening_balances: [openingBalancesApi.list, ...vouchers],
  opening_cash_flows: [openingBalancesApi.cashFlows, ...vouchers],
  validate_trial_balance: [openingBalancesApi.validate, ...vouchers],
  balance_sheet: [statementsApi.balanceSheet, ...vouchers],
  income_statement: [statementsApi.incomeStatement, ...vouchers],
  cash_flow_statement: [statementsApi.cashFlowStatement, ...vouchers],
  equity_changes: [statementsApi.equityChanges, ...vouchers],
  financial_ratios: [statementsApi.ratios, ...vouchers],
  statement_line_trace: [statementsApi.lineTrace, ...vouchers],

  accounting_periods: [accountingPeriodsApi.list, 'period', 'journal_entry'],
  current_open_period: [accountingPeriodsApi.list, 'period'],
  'close-preflight': [closingApi.preflight, ...closing],
  'finance-data-quality': [periodEndApi.quality, ...closing],

  'bank-accounts': [bankAccountsApi.list, ...bank],
  'bank-transactions': [bankTransactionsApi.list, ...bank],
  'bank-transaction': [bankTransactionsApi.one, ...bank],
  'bank-payroll-candidates': [bankTransactionsApi.payrollCandidates, ...bank, 'payroll_record', 'employee'],
  'reconciliation-matches': [reconciliationMatchesApi.candidates, ...bank],
  'reconciliation-statement': [reconciliationRecordsApi.statement, ...bank],
  'reconciliation-records': [reconciliationRecordsApi.list, ...bank],
  'reconciliation-details': [reconciliationRecordsApi.one, ...bank],
  'business-vat-invoices': [businessVatInvoicesApi.list, ...invoices],
  'business-vat-invoice': [businessVatInvoicesApi.one, ...invoices],
  'business-vat-invoice-statistics': [businessVatInvoicesApi.statistics, ...invoices],
  'invoice-payments': [invoicePaymentsApi.list, ...bank],

  'expense-claims': [expenseClaimsApi.list, 'expense_claim', 'journal_entry'],
  'expense-claim': [expenseClaimsApi.one, 'expense_claim', 'journal_entry'],
  'expense-categories': [expenseCategoriesApi.list, 'expense_category'],
  'inventory-overview': [inventoryApi.overview, 'inventory_receipt', 'inventory_shipment', 'journal_entry'],
  'inventory-orders': [inventoryApi.orders, 'inventory_receipt', 'inventory_shipment'],

  employees: [employeesApi.list, 'employee', 'tax_deduction'],
  'payroll-records': [payrollRecordsApi.list, ...pay],
  'withheld-income': [incomeApis.labor_fee.list, ...pay],
  'deductions-in-force': [employeeTaxDeductionsApi.inForce, ...pay],
  'employee-tax-deductions': [employeeTaxDeductionsApi.list, 'tax_deduction', 'employee'],
  'special-deductions': [specialDeductionsApi.list, 'tax_deduction', 'employee'],
  'iit-filings': [iitFilingsApi.list, ...pay, 'tax_task'],
  'labor-persons': [laborPersonsApi.list, 'labor_person'],
  'labor-contracts': [laborContractsApi.list, 'labor_contract', 'employee'],
  'tech-achievements': [techAchievementsApi.list, 'tech_achievement'],

  'tax-calendar': [taxCalendarApi.tasks, ...deadlines],
  'tax-calendar-configs': [taxCalendarApi.configs, ...deadlines],
  'compliance-calendar': [complianceCalendarApi.events, ...deadlines, ...pay, ...contracts, 'contract_reminder'],
  'tax-compliance-dashboard': [dashboardApi.compliance, ...deadlines, ...vouchers, 'invoice'],
  tax_filing_forms: [taxFilingFormsApi.list, ...returns],
  tax_filing_form_deals: [taxFilingFormsApi.deals, ...returns],
  tax_calculations: [taxCalculationsApi.list, 'tax_calculation'],
  'tax-data-extraction': [taxCalculationsApi.incomeBasis, ...vouchers, ...returns],
  'tax-annual-report': [taxAnnualReportApi.one, ...vouchers, ...returns, ...pay],
  'tax-loss-carryforward': [taxLossesApi.list, ...returns],
  'rd-expense-deductions': [researchExpensesApi.list, ...returns],
  'rd-expense-summary': [researchExpensesApi.summary, ...returns],
  'tax-zones': [taxZonesApi.list, 'tax_zone'],
  'tax-workpapers': [hkProfitsTaxWorkpapersApi.list, 'tax_workpaper'],
  'tax-correction-tasks': [taxCorrectionsApi.list, 'tax_correction_task'],
  'tax-correction-events': [taxCorrectionsApi.events, 'tax_correction_task'],
  'us-tax-profile': [usTaxApi.profile, 'us_tax_profile', 'controlled_transaction'],
  'related-parties': [relatedPartiesApi.list, 'related_party', 'party_link', 'balance_statement'],
  'controlled-transactions': [controlledTransactionsApi.list, 'controlled_transaction'],
  'data-transfers': [dataTransfersApi.list, 'data_transfer'],

  contracts: [contractsApi.list, ...contracts, ...invoices],
  contract: [contractsApi.one, ...contracts, ...invoices],
  'contract-attachments': [contractsApi.attachments, ...contracts],
  'contract-evidence-candidates': [evidenceApi.candidates, ...contracts, ...invoices],
  'contract-reminders': [contractRemindersApi.list, 'contract_reminder', ...contracts],
  'legal-reminders': [legalRemindersApi.list, ...deadlines, 'demand_letter', ...contracts],
  'contract-reviews': [contractReviewsApi.list, 'contract_review', 'contract'],
  'contract-review': [contractReviewsApi.one, 'contract_review', 'contract'],

  'dashboard-kpis': [dashboardApi.kpis, ...vouchers, ...bank, 'expense_claim'],
  'daily-trend': [dashboardApi.days, ...vouchers],
  'revenue-status': [dashboardApi.revenueStatus, ...vouchers, 'invoice', 'setting'],

  workspaces: [workspacesApi.list, 'workspace', 'setting', 'tax_location', 'workspace_verification'],
  'workspace-verification': [verificationsApi.status, 'workspace_verification'],
  'workspace-members': [membersApi.list, 'workspace_member', 'workspace_role', 'invitation'],
  'workspace-invitations': [invitationsApi.pending, 'invitation', 'workspace_member'],
  'workspace-roles': [rolesApi.catalogue, 'workspace_role'],
  'workspace-learning': [workspaceLearningApi.read, 'learning_case', 'workspace', 'setting'],
  'ai-configurations': [aiConfigurationsApi.list, 'ai_configuration'],
  appeals: [algorithmAppealsApi.list, 'algorithm_appeal'],
  audit_logs: [auditLogsApi.list, ...AuditEntityTypes],
  agent_audit_events: [agentAuditEventsApi.list, ...AuditEntityTypes],
  audit_snapshots: [auditSnapshotsApi.list, 'audit_snapshot'],
}

/** The families that changes of these kinds concern, or any, and of which somebody may hear. */
export const familiesFor = (member: Member, kinds: readonly AuditEntityType[] = AuditEntityTypes): string[] =>
  Object.entries(families)
    .filter(([, [{ access }, ...restsOn]]) => mayAsk(member, access) && restsOn.some((kind) => kinds.includes(kind)))
    .map(([family]) => family)
