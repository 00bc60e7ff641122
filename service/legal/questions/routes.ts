/*
 * Serves the knowledge entries, the applicable policies and the feedback on answers. The two lists
 * first work out which company is asking, as of now, since that decides what it may see; feedback
 * depends on the user instead.
 */
import { and, eq, sql } from 'drizzle-orm'
import { complianceApi } from '#domain/legal/questions/api.ts'
import { agentMessages } from '../../agent/tables.ts'
import { type CallOf, serve } from '../../core/http/serve.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { answerRecords } from '../tables.ts'
import { asAsked, askingCompany } from './company.ts'
import { readKnowledge } from './knowledge.ts'
import { applicablePolicies } from './policies.ts'
import { withoutNames } from './record.ts'
import { wordsOf } from './words.ts'

export const questionRoutes = serve(complianceApi, {
  items: async ({ db, query: { category, q = '' }, now }) =>
    readKnowledge(db, asAsked(await askingCompany(db, now), q), { category, text: q }),
  policies: async ({ db, query: { q, ...query }, now }) =>
    applicablePolicies(db, await askingCompany(db, now), { ...query, words: wordsOf(q) }),
  feedback: keepFeedback,
})

/** Whose answer it was, only the conversation knows. */
async function keepFeedback({ db, user, params, body }: CallOf<typeof complianceApi.feedback>) {
  const id = existingId(params.id, '回答')
  const isOwn = and(eq(agentMessages.userId, user.id), sql`${agentMessages.fields} ->> 'diagnostic_id' = ${id}`)
  // Somebody else's answer is reported just like a missing one, and nothing has been written yet.
  if ((await db.$count(agentMessages, isOwn)) === 0) throw notFound('回答')
  const { user_feedback: userFeedback, issue_type: issueType = null, comment } = body
  // Names are taken out before the comment is stored, not when it is read.
  const feedbackComment = comment ? await withoutNames(db, comment) : null
  const feedbackStatus = userFeedback === 'not_helpful' ? 'open' : null
  // All four columns are overwritten, so feedback sent again without a comment or issue type
  // clears the earlier ones.
  await db
    .update(answerRecords)
    .set({ userFeedback, issueType, feedbackComment, feedbackStatus })
    .where(eq(answerRecords.id, id))
  return { recorded: true as const }
}
