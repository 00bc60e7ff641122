/*
 * Serves what a company has learnt: reading it, changing the settings, disabling or redacting an
 * entry, and generating embeddings. A change is awaited before the state is read on the same `db`,
 * so the answer already shows it.
 */
import { learningCasesApi } from '#domain/ai/api.ts'
import { workspaceLearningApi } from '#domain/learning/api.ts'
import { apart, serve } from '../core/http/serve.ts'
import { embedCases } from './cases/embed-cases.ts'
import { changeLearning, stopLearnt } from './govern.ts'
import { learningState } from './state.ts'

const governingRoutes = serve(workspaceLearningApi, {
  read: ({ db, member, now }) => learningState(db, member, now),
  changeSettings: async ({ db, member, body, now }) => {
    await changeLearning(db, member.workspaceId, body)
    return learningState(db, member, now)
  },
  disable: async ({ db, member, params, now }) => {
    // The workspace stands after the spread, so the member's own wins over one in the parameters.
    await stopLearnt(db, { ...params, workspaceId: member.workspaceId, now })
    return learningState(db, member, now)
  },
  redact: async ({ db, member, params, now }) => {
    // The final `true` is all that tells this call from disabling.
    await stopLearnt(db, { ...params, workspaceId: member.workspaceId, now }, true)
    return learningState(db, member, now)
  },
})

export const learningRoutes = [
  ...governingRoutes,
  ...serve(learningCasesApi, {
    generateEmbeddings: apart(({ service, member, transact }) =>
      embedCases(service.settings, member.workspaceId, transact),
    ),
  }),
]
