/*
 * Ties an existing record to a controlled transaction as its evidence. The record is looked up
 * with the reader's own rights, and its hash of that moment is stored with the date until which it
 * must be kept. Where the evidence consists of a file, the file is pinned to the new row.
 */
import { eq } from 'drizzle-orm'
import type { controlledTransactionsApi, TransactionEvidence } from '#domain/tax/related-parties/api.ts'
import { clashesWith } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { fileHolder, linkFiles } from '../../core/files/files.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { companyAbroad } from './company.ts'
import { findSource } from './evidence-sources.ts'
import { controlledTransactions, transactionEvidence } from './tables.ts'

/** Keeps a file from being cleared away, but opens it for nobody. */
const pins = fileHolder('transaction_evidence', () => false, { isPersonal: true })

/**
 * Names what callers get to see; the author, the time and the transaction stay out of the payload.
 */
const evidenceFields = fields('id source_type source_id retention_until content_sha256')

export const toEvidence = (row: typeof transactionEvidence.$inferSelect): TransactionEvidence =>
  evidenceFields.toPayload(row)

/** Freezes the fingerprint of a record that exists already; nothing of it is copied. */
export async function linkEvidence(
  call: CallOf<typeof controlledTransactionsApi.linkEvidence>,
): Promise<TransactionEvidence> {
  const { db, member, user, params, body, now, record } = call
  await companyAbroad(db)
  const [transaction] = await db
    .select()
    .from(controlledTransactions)
    .where(eq(controlledTransactions.id, existingId(params.id, '受控交易')))
  if (!transaction) throw notFound('受控交易')
  const reader = { user, member }
  const source = await findSource(db, reader, body.source_type, body.source_id)
  // Keeps the id that was found, not the text typed, so a record asked for by number and by id
  // ends up with the same sourceId.
  const row = {
    workspaceId: member.workspaceId,
    id: newId(now.getTime()),
    transactionId: transaction.id,
    sourceType: body.source_type,
    sourceId: source.id,
    retentionUntil: body.retention_until,
    contentSha256: source.sha256,
    createdBy: user.id,
    createdAt: now,
  }
  await db
    .insert(transactionEvidence)
    .values(row)
    .catch((error: unknown) => {
      // Leaves it to the database to notice a duplicate, which also holds for two requests at
      // once. Other errors pass through unchanged.
      if (!clashesWith(error, 'transaction_evidence_source')) throw error
      throw refuse(409, 'EVIDENCE_LINKED_ALREADY', '该记录已是这笔交易的证据，无需再次关联')
    })
  // Comes after the insert, as the pin belongs to the evidence row and not to the transaction.
  // Journal entries, invoices and bank transactions have no address and skip it.
  if (source.address) await linkFiles(db, reader, pins, row.id, [source.address])
  const evidence = toEvidence(row)
  record({
    action: 'update',
    entityType: 'controlled_transaction',
    entityId: transaction.id,
    entityDescription: transaction.transactionCategory,
    newValues: { evidence },
  })
  return evidence
}
