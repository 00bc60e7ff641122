/*
 * Reads and saves which models workspaces may use and whether they may choose for themselves. A
 * save takes a hold, reads the present state, fills the gaps of the body from it, compares it with
 * what the operator had seen, and then writes and logs the change.
 */
import { allowedModelsApi } from '#domain/admin/ai/configurations.ts'
import { saveSystemSetting } from '../../core/access/system-settings.ts'
import { changedValues, logAct } from '../../core/audit/audit.ts'
import { hold } from '../../core/hold.ts'
import { serve } from '../../core/http/serve.ts'
import { checkSeen } from '../../core/seen.ts'
import { allowedModels } from '../allowed-models.ts'

export const allowedModelRoutes = serve(allowedModelsApi, {
  read: ({ db, service }) => allowedModels(db, service.settings),
  save: async ({ db, service, body, now }) => {
    // Must come before the reading: otherwise two saves could start from the same state and the
    // later one would undo the earlier.
    await hold(db, 'allowed models')
    const before = await allowedModels(db, service.settings)
    // An absent optional field keeps its stored value. An explicit false or an empty list is kept
    // as typed, as ?? gives way only to null and undefined.
    const after = {
      allowed_models: body.allowed_models,
      allowed_embedding_models: body.allowed_embedding_models ?? before.allowed_embedding_models,
      allow_workspace_model_override: body.allow_workspace_model_override ?? before.allow_workspace_model_override,
    }
    checkSeen('模型选择', body.seen, before, after)
    await saveSystemSetting(db, 'ai_allowed_models', after, now)
    await logAct(db, {
      action: 'update',
      entityType: 'ai_configuration',
      entityDescription: '允许工作区使用的模型',
      ...changedValues(before, after),
    })
    return after
  },
})
