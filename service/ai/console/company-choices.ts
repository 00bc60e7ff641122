/*
 * Lists the models that companies have chosen, one page at a time, with the provider that serves
 * each task. The choices and their total are read across workspaces; the allowed models and the
 * providers are looked up afterwards and joined in memory.
 */
import { desc, eq } from 'drizzle-orm'
import { companiesPerPage, type WorkspaceAIConfiguration } from '#domain/admin/ai/configurations.ts'
import type { AITaskType } from '#domain/ai/api.ts'
import { acrossWorkspaces, type Db } from '../../core/database/database.ts'
import type { Settings } from '../../core/settings.ts'
import { workspaces } from '../../core/tables.ts'
import { allowedModels, isAllowed } from '../allowed-models.ts'
import { lineFor } from '../providers/answerers.ts'
import { aiModelChoices } from '../tables.ts'

/** The newest first. */
export async function choicesOfCompanies(
  db: Db,
  settings: Settings,
  page: number,
): Promise<{ data: WorkspaceAIConfiguration[]; total: number }> {
  // Pages count from 1, so page 3 skips two pages of rows. The workspace id as second sort key
  // gives choices of the same moment from different workspaces a fixed order from page to page.
  // The total counts the choices of all pages.
  const [choices, total] = await acrossWorkspaces(db, async () => [
    await db
      .select({ choice: aiModelChoices, name: workspaces.name })
      .from(aiModelChoices)
      .innerJoin(workspaces, eq(workspaces.id, aiModelChoices.workspaceId))
      .orderBy(desc(aiModelChoices.updatedAt), desc(aiModelChoices.workspaceId))
      .limit(companiesPerPage)
      .offset((page - 1) * companiesPerPage),
    await db.$count(aiModelChoices),
  ])
  const allowed = await allowedModels(db, settings)
  const providers = new Map<AITaskType, string>()
  for (const { choice } of choices) {
    // One lookup for each task type, not for each row. An empty provider is stored as well, so a
    // task without an answerer isn't looked up again.
    if (providers.has(choice.taskType)) continue
    const [first] = (await lineFor(db, settings, choice.taskType)).answerers
    providers.set(choice.taskType, first?.provider ?? '')
  }
  // Workspace and task together identify a choice and so make up its id. A choice whose model is
  // no longer allowed stays in the list, as inactive.
  return {
    data: choices.map(({ choice, name }) => ({
      id: `${choice.workspaceId} ${choice.taskType}`,
      task_type: choice.taskType,
      provider: providers.get(choice.taskType) ?? '',
      model: choice.model,
      is_active: isAllowed(allowed, choice.model),
      workspace_name: name,
    })),
    total,
  }
}
