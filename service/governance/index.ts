/*
 * Joins the members' and operators' appeal routes into one list.
 */
import { appealQueueRoutes } from './appeal-queue.ts'
import { appealRoutes } from './appeals.ts'

export { appealTools } from './tools.ts'

export const governanceRoutes = [...appealRoutes, ...appealQueueRoutes]
