/*
 * Tells which models a company may choose, from the saved system setting or else from the server's
 * settings, and checks one model against that.
 */
import type { AllowedModels } from '#domain/ai/api.ts'
import { readSystemSettings } from '../core/access/system-settings.ts'
import type { Db } from '../core/database/database.ts'
import type { Settings } from '../core/settings.ts'

/** What companies may choose from: what the console says, else all that the server's own settings name. */
export async function allowedModels(
  db: Db,
  { AI_MODELS, AI_EMBEDDING_MODEL }: Pick<Settings, 'AI_MODELS' | 'AI_EMBEDDING_MODEL'>,
): Promise<AllowedModels> {
  const { ai_allowed_models: saved } = await readSystemSettings(db, 'ai_allowed_models')
  // A saved value replaces the fallback as a whole; the two are not merged.
  if (saved) return saved as AllowedModels
  return {
    allowed_models: AI_MODELS,
    allowed_embedding_models: AI_EMBEDDING_MODEL ? [AI_EMBEDDING_MODEL] : [],
    allow_workspace_model_override: AI_MODELS.length > 1,
  }
}

/**
 * The switch comes first: where the fallback names a single model, choosing is off and even that
 * model gives false.
 */
export const isAllowed = (allowed: AllowedModels, model: string): boolean =>
  allowed.allow_workspace_model_override && allowed.allowed_models.includes(model)
