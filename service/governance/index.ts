import { appealQueueRoutes } from './appeal-queue.ts'
import { appealRoutes } from './appeals.ts'

export const governanceRoutes = [...appealRoutes, ...appealQueueRoutes]
