/*
 * Lists the declared transfers of data abroad and stores new ones. One mapper built from the input
 * schema turns bodies into rows and rows back into payloads, so what was typed comes out under the
 * names it came in with. Creating checks the origin first, then inserts the row and logs the act
 * through the same database handle.
 */
import { desc } from 'drizzle-orm'
import type { z } from 'zod'
import { type DataTransfer, dataTransfersApi } from '#domain/tax/data-transfers/api.ts'
import { NewDataTransfer } from '#domain/tax/data-transfers/inputs.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fieldsOf } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { refuse } from '../../core/refusal.ts'
import { companyAbroad, type Writer } from '../related-parties/company.ts'
import { mayApprove, mayReview } from './steps.ts'
import { dataTransfers } from './tables.ts'

const typedFields = fieldsOf(NewDataTransfer)
export const transferAsTyped = (row: typeof dataTransfers.$inferSelect) => typedFields.toPayload(row)

export async function listTransfers({ db, user, member }: Omit<Writer, 'now'>): Promise<DataTransfer[]> {
  // One row beyond the limit is asked for, so a full list can be told from a cut one. The id
  // settles the order of rows created at the same instant.
  const rows = await db
    .select()
    .from(dataTransfers)
    .orderBy(desc(dataTransfers.createdAt), desc(dataTransfers.id))
    .limit(dataTransfersApi.list.mostRows + 1)
  return rows.map((row) => ({
    id: row.id,
    ...transferAsTyped(row),
    status: row.status,
    can_review: mayReview({ user, member }, row),
    can_approve: mayApprove({ user, member }, row),
  }))
}

type NewTransfer = z.output<typeof NewDataTransfer>

export async function checkOrigin(db: Db, { origin_jurisdiction: origin }: NewTransfer): Promise<void> {
  const { jurisdictionProfile } = await companyAbroad(db)
  // A form opened for another jurisdiction is refused here, before anything is written.
  if (origin !== jurisdictionProfile.jurisdiction) {
    throw refuse(422, 'TRANSFER_ORIGIN_MISMATCH', '来源地与当前工作区的辖区不一致，请刷新后重试')
  }
}

export async function createTransfer({ db, member, user, now }: Writer, body: NewTransfer): Promise<{ id: string }> {
  await checkOrigin(db, body)
  // The id and `createdAt` come from the same instant.
  const id = newId(now.getTime())
  await db.insert(dataTransfers).values({
    workspaceId: member.workspaceId,
    id,
    ...typedFields.toRow(body),
    createdBy: user.id,
    createdAt: now,
  })
  const entityDescription = body.recipient_name
  await logAct(db, { action: 'create', entityType: 'data_transfer', entityId: id, entityDescription, newValues: body })
  return { id }
}
