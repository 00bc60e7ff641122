import { accountIndex } from './account/page-index.ts'
import type { AgentPages } from './agent/page/page-catalogue.ts'
import { agentIndex } from './agent/page-index.ts'
import { auditIndex } from './audit/page-index.ts'
import { bankingIndex } from './banking/page-index.ts'
import { bookkeepingIndex } from './bookkeeping/page-index.ts'
import { expensesIndex } from './expenses/page-index.ts'
import { governanceIndex } from './governance/page-index.ts'
import { homeIndex } from './home/page-index.ts'
import { inventoryIndex } from './inventory/page-index.ts'
import type { JurisdictionCode } from './jurisdictions/index.ts'
import { ledgersIndex } from './ledgers/page-index.ts'
import { legalIndex } from './legal/page-index.ts'
import type { PagePath } from './pages.ts'
import { payrollIndex } from './payroll/page-index.ts'
import { periodEndIndex } from './period-end/page-index.ts'
import { phoneIndex } from './phone/page-index.ts'
import { siteIndex } from './site/page-index.ts'
import { taxIndex } from './tax/page-index.ts'

export interface PageShortcut {
  /** Its place among the shortcuts of all areas: what people need most comes first. */
  rank: number
  id: string
  title: string
  subtitle: string
  path: PagePath | '/help'
  keywords: readonly string[]
  jurisdictions?: readonly JurisdictionCode[]
  /** Offered only to workspaces with cross-border, Hong Kong or Macau business. */
  integratedBusiness?: boolean
}

/** How the search and the agent know the pages of an area. It loads with them, not with the shell. */
export interface PageIndex {
  shortcuts?: readonly PageShortcut[]
  agent?: AgentPages
}

/** Each area has its own index; a new area is named here. */
export const indexes: readonly PageIndex[] = [
  accountIndex,
  agentIndex,
  auditIndex,
  bankingIndex,
  bookkeepingIndex,
  expensesIndex,
  governanceIndex,
  homeIndex,
  inventoryIndex,
  ledgersIndex,
  legalIndex,
  payrollIndex,
  periodEndIndex,
  phoneIndex,
  siteIndex,
  taxIndex,
]

export const PageShortcutCatalogue: readonly PageShortcut[] = indexes
  .flatMap(({ shortcuts = [] }) => shortcuts)
  .sort((one, other) => one.rank - other.rank)
