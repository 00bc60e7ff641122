/*
 * Lets operators keep the prompt modules whose content is added to the instructions of a question.
 * Listing is done here; creating, changing and removing go through one shared helper, which is
 * told the fields, the name for messages and what to log.
 */
import { asc, desc, eq } from 'drizzle-orm'
import { PromptModuleDetails, promptModulesApi } from '#domain/admin/ai/prompt-modules.ts'
import { serve } from '../../core/http/serve.ts'
import { writtenRows } from '../../core/written-rows.ts'
import { promptModules } from '../tables.ts'

const modules = writtenRows(promptModules, {
  fields: PromptModuleDetails,
  entityType: 'prompt_module',
  what: 'Prompt 模板',
  logged: ['name', 'category', 'content', 'keywords', 'priority', 'is_core', 'is_active'],
})

export const promptModuleRoutes = serve(promptModulesApi, {
  list: async ({ db, query: { category } }) => {
    // Without a category the condition is undefined, which Drizzle takes as no filter. The id
    // settles the order among equal priorities.
    const rows = await db
      .select()
      .from(promptModules)
      .where(category && eq(promptModules.category, category))
      .orderBy(desc(promptModules.priority), asc(promptModules.id))
    return rows.map(modules.toWritten)
  },
  create: ({ db, body, now }) => modules.create(db, body, now),
  /** A description that is left out is emptied. */
  update: ({ db, params, body }) => modules.change(db, params.id, { description: null, ...body }),
  remove: ({ db, params }) => modules.remove(db, params.id),
})
