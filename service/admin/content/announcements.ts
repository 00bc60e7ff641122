/*
 * Lets operators list, publish, switch, pin and delete the platform's announcements. A change is
 * written first, then its spreading to the readers is put off to a later job where needed, and the
 * act is logged last. Updating and deleting first lock the row, so that the log compares with what
 * was really there.
 */
import { count, desc, eq } from 'drizzle-orm'
import { platformAnnouncementsApi } from '#domain/admin/content/announcements.ts'
import { changedValues, logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { spreadLater, toAnnouncement } from '../../notifications/index.ts'
import { announcements } from '../../notifications/tables.ts'

type Row = typeof announcements.$inferSelect

const pageSize = 20

/**
 * The content is left out, so the log tells of an announcement by its title and settings alone.
 */
const logged = ({ title, type, target, isActive, isPinned }: Row) => ({
  title,
  type,
  target,
  is_active: isActive,
  is_pinned: isPinned,
})

/**
 * Held until the transaction ends, so that two operators who change different flags at once do not
 * undo each other's.
 */
async function lock(db: Db, id: string): Promise<Row> {
  const which = eq(announcements.id, existingId(id, '公告'))
  const [row] = await db.select().from(announcements).where(which).for('update')
  if (!row) throw notFound('公告')
  return row
}

export const platformAnnouncementRoutes = serve(platformAnnouncementsApi, {
  list: async ({ db, query: { page, status } }) => {
    // Without a status this is undefined, which sets no condition. The rows and the total must
    // share it.
    const wanted = status && eq(announcements.isActive, status === 'active')
    // The id settles the order among equal times, so pages do not overlap on a tie. Page 3 skips
    // (3 - 1) * 20 = 40 rows.
    const rows = await db
      .select()
      .from(announcements)
      .where(wanted)
      .orderBy(desc(announcements.createdAt), desc(announcements.id))
      .limit(pageSize)
      .offset((page - 1) * pageSize)
    const [all] = await db.select({ count: count() }).from(announcements).where(wanted)
    return { announcements: rows.map(toAnnouncement), total: all?.count ?? 0, limit: pageSize }
  },

  create: async ({ db, body, now }) => {
    // The body is spread first, so nothing in it can override the id, the flags or the time.
    const row = { ...body, id: newId(now.getTime()), isActive: true, isPinned: false, createdAt: now }
    await db.insert(announcements).values(row)
    await spreadLater(db, row.id, now)
    await logAct(db, { action: 'create', entityType: 'announcement', entityId: row.id, newValues: logged(row) })
    return { announcement: toAnnouncement(row) }
  },

  update: async ({ db, params, body, now }) => {
    const before = await lock(db, params.id)
    // A flag that is not sent keeps its value, while a false that is sent counts.
    const { is_active: isActive = before.isActive, is_pinned: isPinned = before.isPinned } = body
    const row = { ...before, isActive, isPinned }
    await db.update(announcements).set({ isActive, isPinned }).where(eq(announcements.id, row.id))
    // Pinning alone changes nothing about who is to be told.
    if (isActive !== before.isActive) await spreadLater(db, row.id, now)
    const values = changedValues(logged(before), logged(row))
    await logAct(db, { action: 'update', entityType: 'announcement', entityId: row.id, ...values })
    return { announcement: toAnnouncement(row) }
  },

  remove: async ({ db, params, now }) => {
    const row = await lock(db, params.id)
    await db.delete(announcements).where(eq(announcements.id, row.id))
    // The job is given the id alone, as the row no longer exists.
    await spreadLater(db, row.id, now)
    await logAct(db, { action: 'delete', entityType: 'announcement', entityId: row.id, oldValues: logged(row) })
    return { id: row.id }
  },
})
