/*
 * Puts the service together from its modules: it gathers the assistant's tools into `toolbox` and
 * the HTTP routes into `parts`, which are then joined into one list. Where one module needs
 * something of another, it is handed over here as an argument, such as the claimed invoices for
 * the reconciliation reports or `outdateEntries` for the tax rules. The order of the constants
 * matters, since `calendars` goes into both the tools and the routes, and the agent's routes are
 * built from the finished `toolbox`. A new module's routes are served only once they stand in one
 * of the parts.
 */
import { personalRoutes, signInRoutes } from './account/index.ts'
import { adminRoutes } from './admin/index.ts'
import { agentRoutes, offerMode, toolboxOf, updateGoal, workbookTools } from './agent/index.ts'
import { aiConsoleRoutes, aiRoutes } from './ai/index.ts'
import { auditRoutes, auditTools } from './audit/index.ts'
import {
  bankingRoutes,
  bankingTools,
  bankLineSearch,
  invoiceSearch,
  reconciliationReportRoutes,
} from './banking/index.ts'
import { accountRoutes, accountSearch, bookkeepingTools, voucherRoutes, voucherSearch } from './bookkeeping/index.ts'
import { fileRoutes } from './core/files/file-routes.ts'
import type { Served } from './core/http/serve.ts'
import { currencyRoutes } from './currency/index.ts'
import { dashboardRoutes, dashboardTools } from './dashboard/index.ts'
import { dimensionRoutes } from './dimensions/index.ts'
import { claimedInvoices, claimSearch, expenseClaims, expenseRoutes, expenseTools } from './expenses/index.ts'
import { tableFileRoutes } from './file-formats/index.ts'
import { appealTools, governanceRoutes } from './governance/index.ts'
import { takePart } from './happenings.ts'
import { helpCentreRoutes, helpTools } from './help/index.ts'
import { inquiryRoutes } from './inquiries/index.ts'
import { inventoryRoutes, inventoryTools } from './inventory/index.ts'
import { learningRoutes, learningTools } from './learning/index.ts'
import { ledgerRoutes, ledgerTools } from './ledgers/index.ts'
import { contractSearch, legalCalendars, legalModules, legalRoutes, legalTools, outdateEntries } from './legal/index.ts'
import { newsRoutes, notificationTools } from './notifications/index.ts'
import { payrollRoutes, payrollTools, withheldAmounts } from './payroll/index.ts'
import { closingRoutes, periodRoutes, periodTools } from './period/index.ts'
import { periodEndRoutes } from './period-end/index.ts'
import { regionRoutes } from './regions/index.ts'
import { searchRoutes } from './search/index.ts'
import {
  calendarTools,
  complianceCalendarRoutes,
  filingSource,
  incomeTaxRate,
  ownTaskSource,
  taxRoutes,
  taxRuleRoutes,
  taxTools,
} from './tax/index.ts'
import { usageRoutes } from './usage/index.ts'
import { companyRoutes } from './workspaces/index.ts'

// Runs once, when this module is first imported: after the imports above have been evaluated and
// before the toolbox and the routes are built.
takePart()

/**
 * The assistant's calendar tools and the compliance calendar's routes get this same list, so a
 * source added here reaches both. The filing source takes the withheld amounts from payroll as an
 * argument, and the legal module may bring several calendars, hence the spread.
 */
const calendars = [filingSource([withheldAmounts]), ownTaskSource, ...legalCalendars]

/** What the assistant may use, with the member's own rights, and the subjects that screens ask it about. */
export const toolbox = toolboxOf(
  [
    ...periodTools,
    ...bookkeepingTools,
    ...ledgerTools,
    ...dashboardTools,
    ...bankingTools,
    ...taxTools,
    ...calendarTools(calendars),
    ...inventoryTools,
    ...expenseTools,
    ...payrollTools,
    ...legalTools,
    ...auditTools,
    ...appealTools,
    ...notificationTools,
    ...learningTools,
    ...helpTools,
    ...workbookTools,
    updateGoal,
    offerMode,
  ],
  [...legalModules, expenseClaims],
)

/** What the service answers, in parts of a size: `walk/` has a test file for each. */
export const parts = {
  people: [...signInRoutes, ...personalRoutes, ...newsRoutes, ...helpCentreRoutes],
  companies: [
    ...fileRoutes,
    ...tableFileRoutes,
    ...companyRoutes,
    ...regionRoutes,
    ...taxRoutes,
    ...taxRuleRoutes(outdateEntries),
    ...complianceCalendarRoutes(calendars),
    ...adminRoutes,
    ...usageRoutes,
    ...governanceRoutes,
    ...inquiryRoutes,
  ],
  books: [
    ...periodRoutes,
    ...closingRoutes,
    ...currencyRoutes,
    ...dimensionRoutes,
    ...accountRoutes,
    ...voucherRoutes,
    ...ledgerRoutes,
    ...dashboardRoutes,
    ...auditRoutes,
  ],
  agent: agentRoutes(toolbox),
  payroll: payrollRoutes,
  trade: [
    ...aiRoutes,
    ...aiConsoleRoutes,
    ...learningRoutes,
    ...bankingRoutes,
    ...reconciliationReportRoutes({ incomeTaxRate, claimedInvoices }),
    ...periodEndRoutes,
    ...inventoryRoutes,
    ...expenseRoutes,
    ...legalRoutes,
    ...searchRoutes([accountSearch, voucherSearch, invoiceSearch, claimSearch, contractSearch, bankLineSearch]),
  ],
} satisfies Record<string, Served[]>

/**
 * Follows the order of the keys in `parts`, from `people` to `trade`. `flat` undoes one level
 * only, which is enough because `satisfies` makes each part a plain list of routes.
 */
export const routes: Served[] = Object.values(parts).flat()
