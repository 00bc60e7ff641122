import { asc, desc, eq } from 'drizzle-orm'
import type { z } from 'zod'
import { type PromptModule, type PromptModuleDetails, promptModulesApi } from '#domain/admin/ai/prompt-modules.ts'
import { changedValues, logAct } from '../../core/audit/audit.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { promptModules } from '../tables.ts'

type Row = typeof promptModules.$inferSelect

const toModule = ({
  id,
  name,
  category,
  content,
  description,
  keywords,
  priority,
  isCore,
  isActive,
}: Row): PromptModule => ({
  id,
  name,
  category,
  content,
  ...(description && { description }),
  keywords,
  priority,
  is_core: isCore,
  is_active: isActive,
})

const columnsOf = ({
  is_core: isCore,
  is_active: isActive,
  description = null,
  ...typed
}: z.output<typeof PromptModuleDetails>) => ({
  ...typed,
  description,
  isCore,
  isActive,
})

const what = 'Prompt 模板'

export const promptModuleRoutes = serve(promptModulesApi, {
  list: async ({ db, query: { category } }) => {
    const rows = await db
      .select()
      .from(promptModules)
      .where(category && eq(promptModules.category, category))
      .orderBy(desc(promptModules.priority), asc(promptModules.id))
    return rows.map(toModule)
  },

  create: async ({ db, body, now }) => {
    const row = { ...columnsOf(body), id: newId(now.getTime()), createdAt: now }
    await db.insert(promptModules).values(row)
    const { id: entityId, name: entityDescription } = row
    await logAct(db, { action: 'create', entityType: 'prompt_module', entityId, entityDescription, newValues: body })
    return toModule(row)
  },

  update: async ({ db, params, body }) => {
    const isThis = eq(promptModules.id, existingId(params.id, what))
    const [before] = await db.select().from(promptModules).where(isThis).for('update')
    if (!before) throw notFound(what)
    const after = { ...before, ...columnsOf(body) }
    await db.update(promptModules).set(after).where(isThis)
    await logAct(db, {
      action: 'update',
      entityType: 'prompt_module',
      entityId: after.id,
      entityDescription: after.name,
      ...changedValues(toModule(before), toModule(after)),
    })
    return toModule(after)
  },

  remove: async ({ db, params }) => {
    const [gone] = await db
      .delete(promptModules)
      .where(eq(promptModules.id, existingId(params.id, what)))
      .returning()
    if (!gone) throw notFound(what)
    const { id: entityId, name: entityDescription } = gone
    const oldValues = { ...toModule(gone) }
    await logAct(db, { action: 'delete', entityType: 'prompt_module', entityId, entityDescription, oldValues })
    return { id: gone.id }
  },
})
