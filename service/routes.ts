import { personalRoutes, signInRoutes } from './account/index.ts'
import { accountRoutes, journalEntryRoutes } from './bookkeeping/index.ts'
import type { Served } from './core/serve.ts'
import { reportRoutes } from './ledger/index.ts'
import { membershipRoutes, workspaceRoutes } from './workspaces/index.ts'

/** Everything that the service answers. */
export const routes: Served[] = [
  ...signInRoutes,
  ...personalRoutes,
  ...workspaceRoutes,
  ...membershipRoutes,
  ...accountRoutes,
  ...journalEntryRoutes,
  ...reportRoutes,
]
