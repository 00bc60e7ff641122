import { learningCasesApi } from '#domain/ai/api.ts'
import { apart, serve } from '../core/http/serve.ts'
import { embedCases } from './embed-cases.ts'

export const learningRoutes = serve(learningCasesApi, {
  generateEmbeddings: apart(({ service, member, transact }) =>
    embedCases(service.settings, member.workspaceId, transact),
  ),
})
