/*
 * Exports the evidence index of an approved transfer. It checks the status and then the right to
 * see evidence, builds the lines, and hashes them. The lines and the hash go into the audit
 * record, while the caller receives the hash alone.
 */
import { createHash } from 'node:crypto'
import { inArray } from 'drizzle-orm'
import type { dataTransfersApi } from '#domain/tax/data-transfers/api.ts'
import { oneLine } from '#domain/text.ts'
import { can } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { transactionEvidence } from '../related-parties/tables.ts'
import { findTransfer } from './steps.ts'

/**
 * Writes an index of evidence: what exists, with its fingerprint, and nothing of its content. The audit log keeps it for
 * good, in lines, so that their fingerprint can be worked out again from what the log shows.
 */
export async function exportIndex({ db, member, params, body, record }: CallOf<typeof dataTransfersApi.export>) {
  const transfer = await findTransfer(db, params.id)
  if (transfer.status !== 'approved') {
    throw refuse(409, 'TRANSFER_NOT_APPROVED', '该记录尚未批准，批准后才能导出证据索引')
  }
  // An id that was sent twice gives one line; the order of first mention is kept.
  const ids = [...new Set(body.evidence_link_ids)]
  // The further permission matters only when evidence is asked for. Without ids the export goes
  // through with the five general lines.
  if (ids.length > 0 && !can(member, 'related_party:transactions_view')) {
    throw refuse(403, 'FORBIDDEN', '您无权查看关联交易的证据，请不勾选证据后重新导出')
  }
  // Lines are joined by line breaks for the hash, so each passes through oneLine to keep a break
  // in free text from blurring where one ends.
  const lines = [
    `跨境传输 ${transfer.id}`,
    `${transfer.originJurisdiction} → ${transfer.destinationJurisdiction} ${transfer.recipientName}`,
    `依据记录 ${transfer.legalBasisReference}`,
    `导出目的 ${body.export_purpose}`,
    `接收方 ${body.export_destination}`,
    ...(await evidenceLines(db, ids)),
  ].map(oneLine)
  const index_sha256 = createHash('sha256').update(lines.join('\n')).digest('hex')
  record({
    action: 'export',
    entityType: 'data_transfer',
    entityId: transfer.id,
    entityDescription: transfer.recipientName,
    newValues: { index: lines, index_sha256 },
  })
  return { index_sha256 }
}

async function evidenceLines(db: Db, ids: string[]): Promise<string[]> {
  const rows =
    ids.length > 0 ? await db.select().from(transactionEvidence).where(inArray(transactionEvidence.id, ids)) : []
  const found = new Map(rows.map((row) => [row.id, row]))
  // Goes by the requested ids and not by the rows, whose order the query leaves open. That fixes
  // the order that is hashed, and one id without a row refuses the whole export.
  return ids.map((id) => {
    const evidence = found.get(id)
    if (!evidence) throw refuse(422, 'EVIDENCE_NOT_FOUND', '部分证据已不存在，请刷新后重新勾选')
    const { sourceType, sourceId, contentSha256, retentionUntil } = evidence
    return `${sourceType} ${sourceId} SHA-256 ${contentSha256} 留存至 ${retentionUntil}`
  })
}
