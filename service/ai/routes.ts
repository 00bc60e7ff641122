/*
 * Lets members of a company see which AI configuration applies to them and which models they may
 * choose, and choose one. The work is done by the configuration functions on the request's
 * database; overriding the model also leaves a record.
 */
import { aiConfigurationsApi } from '#domain/ai/api.ts'
import { serve } from '../core/http/serve.ts'
import { allowedModels } from './allowed-models.ts'
import { chooseModel, effectiveConfiguration } from './configuration.ts'

export const aiRoutes = serve(aiConfigurationsApi, {
  // Holds up to two entries, bookkeeping before vectors; a task without a configuration is left
  // out.
  list: async ({ db, service }) => {
    const configuration = await effectiveConfiguration(db, service.settings, 'bookkeeping')
    const ofVectors = await effectiveConfiguration(db, service.settings, 'embedding')
    return [configuration, ofVectors].filter((one) => one !== null)
  },
  effective: ({ db, service, query }) => effectiveConfiguration(db, service.settings, query.task_type),
  allowedModels: ({ db, service }) => allowedModels(db, service.settings),
  overrideModel: async ({ db, service, member, body, now, record }) => {
    // Taken from the member, not the body, so nobody chooses for another company.
    const { workspaceId } = member
    const choice = { workspaceId, taskType: body.task_type, model: body.model }
    const chosen = await chooseModel(db, service.settings, choice, now)
    record({
      action: 'update',
      entityType: 'ai_configuration',
      entityDescription: chosen.model,
      newValues: { task_type: chosen.task_type, model: chosen.model },
    })
    return chosen
  },
})
