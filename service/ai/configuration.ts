import { inArray } from 'drizzle-orm'
import type { AIConfiguration, AITaskType, AllowedModels } from '#domain/ai/api.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import type { Settings } from '../core/settings.ts'
import { workspaces } from '../core/tables.ts'
import { aiModelChoices } from './tables.ts'

export const providerOf = ({ AI_URL }: Settings): string => (AI_URL ? new URL(AI_URL).hostname : '')

const toConfiguration = (
  settings: Settings,
  task_type: AITaskType,
  model: string,
  source: AIConfiguration['source'],
): AIConfiguration => ({ task_type, provider: providerOf(settings), model, is_active: true, source })

/** The platform's for every company: vectors of different models can't be compared. */
export const embeddingConfiguration = (settings: Settings): AIConfiguration | null =>
  settings.AI_URL && settings.AI_EMBEDDING_MODEL
    ? toConfiguration(settings, 'embedding', settings.AI_EMBEDDING_MODEL, 'global')
    : null

export const allowedModels = ({ AI_MODELS, AI_EMBEDDING_MODEL }: Settings): AllowedModels => ({
  allowed_models: AI_MODELS,
  allowed_embedding_models: AI_EMBEDDING_MODEL ? [AI_EMBEDDING_MODEL] : [],
  allow_workspace_model_override: AI_MODELS.length > 1,
})

/** The company's own choice, while it is still allowed, else the platform's. */
export async function effectiveConfiguration(
  db: Db,
  settings: Settings,
  taskType: AITaskType,
): Promise<AIConfiguration | null> {
  if (taskType === 'embedding') return embeddingConfiguration(settings)
  const [platformModel] = settings.AI_MODELS
  if (!settings.AI_URL || !platformModel) return null
  const choices = await db
    .select()
    .from(aiModelChoices)
    .where(inArray(aiModelChoices.taskType, [taskType, 'all']))
  const chosen = (choices.find((choice) => choice.taskType === taskType) ?? choices[0])?.model
  const isOwn = chosen !== undefined && settings.AI_MODELS.includes(chosen)
  return isOwn
    ? toConfiguration(settings, taskType, chosen, 'workspace')
    : toConfiguration(settings, taskType, platformModel, 'global')
}

/** What answers for the company of the transaction: nothing without a model, or once it has switched AI off. */
export async function modelOfCompany(db: Db, settings: Settings, taskType: AITaskType): Promise<string | undefined> {
  const [company] = await db.select({ isOn: workspaces.aiFeaturesEnabled }).from(workspaces)
  return company?.isOn ? (await effectiveConfiguration(db, settings, taskType))?.model : undefined
}

export async function chooseModel(
  db: Db,
  settings: Settings,
  choice: { workspaceId: string; taskType: AITaskType; model: string },
  now: Date,
): Promise<AIConfiguration> {
  const allowed = allowedModels(settings)
  if (!allowed.allow_workspace_model_override) {
    throw refuse(409, 'MODEL_OVERRIDE_LOCKED', '管理员已锁定模型选择，如需更改请联系系统管理员')
  }
  const models = choice.taskType === 'embedding' ? allowed.allowed_embedding_models : allowed.allowed_models
  if (!models.includes(choice.model)) {
    throw refuse(422, 'MODEL_NOT_ALLOWED', '该模型不在允许的范围内，请从列表中重新选择')
  }
  await db
    .insert(aiModelChoices)
    .values({ ...choice, updatedAt: now })
    .onConflictDoUpdate({
      target: [aiModelChoices.workspaceId, aiModelChoices.taskType],
      set: { model: choice.model, updatedAt: now },
    })
  return toConfiguration(settings, choice.taskType, choice.model, 'workspace')
}
