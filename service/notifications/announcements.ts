import { and, asc, desc, eq, gt, inArray, isNotNull, isNull, type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import { type Announcement, type AnnouncementTarget, announcementsApi } from '#domain/notifications/api.ts'
import { beginningOf } from '#domain/text.ts'
import { consoleRoleHolders } from '../core/access/tables.ts'
import { acrossWorkspaces, type Db } from '../core/database/database.ts'
import { signal } from '../core/database/signals.ts'
import { fields } from '../core/fields.ts'
import { apart, serve } from '../core/http/serve.ts'
import { enqueue, job } from '../core/jobs/jobs.ts'
import { newsFor, notify } from '../core/news/notify.ts'
import { notifications } from '../core/news/tables.ts'
import { noWorkspace, users } from '../core/tables.ts'
import { announcements } from './tables.ts'

const announcementFields = fields('id title content type target is_active is_pinned created_at')

export const toAnnouncement = (row: typeof announcements.$inferSelect): Announcement =>
  announcementFields.toPayload(row)

const isMeantFor = (target: AnnouncementTarget | SQLWrapper, person: string | SQLWrapper): SQL => sql`case ${target}
  when 'all' then true
  when 'workspace_owners' then exists (
    select from workspace_members where user_id = ${person} and role = 'owner' and is_active)
  else exists (select from ${users} as operators where operators.id = ${person} and is_super_admin)
    or exists (select from ${consoleRoleHolders} where user_id = ${person}) end`

export const announcementRoutes = serve(announcementsApi, {
  list: async ({ db, user }) => {
    const rows = await db
      .select()
      .from(announcements)
      .where(and(announcements.isActive, isMeantFor(announcements.target, user.id)))
      .orderBy(desc(announcements.isPinned), desc(announcements.createdAt), desc(announcements.id))
      .limit(100)
    return { announcements: rows.map(toAnnouncement) }
  },
})

const atOnce = 1000
/** The bell reads the whole text from the announcement; this is for phones, and for when it has been deleted. */
const longestNotice = 500

/** Tells everybody whom an announcement concerns, or takes it back from those who haven't read it: as it stands by now. */
export const spreadAnnouncement = job<{ id: string }>(
  'announcement',
  apart(async ({ input: { id }, now, transact }) => {
    let last: string | undefined = noWorkspace
    while (last) last = await transact((db) => spreadAfter(db, id, last as string, now))
  }),
)

/** Once the caller's transaction has committed. */
export const spreadLater = (db: Db, id: string, now: Date) => enqueue(db, spreadAnnouncement, { id }, { now, key: id })

/** Among the next so many people; answers the last of them. */
async function spreadAfter(db: Db, id: string, last: string, now: Date): Promise<string | undefined> {
  // Whoever switches it off meanwhile waits for this batch, and the job that follows finds what it has told.
  const [announcement] = await db.select().from(announcements).where(eq(announcements.id, id)).for('share')
  const people = await db
    .select({ id: users.id })
    .from(users)
    .where(gt(users.id, last))
    .orderBy(asc(users.id))
    .limit(atOnce)
  const ids = people.map((person) => person.id)
  const key = `announcement ${id}`
  const told = and(inArray(notifications.userId, ids), eq(notifications.dedupeKey, key))
  const unread = and(told, isNull(notifications.readAt))
  if (!announcement) await changed(db, db.delete(notifications).where(unread).returning(person))
  else if (!announcement.isActive) {
    await changed(db, db.update(notifications).set({ withdrawnAt: now }).where(unread).returning(person))
  } else {
    // What was withdrawn has stayed in the table, so that nobody is told twice.
    const withdrawn = and(told, isNotNull(notifications.withdrawnAt))
    await changed(db, db.update(notifications).set({ withdrawnAt: null }).where(withdrawn).returning(person))
    const { title, content, target } = announcement
    const notice = { type: 'announcement', title, content: beginningOf(content, longestNotice), key } as const
    await notify(db, await meant(db, target, ids), { ...notice, metadata: { announcement_id: id } }, now)
  }
  return ids.at(-1)
}

const person = { userId: notifications.userId }

/** Open pages show at once what has come back or gone. */
async function changed(db: Db, change: PromiseLike<{ userId: string }[]>): Promise<void> {
  const people = await change
  if (people.length > 0) await signal(db, ...people.map(({ userId }) => newsFor(userId)))
}

async function meant(db: Db, target: AnnouncementTarget, ids: string[]): Promise<string[]> {
  const find = () =>
    db
      .select({ id: users.id })
      .from(users)
      .where(and(inArray(users.id, ids), isNull(users.erasedAt), isMeantFor(sql`${target}::text`, sql`"users"."id"`)))
  const found = await (target === 'workspace_owners' ? acrossWorkspaces(db, find) : find())
  return found.map(({ id }) => id)
}
