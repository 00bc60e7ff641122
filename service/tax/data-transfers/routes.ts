import { desc } from 'drizzle-orm'
import { dataTransfersApi } from '#domain/tax/data-transfers/api.ts'
import { NewDataTransfer } from '#domain/tax/data-transfers/inputs.ts'
import { fieldsOf } from '../../core/fields.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { refuse } from '../../core/refusal.ts'
import { companyAbroad } from '../related-parties/company.ts'
import { exportIndex } from './export-index.ts'
import { approveTransfer, mayApprove, mayReview, reviewTransfer } from './steps.ts'
import { dataTransfers } from './tables.ts'

const typedFields = fieldsOf(NewDataTransfer)

export const dataTransferRoutes = serve(dataTransfersApi, {
  list: async ({ db, user, member }) => {
    const rows = await db
      .select()
      .from(dataTransfers)
      .orderBy(desc(dataTransfers.createdAt), desc(dataTransfers.id))
      .limit(dataTransfersApi.list.mostRows + 1)
    return {
      data_transfers: rows.map((row) => ({
        id: row.id,
        ...typedFields.toPayload(row),
        status: row.status,
        can_review: mayReview({ user, member }, row),
        can_approve: mayApprove({ user, member }, row),
      })),
    }
  },

  create: async ({ db, member, user, body, now, record }) => {
    const { jurisdictionProfile } = await companyAbroad(db)
    if (body.origin_jurisdiction !== jurisdictionProfile.jurisdiction) {
      throw refuse(422, 'TRANSFER_ORIGIN_MISMATCH', '来源地与当前工作区的辖区不一致，请刷新后重试')
    }
    const id = newId(now.getTime())
    await db.insert(dataTransfers).values({
      workspaceId: member.workspaceId,
      id,
      ...typedFields.toRow(body),
      createdBy: user.id,
      createdAt: now,
    })
    record({
      action: 'create',
      entityType: 'data_transfer',
      entityId: id,
      entityDescription: body.recipient_name,
      newValues: body,
    })
    return { id }
  },

  review: reviewTransfer,
  approve: approveTransfer,
  export: exportIndex,
})
