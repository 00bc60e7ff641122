/*
 * Serves the operators' side of inquiries: a filtered list in pages, and saving of status, note
 * and assignee. Both read through withAssignee and answer through toInquiry, so a lead looks the
 * same in either. A save names the updated_at that the operator saw and changes the row just if it
 * still stands there; reading the row again then tells a success or a repeat from a conflict.
 */
import { and, count, desc, eq, isNull, notInArray } from 'drizzle-orm'
import { type Inquiry, inquiriesApi } from '#domain/inquiries/api.ts'
import { DoneInquiryStatuses } from '#domain/inquiries/options.ts'
import { changedValues, logAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { fields } from '../core/fields.ts'
import { serve } from '../core/http/serve.ts'
import { isId } from '../core/ids.ts'
import { laterThan } from '../core/later-than.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../core/refusal.ts'
import { users } from '../core/tables.ts'
import { inquiries } from './tables.ts'

/**
 * The check for erased accounts belongs to the join. In a where clause it would drop the inquiries
 * of erased or missing assignees, which now stay with a null address.
 */
const withAssignee = (db: Db) =>
  db
    .select({ inquiry: inquiries, assignee: users.email })
    .from(inquiries)
    .leftJoin(users, and(eq(users.id, inquiries.assignedTo), isNull(users.erasedAt)))

type Found = Awaited<ReturnType<typeof withAssignee>>[number]

const inquiryFields = fields(
  'id inquiry_type contact_name company_name contact_phone contact_email contact_channel start_timing project_stage',
  'budget_range description source campaign_slug invite_code status admin_note assigned_to created_at updated_at',
)

const toInquiry = ({ inquiry: row, assignee }: Found): Inquiry => ({
  ...inquiryFields.toPayload(row),
  assignee_email: assignee,
})

async function findInquiry(db: Db, id: string): Promise<Found> {
  const [found] = await withAssignee(db).where(eq(inquiries.id, id))
  if (!found) throw notFound('合作需求')
  return found
}

/** People know each other by their address; ids are taken too. */
async function accountOf(db: Db, named: string): Promise<string> {
  // The lock keeps the account's row from being deleted until the transaction ends, so the id is
  // still good when the inquiry is saved with it.
  const [account] = await db
    .select({ id: users.id })
    .from(users)
    .where(and(isId(named) ? eq(users.id, named) : eq(users.email, named.toLowerCase()), isNull(users.erasedAt)))
    .for('key share')
  if (!account) throw refuse(422, 'VALIDATION_ERROR', '找不到该用户')
  return account.id
}

/**
 * What the log compares before and after a save. A field added here gets written to the log.
 */
const followUpOf = ({ status, assignedTo }: Pick<Found['inquiry'], 'status' | 'assignedTo'>) => ({
  status,
  assigned_to: assignedTo,
})

export const followUpRoutes = serve(inquiriesApi, {
  list: async ({ db, query }) => {
    const { status, inquiry_type: type, page, limit } = query
    // A filter that wasn't given is undefined, and Drizzle's and() leaves it out; with neither
    // given, all inquiries match.
    const wanted = and(status && eq(inquiries.status, status), type && eq(inquiries.inquiryType, type))
    // True sorts before false when descending, so inquiries not yet done come first. The id
    // settles equal times, or a row could show up on two pages. Page 3 with a limit of 20 skips 40
    // rows.
    const rows = await withAssignee(db)
      .where(wanted)
      .orderBy(
        desc(notInArray(inquiries.status, [...DoneInquiryStatuses])),
        desc(inquiries.createdAt),
        desc(inquiries.id),
      )
      .limit(limit)
      .offset((page - 1) * limit)
    const [all] = await db.select({ total: count() }).from(inquiries).where(wanted)
    return { inquiries: rows.map(toInquiry), total: all?.total ?? 0, page, limit }
  },

  followUp: async ({ db, params, body, now }) => {
    const id = existingId(params.id, '合作需求')
    const { inquiry: before } = await findInquiry(db, id)
    const { status, admin_note: adminNote, assigned_to: named } = body
    // An unchanged assignee isn't looked up again, so a lead whose assignee has since been erased
    // can still be saved. Null takes the assignee away.
    const assignedTo = named === null || named === before.assignedTo ? named : await accountOf(db, named)
    const seen = new Date(body.updated_at)
    // Of two saves that saw the same state, the first moves updatedAt and the second matches no
    // row. That needs the new time to differ from the seen one even if the clock hasn't moved,
    // hence laterThan.
    const { rowCount } = await db
      .update(inquiries)
      .set({ status, adminNote, assignedTo, updatedAt: laterThan(seen, now) })
      .where(and(eq(inquiries.id, id), eq(inquiries.updatedAt, seen)))
    const found = await findInquiry(db, id)
    const { inquiry: after } = found
    // Whoever didn't get the answer may send the same again.
    const isAsSent = after.status === status && after.adminNote === adminNote && after.assignedTo === assignedTo
    // The refusal carries the current row, so the operator can compare and save again from its
    // updated_at. A repeat that changed no row but finds its own values passes, and isn't logged
    // twice.
    if (!isAsSent) throw changedMeanwhile('该需求刚被其他人更新，请核对后再保存', { inquiry: toInquiry(found) })
    // Of the visitor and the note nothing stands in the log.
    if (rowCount === 1)
      await logAct(db, {
        action: 'update',
        entityType: 'inquiry',
        entityId: id,
        ...changedValues(followUpOf(before), followUpOf(after)),
      })
    return toInquiry(found)
  },
})
