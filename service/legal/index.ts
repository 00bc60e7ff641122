import { contractReview } from './contract-review.ts'
import { complianceQuestions } from './questions/module.ts'

export const legalModules = [complianceQuestions, contractReview]
export { questionRoutes } from './questions/routes.ts'
export { embedKnowledge } from './questions/vectors.ts'
