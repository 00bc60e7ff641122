import { personalRoutes, signInRoutes } from './account/index.ts'
import { adminRoutes } from './admin/index.ts'
import { aiRoutes } from './ai/index.ts'
import { bankingRoutes } from './banking/index.ts'
import { accountRoutes, accountSearch, journalEntryRoutes, voucherSearch } from './bookkeeping/index.ts'
import { fileRoutes } from './core/file-routes.ts'
import type { Served } from './core/serve.ts'
import { currencyRoutes } from './currency/index.ts'
import { inventoryRoutes } from './inventory/index.ts'
import { ledgerRoutes } from './ledgers/index.ts'
import { newsRoutes } from './notifications/index.ts'
import { periodRoutes } from './period/index.ts'
import { regionRoutes } from './regions/index.ts'
import { searchRoutes } from './search/index.ts'
import { taxRoutes } from './tax/index.ts'
import { usageRoutes } from './usage/index.ts'
import { companyRoutes } from './workspaces/index.ts'

/** Everything that the service answers. */
export const routes: Served[] = [
  ...signInRoutes,
  ...personalRoutes,
  ...fileRoutes,
  ...companyRoutes,
  ...regionRoutes,
  ...taxRoutes,
  ...periodRoutes,
  ...currencyRoutes,
  ...aiRoutes,
  ...accountRoutes,
  ...journalEntryRoutes,
  ...bankingRoutes,
  ...ledgerRoutes,
  ...inventoryRoutes,
  ...newsRoutes,
  ...searchRoutes([accountSearch, voucherSearch]),
  ...usageRoutes,
  ...adminRoutes,
]
