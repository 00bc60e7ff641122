import { complianceQuestions } from './compliance.ts'
import { contractReview } from './contract-review.ts'

export const legalModules = [complianceQuestions, contractReview]
export { letterRoutes } from './letters/routes.ts'
export { templateRoutes } from './templates/routes.ts'
