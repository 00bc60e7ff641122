import type { Served } from '../../core/http/serve.ts'
import { accountRoutes } from './accounts.ts'
import { allowedModelRoutes } from './allowed.ts'
import { configurationRoutes } from './configurations.ts'
import { chainRoutes } from './failover-chain.ts'
import { figureRoutes } from './figures.ts'
import { promptModuleRoutes } from './prompt-modules.ts'

/** How operators set up who answers, and see how it goes. */
export const aiConsoleRoutes: Served[] = [
  ...configurationRoutes,
  ...chainRoutes,
  ...accountRoutes,
  ...allowedModelRoutes,
  ...figureRoutes,
  ...promptModuleRoutes,
]
