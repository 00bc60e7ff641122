import { sql } from 'drizzle-orm'
import type { Tolerances } from '#domain/banking/settlement/pair-payments.ts'
import type { Author } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database/database.ts'
import type { Whose } from '../../core/fair-turns.ts'
import { hold } from '../../core/hold.ts'
import { namePartnersOfLines } from '../paired-partners.ts'
import { readDealings } from './dealings.ts'
import { pairedPayments } from './settled.ts'

export const findPayments = async (db: Db, tolerances: Tolerances, whose: Whose) =>
  pairedPayments({ dealings: await readDealings(db, 'input'), tolerances }, whose)

/**
 * Finds the pairs anew and keeps them, one run after the other. What others have changed meanwhile is left out. The lines
 * stay as they are: without a voucher they are still missing in the books.
 */
export async function keepPayments(
  db: Db,
  tolerances: Tolerances,
  { workspaceId, userId }: Author,
  whose: Whose,
  now: Date,
): Promise<{ created: number; skipped: number }> {
  await hold(db, 'invoice payments')
  const pairs = await findPayments(db, tolerances, whose)
  const kept = await db.execute<{ lineId: string }>(sql`
    insert into invoice_payments (workspace_id, invoice_id, bank_transaction_id, amount, score, created_by, created_at)
    select ${workspaceId}, invoice.id, line.id, pair.amount, pair.score, ${userId}, ${now}
    from json_to_recordset(${JSON.stringify(pairs)}::json) pair(invoice_id uuid, line_id uuid, amount bigint, score int)
    join business_vat_invoices invoice on invoice.id = pair.invoice_id and invoice.status = 'normal'
    join bank_transactions line on line.id = pair.line_id and line.status <> 'ignored'
    on conflict do nothing returning bank_transaction_id as "lineId"`)
  await namePartnersOfLines(
    db,
    kept.rows.map(({ lineId }) => lineId),
  )
  const created = kept.rows.length
  return { created, skipped: pairs.length - created }
}
