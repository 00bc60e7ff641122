import { pgTable, primaryKey, text } from 'drizzle-orm/pg-core'
import type { AITaskType } from '#domain/ai/api.ts'
import { createdAt, workspaceId } from '../core/tables.ts'

/** The models that a company has chosen in place of the platform's. */
export const aiModelChoices = pgTable(
  'ai_model_choices',
  {
    workspaceId: workspaceId(),
    taskType: text().$type<AITaskType>().notNull(),
    model: text().notNull(),
    updatedAt: createdAt(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.taskType] })],
)
