import { complianceQuestions } from './compliance.ts'
import './review/baseline.ts'
import { contractReview } from './review/chat-module.ts'

export { reviewContract } from './review/jobs.ts'
export { contractReviewRoutes } from './review/routes.ts'

export const legalModules = [complianceQuestions, contractReview]
