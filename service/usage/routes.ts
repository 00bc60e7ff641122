/*
 * Stores what pages report about their speed and what members click, and deletes both after a set
 * time. Speed reports need no user and are counted by network; clicks are kept with the member's
 * company and user.
 */
import { lt } from 'drizzle-orm'
import { usageApi } from '#domain/usage/api.ts'
import { countAttempt, networkOf } from '../core/access/attempts.ts'
import type { Db } from '../core/database/database.ts'
import { apart, serve } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import { analyticsEvents, webVitals } from './tables.ts'

/** A page load makes five to twenty reports, and a whole office may share an address. */
const reportsFrom = { most: 2000, minutes: 15 }
const keptDays = 90

export const usageRoutes = serve(usageApi, {
  webVital: apart(async ({ body, now, origin, transact }) => {
    // Counted in a `transact` of its own, ahead of the insert.
    await transact((db) => countAttempt(db, `web-vitals:${networkOf(origin.address)}`, reportsFrom, now))
    // Several reports can share the page's id, so it becomes `measureId` and the row gets a new
    // id. The page's `ts` is dropped in favour of the server's time.
    const { id: measureId, ts: _, ...report } = body
    await transact((db) =>
      db.insert(webVitals).values({ ...report, id: newId(now.getTime()), measureId, createdAt: now }),
    )
    return undefined
  }),
  event: async ({ db, user, member, body, now }) => {
    await db.insert(analyticsEvents).values({
      id: newId(now.getTime()),
      companyId: member.workspaceId,
      userId: user.id,
      name: body.event_name,
      metadata: body.metadata,
      createdAt: now,
    })
    return undefined
  },
})

export async function forgetOldUsage(db: Db, now: Date): Promise<void> {
  // Ninety days are 7,776,000,000 milliseconds; a row exactly that old stays until the next run.
  const before = new Date(now.getTime() - keptDays * 86_400_000)
  for (const table of [analyticsEvents, webVitals]) await db.delete(table).where(lt(table.createdAt, before))
}
