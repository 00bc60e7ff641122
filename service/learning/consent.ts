import { learningChoicesOf } from '#domain/learning/choices.ts'
import type { Db } from '../core/database/database.ts'
import { workspaces } from '../core/tables.ts'

/** Whether the company of the transaction lets anything be learnt, and used, now. */
export async function isLearning(db: Db): Promise<boolean> {
  const [company] = await db
    .select({ isAiOn: workspaces.aiFeaturesEnabled, settings: workspaces.settings })
    .from(workspaces)
  return company?.isAiOn === true && learningChoicesOf(company.settings).enabled
}
