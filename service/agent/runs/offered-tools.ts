/*
 * Decides which tools a run may offer the model. It starts from the tools of a module, or from all
 * of them, and narrows these by the member's present rights, the mode, and the state of memory and
 * goals.
 */
import { memberNow } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import type { RunRow } from '../conversations/conversations.ts'
import { goalOf, updateGoal } from '../conversations/goals.ts'
import { preferencesOf } from '../conversations/preferences.ts'
import { offerMode } from '../plans/offer-mode.ts'
import { type AgentTool, mayUse, type Toolbox } from '../tool.ts'

/** A module's own, or those of all areas. */
export const toolsOf = ({ modules, tools }: Toolbox, module: string): readonly AgentTool[] =>
  modules.get(module)?.tools ?? [...tools.values()]

/** What the member may use now, and how they have asked. */
export async function toolsFor(
  db: Db,
  toolbox: Toolbox,
  run: RunRow,
  now: Date,
  module = run.module,
): Promise<AgentTool[]> {
  const { workspaceId, userId, toolScopes: scopes, mode, chatId } = run
  const member = await memberNow(db, { userId, workspaceId, scopes, now })
  // A local run skips the lookup and counts as having no goal, so `updateGoal` isn't offered to
  // it.
  const hasGoal = !run.isLocal && (await goalOf(db, chatId)) !== undefined
  const { memory_enabled: hasMemory } = await preferencesOf(db, userId)
  // Each filter only removes. In `ask` mode a tool that writes falls at the first one, whatever
  // the member's rights; in the other modes `offerMode` falls at the last.
  return toolsOf(toolbox, module)
    .filter((tool) => mayUse(member, tool) && (mode !== 'ask' || tool.risk === 'read'))
    .filter((tool) => hasMemory || !tool.isMemory)
    .filter((tool) => (tool !== updateGoal || hasGoal) && (tool !== offerMode || mode === 'ask'))
}
