/*
 * Moves a transfer from draft to reviewed to approved, and holds the rules on who may do so. Each
 * step first loads the transfer and checks its status, then writes the act to the log, and finally
 * updates the row on condition that the status is unchanged. The loading checks are exported on
 * their own, so a confirmation card can refuse for the same reasons as the step itself.
 */
import { and, eq } from 'drizzle-orm'
import type { DataTransferStatus } from '#domain/tax/data-transfers/api.ts'
import { complianceStatusLabel } from '#domain/tax/related-parties/labels.ts'
import { can, type Member } from '../../core/access/access.ts'
import { logAct, statusChange } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../../core/refusal.ts'
import type { Writer } from '../related-parties/company.ts'
import { dataTransfers } from './tables.ts'

export type TransferRow = typeof dataTransfers.$inferSelect
interface Person {
  user: { id: string }
  member: Member
}

/**
 * Answers yes or no without throwing. It also covers the permission, which transferToReview
 * doesn't check.
 */
export const mayReview = ({ member }: Person, { status }: TransferRow): boolean =>
  status === 'draft' && can(member, 'crossborder:review')

export const mayApprove = ({ user, member }: Person, transfer: TransferRow): boolean =>
  transfer.status === 'reviewed' && can(member, 'crossborder:approve') && isIndependent(user, transfer)

/**
 * On a draft reviewedBy is still empty, so this would rule out the creator alone. Callers
 * therefore make sure first that the transfer is reviewed.
 */
const isIndependent = ({ id }: Person['user'], { createdBy, reviewedBy }: TransferRow): boolean =>
  id !== createdBy && id !== reviewedBy

export async function findTransfer(db: Db, id: string): Promise<TransferRow> {
  const [transfer] = await db
    .select()
    .from(dataTransfers)
    .where(eq(dataTransfers.id, existingId(id, '跨境传输记录')))
  if (!transfer) throw notFound('跨境传输记录')
  return transfer
}

/** Somebody else may have taken the step since the transfer was read. */
async function move(
  db: Db,
  { id, status }: TransferRow,
  to: Partial<TransferRow> & { status: DataTransferStatus },
): Promise<{ status: DataTransferStatus }> {
  // The status that was read is part of the condition. If two people review the same draft, the
  // second update matches no row and doesn't overwrite the first reviewer.
  const { rowCount } = await db
    .update(dataTransfers)
    .set(to)
    .where(and(eq(dataTransfers.id, id), eq(dataTransfers.status, status)))
  // Reads the row once more so that the message names the status it has now, not the outdated one.
  if (!rowCount) throw notIn((await findTransfer(db, id)).status)
  return { status: to.status }
}

const notIn = (status: DataTransferStatus) =>
  changedMeanwhile(`该记录当前为“${complianceStatusLabel(status)}”，不能执行此操作，请刷新后查看`)

export async function transferToReview(db: Db, id: string): Promise<TransferRow> {
  const transfer = await findTransfer(db, id)
  if (transfer.status !== 'draft') throw notIn(transfer.status)
  return transfer
}

export async function reviewTransfer({ db, user, now }: Writer, id: string) {
  const transfer = await transferToReview(db, id)
  // The statuses can be written out because transferToReview has let only a draft through.
  await logAct(db, { ...actOn(transfer), action: 'submit_review', ...statusChange('draft', 'reviewed') })
  return move(db, transfer, { status: 'reviewed', reviewedBy: user.id, reviewedAt: now })
}

export async function transferToApprove({ db, user }: Pick<Writer, 'db' | 'user'>, id: string): Promise<TransferRow> {
  const transfer = await findTransfer(db, id)
  // Status comes before independence: on a draft, even the creator is told about the status and
  // not about being the wrong person.
  if (transfer.status !== 'reviewed') throw notIn(transfer.status)
  if (!isIndependent(user, transfer)) {
    throw refuse(403, 'APPROVAL_NOT_INDEPENDENT', '登记人和复核人不能批准同一记录，请由其他有批准权限的成员批准')
  }
  return transfer
}

export async function approveTransfer({ db, user, now }: Writer, id: string) {
  const transfer = await transferToApprove({ db, user }, id)
  await logAct(db, { ...actOn(transfer), action: 'approve', ...statusChange('reviewed', 'approved') })
  // Approver and time are set in the same update as the status, so an approved row doesn't lack
  // them.
  return move(db, transfer, { status: 'approved', approvedBy: user.id, approvedAt: now })
}

const actOn = ({ id, recipientName }: TransferRow) =>
  ({ entityType: 'data_transfer', entityId: id, entityDescription: recipientName }) as const
