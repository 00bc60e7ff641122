/*
 * Answers which model does an AI task for a company and stores the company's own pick. The reading
 * functions go through lineFor: the first of its answerers is the one that counts, and an empty
 * list means that nobody does the task. chooseModel checks the pick against the allowed models,
 * writes it, and then asks effectiveConfiguration again for the provider's name.
 */
import type { AIConfiguration, AITaskType } from '#domain/ai/api.ts'
import { providerName } from '#domain/ai/providers.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import type { Settings } from '../core/settings.ts'
import { workspaces } from '../core/tables.ts'
import { allowedModels } from './allowed-models.ts'
import { lineFor } from './providers/answerers.ts'
import { aiModelChoices } from './tables.ts'

/** The company's own choice, while it is still allowed, else the platform's. */
export async function effectiveConfiguration(
  db: Db,
  settings: Settings,
  taskType: AITaskType,
): Promise<AIConfiguration | null> {
  const [first] = (await lineFor(db, settings, taskType)).answerers
  if (!first) return null
  const { model, isOwn } = first
  const source = isOwn ? 'workspace' : 'global'
  return { task_type: taskType, provider: providerName(first.provider), model, is_active: true, source }
}

/** Whether any model does this task for the company of the transaction. */
export const hasModel = async (db: Db, settings: Settings, task: AITaskType): Promise<boolean> =>
  (await lineFor(db, settings, task)).answerers.length > 0

/** The same, and the company hasn't switched AI off. */
export async function wantsModel(db: Db, settings: Settings, task: AITaskType): Promise<boolean> {
  // The select has no where clause, so it counts on db seeing a single workspace. Where no row
  // comes back, AI counts as switched off, and hasModel isn't asked at all.
  const [company] = await db.select({ isOn: workspaces.aiFeaturesEnabled }).from(workspaces)
  return company?.isOn === true && (await hasModel(db, settings, task))
}

/** The model whose vectors the platform compares; undefined where none makes any. */
export const vectorModel = async (db: Db, settings: Settings): Promise<string | undefined> =>
  (await lineFor(db, settings, 'embedding')).answerers[0]?.model

export async function chooseModel(
  db: Db,
  settings: Settings,
  choice: { workspaceId: string; taskType: AITaskType; model: string },
  now: Date,
): Promise<AIConfiguration> {
  const allowed = await allowedModels(db, settings)
  if (!allowed.allow_workspace_model_override) {
    throw refuse(409, 'MODEL_OVERRIDE_LOCKED', '管理员已锁定模型选择，如需更改请联系系统管理员')
  }
  // Embedding models have a list of their own; each other task type is checked against the general
  // one.
  const models = choice.taskType === 'embedding' ? allowed.allowed_embedding_models : allowed.allowed_models
  if (!models.includes(choice.model)) {
    throw refuse(422, 'MODEL_NOT_ALLOWED', '该模型不在允许的范围内，请从列表中重新选择')
  }
  // There is one row for each workspace and task, so a second pick overwrites the model and the
  // time of the first.
  await db
    .insert(aiModelChoices)
    .values({ ...choice, updatedAt: now })
    .onConflictDoUpdate({
      target: [aiModelChoices.workspaceId, aiModelChoices.taskType],
      set: { model: choice.model, updatedAt: now },
    })
  // Read after the write, so that the line is looked up with the new choice in place. The provider
  // is empty when no answerer is left, while the model returned is the one just chosen.
  const effective = await effectiveConfiguration(db, settings, choice.taskType)
  return {
    task_type: choice.taskType,
    provider: effective?.provider ?? '',
    model: choice.model,
    is_active: true,
    source: 'workspace',
  }
}
