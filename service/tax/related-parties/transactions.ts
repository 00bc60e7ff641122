import { desc, sql } from 'drizzle-orm'
import { groupBy } from '#domain/groups.ts'
import { toCents, toDecimal } from '#domain/money.ts'
import { type ControlledTransaction, controlledTransactionsApi } from '#domain/tax/related-parties/api.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { companyAbroad } from './company.ts'
import { toEvidence } from './evidence.ts'
import { activeParty } from './parties.ts'
import { controlledTransactions, transactionEvidence } from './tables.ts'

const hasEvidence = sql`exists (select from transaction_evidence evidence
  where evidence.workspace_id = controlled_transactions.workspace_id
    and evidence.transaction_id = controlled_transactions.id)`

const typedFields = fields('transaction_category direction accounting_period pricing_method pricing_basis')

export async function listTransactions(db: Db): Promise<{ controlled_transactions: ControlledTransaction[] }> {
  const rows = await db
    .select()
    .from(controlledTransactions)
    .orderBy(hasEvidence, desc(controlledTransactions.accountingPeriod), desc(controlledTransactions.id))
    .limit(controlledTransactionsApi.list.mostRows + 1)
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

export async function createTransaction({
  db,
  member,
  user,
  body,
  now,
  record,
}: CallOf<typeof controlledTransactionsApi.create>) {
  await companyAbroad(db)
  const party = await activeParty(db, body.related_party_id)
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
  record({
    action: 'create',
    entityType: 'controlled_transaction',
    entityId: id,
    entityDescription: `${party.legalName} ${body.transaction_category}`,
    newValues: body,
  })
  return { id }
}
