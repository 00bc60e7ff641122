import { sql } from 'drizzle-orm'
import type { Tolerances } from '#domain/banking/settlement/pair-payments.ts'
import { settleByRecords } from '#domain/banking/settlement/settle.ts'
import { formatAmount } from '#domain/money.ts'
import type { Author } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database/database.ts'
import type { Whose } from '../../core/fair-turns.ts'
import { hold } from '../../core/hold.ts'
import { readDealings } from './dealings.ts'
import { pairElsewhere } from './pair-elsewhere.ts'

/** Purchase invoices that no record pays yet, each with the payment that fits it best. */
export async function findPayments(db: Db, tolerances: Tolerances, whose: Whose) {
  const dealings = await readDealings(db, 'input')
  const { settled, left } = settleByRecords(dealings)
  const unpaid = settled
    .filter(({ invoice, owed, paid }) => invoice.status === 'normal' && owed > 0n && paid === 0n)
    .map(({ invoice, owed }) => ({ ...invoice, owed }))
  const unused = dealings.lines.filter(({ id, amount }) => left.get(id) === amount)
  const pairs = await pairElsewhere(
    {
      invoices: unpaid.map(({ id, party, day, total, reverses, owed }) => ({ id, party, day, total, reverses, owed })),
      lines: unused.map(({ id, party, day, amount, voucherId }) => ({ id, party, day, amount, voucherId })),
      tolerances,
    },
    whose,
  )
  const [invoiceOf, lineOf] = [new Map(unpaid.map((one) => [one.id, one])), new Map(unused.map((one) => [one.id, one]))]
  return pairs.flatMap(({ invoiceId, lineId, ...pair }) => {
    const [invoice, line] = [invoiceOf.get(invoiceId), lineOf.get(lineId)]
    return invoice && line ? [{ ...pair, invoice, line }] : []
  })
}
type FoundPayment = Awaited<ReturnType<typeof findPayments>>[number]

/** All that people see of a pair before they confirm it. */
export function reasonOf({ invoice, line }: FoundPayment): string {
  const payee = line.party === invoice.party ? '' : `给${line.name.trim() || '未注明的收款方'}`
  const amount = line.amount === invoice.total ? '' : ` ${formatAmount(line.amount)}`
  const issued = `发票 ${invoice.number} ${invoice.name} ${formatAmount(invoice.total)}，${invoice.day} 开具`
  return `${issued}，${line.day} 支付${payee}${amount}`
}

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
  const rows = pairs.map(({ invoice, line, amount, score }) => ({
    invoice_id: invoice.id,
    line_id: line.id,
    amount: String(amount),
    score,
  }))
  const kept = await db.execute(sql`
    insert into invoice_payments (workspace_id, invoice_id, bank_transaction_id, amount, score, created_by, created_at)
    select ${workspaceId}, invoice.id, line.id, pair.amount, pair.score, ${userId}, ${now}
    from json_to_recordset(${JSON.stringify(rows)}::json) pair(invoice_id uuid, line_id uuid, amount bigint, score int)
    join business_vat_invoices invoice on invoice.id = pair.invoice_id and invoice.status = 'normal'
    join bank_transactions line on line.id = pair.line_id and line.status <> 'ignored'
    on conflict do nothing`)
  const created = kept.rowCount ?? 0
  return { created, skipped: pairs.length - created }
}
