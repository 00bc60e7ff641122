/*
 * Hands each call of the quality API to the function that answers it, with just the database,
 * clock, query, id or body it takes.
 */
import { complianceQualityApi } from '#domain/legal/knowledge/quality.ts'
import { serve } from '../../core/http/serve.ts'
import { judgeFeedback, listFeedback } from './feedback.ts'
import { knowledgeCoverage, qualitySummary } from './figures.ts'
import { reviewGaps } from './gaps.ts'

export const qualityRoutes = serve(complianceQualityApi, {
  summary: ({ db, now }) => qualitySummary(db, now),
  feedback: ({ db, query }) => listFeedback(db, query),
  judge: ({ db, params, body }) => judgeFeedback(db, params.id, body),
  // `reviewGaps` resolves to a bare value, so it is awaited before it gets its name in the reply.
  review: async ({ db, now }) => ({ covered: await reviewGaps(db, now) }),
  coverage: ({ db, now }) => knowledgeCoverage(db, now),
})
