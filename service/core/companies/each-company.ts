import type { Db } from '../database/database.ts'
import { logError } from '../log.ts'
import type { Service } from '../service.ts'

/**
 * Works in one company after the other, for jobs. One that fails keeps none behind it waiting; in the end the job fails
 * too, so that it is tried again.
 */
export async function inEachCompany(
  { database, now }: Service,
  workspaceIds: Iterable<string>,
  work: (db: Db, workspaceId: string) => Promise<unknown>,
): Promise<void> {
  let failures = 0
  for (const workspaceId of workspaceIds) {
    await database
      .transact({ workspaceId, now: now() }, (db) => work(db, workspaceId))
      .catch((error: unknown) => {
        failures += 1
        logError(error, { workspaceId })
      })
  }
  if (failures > 0) throw new Error(`the work for ${failures} companies has failed`)
}
