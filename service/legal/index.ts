import { complianceQuestions } from './compliance.ts'
import { contractReview } from './contract-review.ts'
import type { Companions } from './contracts/read-contracts.ts'
import { contractRoutes } from './contracts/routes.ts'
import { contractTools } from './contracts/tools.ts'
import { intakeRoutes } from './intake/routes.ts'

export { contractSearch } from './contracts/search.ts'
export { readBatch } from './intake/batches.ts'

export const legalModules = [complianceQuestions, contractReview]

const companions: Companions = {
  obligationsOf: async () => [],
  progressOf: async () => new Map(),
  baselinesOf: async () => new Map(),
}
export const contractLedger = {
  routes: [...contractRoutes(companions), ...intakeRoutes],
  tools: contractTools(companions),
}
