import { and, eq, sql } from 'drizzle-orm'
import { complianceApi, policySubmissionsApi } from '#domain/legal/questions/api.ts'
import { hitsOf } from '#domain/legal/questions/search.ts'
import { agentMessages } from '../../agent/tables.ts'
import { type CallOf, serve } from '../../core/http/serve.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { answerRecords } from '../tables.ts'
import { askingCompany } from './company.ts'
import { type KnowledgeRow, toKnowledgeItem, usableKnowledge } from './knowledge.ts'
import { applicablePolicies } from './policies.ts'
import { submitPolicy } from './submissions.ts'

const mostItems = 200

const wordsOf = (text = ''): string[] => text.toLowerCase().split(/\s+/).filter(Boolean)

/** What holds the words as they are typed, then what speaks of them in others. */
function matching(rows: readonly KnowledgeRow[], text: string): KnowledgeRow[] {
  const words = wordsOf(text)
  const holding = rows.filter(({ question, answer, legalBasis, tags }) => {
    const whole = [question, answer, legalBasis, ...tags].join('\n').toLowerCase()
    return words.every((word) => whole.includes(word))
  })
  return [...new Set([...holding, ...hitsOf(text, rows).map(({ item }) => item)])]
}

export const questionRoutes = [
  ...serve(complianceApi, {
    items: async ({ db, query, now }) => {
      const rows = await usableKnowledge(db, await askingCompany(db, now), query.category)
      const found = query.q ? matching(rows, query.q) : rows
      return { items: found.slice(0, mostItems).map(toKnowledgeItem), total: found.length }
    },
    policies: async ({ db, query: { q, ...query }, now }) =>
      applicablePolicies(db, await askingCompany(db, now), { ...query, words: wordsOf(q) }),
    feedback: keepFeedback,
  }),
  ...serve(policySubmissionsApi, {
    submit: async ({ db, user, body, now }) => ({ ticket: await submitPolicy(db, user.id, body, now) }),
  }),
]

/** Whose answer it was, only the conversation knows. */
async function keepFeedback({ db, user, params, body }: CallOf<typeof complianceApi.feedback>) {
  const id = existingId(params.id, '回答')
  const isOwn = and(eq(agentMessages.userId, user.id), sql`${agentMessages.fields} ->> 'diagnostic_id' = ${id}`)
  if ((await db.$count(agentMessages, isOwn)) === 0) throw notFound('回答')
  const { user_feedback: userFeedback, issue_type: issueType = null, comment: feedbackComment = null } = body
  await db.update(answerRecords).set({ userFeedback, issueType, feedbackComment }).where(eq(answerRecords.id, id))
  return { recorded: true as const }
}
