/*
 * Lists, registers and reviews controlled transactions. Creating and reviewing both start with
 * companyAbroad, write through the db handle they are given and then log the act through the same
 * handle. A review goes through toReview, which locks the row and checks its status and its author
 * before reviewTransaction changes anything. The list works out its evidence status from the
 * linked rows, not from a stored flag.
 */
import { desc, eq, sql } from 'drizzle-orm'
import type { z } from 'zod'
import { groupBy } from '#domain/groups.ts'
import { toCents, toDecimal } from '#domain/money.ts'
import { type ControlledTransaction, controlledTransactionsApi } from '#domain/tax/related-parties/api.ts'
import type { NewControlledTransaction } from '#domain/tax/related-parties/inputs.ts'
import { logAct, statusChange } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../../core/refusal.ts'
import { companyAbroad, type Writer } from './company.ts'
import { toEvidence } from './evidence.ts'
import { activeParty } from './parties.ts'
import { controlledTransactions, relatedParties, transactionEvidence } from './tables.ts'

/**
 * The subquery names controlled_transactions literally, so it works only in a query that reads
 * that table without an alias. The workspace has to match as well as the id.
 */
const hasEvidence = sql`exists (select from transaction_evidence evidence
  where evidence.workspace_id = controlled_transactions.workspace_id
    and evidence.transaction_id = controlled_transactions.id)`

const typedFields = fields('transaction_category direction accounting_period pricing_method pricing_basis')

export async function listTransactions(db: Db): Promise<{ controlled_transactions: ControlledTransaction[] }> {
  // PostgreSQL sorts false before true, so transactions without evidence come first, and within
  // each group the latest accounting period. Up to mostRows + 1 rows are returned uncut, so a
  // result longer than mostRows shows that there are more.
  const rows = await db
    .select()
    .from(controlledTransactions)
    .orderBy(hasEvidence, desc(controlledTransactions.accountingPeriod), desc(controlledTransactions.id))
    .limit(controlledTransactionsApi.list.mostRows + 1)
  // Links aren't limited to the rows above; those of transactions past the limit are read too and
  // never looked up.
  const evidence = await db.select().from(transactionEvidence).orderBy(transactionEvidence.id)
  const linked = groupBy(evidence, ({ transactionId }) => transactionId)
  return {
    controlled_transactions: rows.map((row) => {
      const links = linked.get(row.id) ?? []
      return {
        id: row.id,
        ...typedFields.toPayload(row),
        related_party_id: row.partyId,
        transaction_currency: row.currency,
        transaction_amount: toDecimal(row.amount),
        evidence_status: links.length > 0 ? 'linked' : 'missing',
        professional_review_status: row.reviewStatus,
        evidence_links: links.map(toEvidence),
      }
    }),
  }
}

type NewTransaction = z.output<typeof NewControlledTransaction>

export async function createTransaction(
  { db, member, user, now }: Writer,
  body: NewTransaction,
): Promise<{ id: string }> {
  await companyAbroad(db)
  const party = await activeParty(db, body.related_party_id)
  // The id and createdAt come from the same moment.
  const id = newId(now.getTime())
  await db.insert(controlledTransactions).values({
    workspaceId: member.workspaceId,
    id,
    partyId: party.id,
    ...typedFields.toRow(body),
    currency: body.transaction_currency,
    amount: toCents(body.transaction_amount),
    createdBy: user.id,
    createdAt: now,
  })
  const entityDescription = `${party.legalName} ${body.transaction_category}`
  await logAct(db, {
    action: 'create',
    entityType: 'controlled_transaction',
    entityId: id,
    entityDescription,
    newValues: body,
  })
  return { id }
}

/** One that waits for its review, which somebody else has to do than whoever has written it down. */
export async function toReview({ db, user }: Pick<Writer, 'db' | 'user'>, id: string) {
  await companyAbroad(db)
  // The lock holds until the surrounding database transaction ends, so a second review of the same
  // row waits here and then sees the new status.
  const [found] = await db
    .select({
      transaction: controlledTransactions,
      party: relatedParties.legalName,
      hasEvidence: sql<boolean>`${hasEvidence}`,
    })
    .from(controlledTransactions)
    .innerJoin(relatedParties, eq(relatedParties.id, controlledTransactions.partyId))
    .where(eq(controlledTransactions.id, existingId(id, '受控交易')))
    .for('update')
  if (!found) throw notFound('受控交易')
  // Anything but a draft is refused, and this comes before the check of the author, who therefore
  // gets this answer too once the review is done.
  if (found.transaction.reviewStatus !== 'draft') throw changedMeanwhile('该受控交易已完成复核，无需再次复核')
  if (found.transaction.createdBy === user.id)
    throw refuse(403, 'REVIEW_NOT_INDEPENDENT', '登记人不能复核自己登记的交易，请由其他有复核权限的成员复核')
  return found
}

export async function reviewTransaction(writer: Writer, id: string): Promise<void> {
  // The row read here still has the old status, which the log needs as its starting point after
  // the update.
  const { transaction, party } = await toReview(writer, id)
  const reviewStatus = 'reviewed_by_professional'
  await writer.db
    .update(controlledTransactions)
    .set({ reviewStatus })
    .where(eq(controlledTransactions.id, transaction.id))
  await logAct(writer.db, {
    action: 'approve',
    entityType: 'controlled_transaction',
    entityId: transaction.id,
    entityDescription: `${party} ${transaction.transactionCategory}`,
    ...statusChange(transaction.reviewStatus, reviewStatus),
  })
}
