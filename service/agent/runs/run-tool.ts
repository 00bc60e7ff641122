/*
 * Carries out one tool call for a run. The input is parsed, the tool's own preparation, if it has
 * one, takes place between two transactions, and `invoke` makes the call in the second. Both look
 * up the member anew through `workingIn`, so a right withdrawn during the preparation is missing
 * when the call is made.
 */
import { memberNow } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import type { Transact } from '../../core/http/serve.ts'
import { Refusal } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import type { RunRow } from '../conversations/conversations.ts'
import { failureOf, type Invoked, invoke, obstacleTo } from '../plans/plans.ts'
import type { AgentTool, Working } from '../tool.ts'

interface Answering {
  service: Service
  transact: Transact
  run: RunRow
  signal: AbortSignal
}

/** For an answer in the making. The rights of this moment count, not those of the question. */
export async function runTool(
  { service, transact, run, signal }: Answering,
  tool: AgentTool,
  given: unknown,
  key: string,
): Promise<Invoked> {
  const { workspaceId, userId, toolScopes: scopes, channel } = run
  // One moment serves both transactions and the preparation, however long that takes.
  const now = service.now()
  const workingIn = async (db: Db): Promise<Working> => {
    const member = await memberNow(db, { userId, workspaceId, scopes, now })
    return { db, member, userId, now, run, channel }
  }
  try {
    const { data: input } = tool.input.safeParse(given)
    // Input that doesn't parse skips the preparation, but `invoke` still receives it raw.
    const begun = tool.prepare && input !== undefined ? await transact(workingIn) : undefined
    const prepared =
      begun && !obstacleTo(begun, tool)
        ? await tool.prepare?.({ service, transact, run, signal, userId, now, member: begun.member, input })
        : undefined
    return await transact(async (db) => invoke(await workingIn(db), tool, given, key, prepared))
  } catch (error) {
    // Only for a tool that prepares does a refusal become its failed result; any other error
    // reaches the caller.
    if (error instanceof Refusal && tool.prepare) return failureOf(tool, error.message)
    throw error
  }
}
