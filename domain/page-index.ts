/*
 * Gathers the indexes of all areas into one list and derives from it a single catalogue of
 * shortcuts, sorted by rank. Both are built once, when the module loads. An index that isn't in
 * the list adds nothing to the catalogue.
 */
import { accountIndex } from './account/page-index.ts'
import { agentIndex } from './agent/page-index.ts'
import { auditIndex } from './audit/page-index.ts'
import { bankingIndex } from './banking/page-index.ts'
import { bookkeepingIndex } from './bookkeeping/page-index.ts'
import { expensesIndex } from './expenses/page-index.ts'
import { governanceIndex } from './governance/page-index.ts'
import { homeIndex } from './home/page-index.ts'
import { inventoryIndex } from './inventory/page-index.ts'
import { ledgersIndex } from './ledgers/page-index.ts'
import { legalIndex } from './legal/page-index.ts'
import type { PageIndex, PageShortcut } from './page-index-type.ts'
import { payrollIndex } from './payroll/page-index.ts'
import { periodEndIndex } from './period-end/page-index.ts'
import { phoneIndex } from './phone/page-index.ts'
import { siteIndex } from './site/page-index.ts'
import { taxIndex } from './tax/page-index.ts'
import { workspacesIndex } from './workspaces/page-index.ts'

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
  workspacesIndex,
]

/**
 * `flatMap` makes a new array, so sorting in place leaves the areas' own lists as they are.
 * Shortcuts of equal rank keep the order of `indexes`, because the sort is stable.
 */
export const PageShortcutCatalogue: readonly PageShortcut[] = indexes
  .flatMap(({ shortcuts = [] }) => shortcuts)
  .sort((one, other) => one.rank - other.rank)
