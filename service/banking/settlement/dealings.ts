import { type SQL, sql } from 'drizzle-orm'
import type { InvoiceDirection } from '#domain/banking/invoices/invoice.ts'
import type { BankTransactionType } from '#domain/banking/lines/api.ts'
import { type ChartRole, codePattern } from '#domain/bookkeeping/chart-roles.ts'
import { type Db, together } from '../../core/database/database.ts'
import { plannedAnew } from '../../core/database/query-plans.ts'
import { standingVouchers } from '../invoices/read-invoices.ts'
import type { WrittenDealings } from './settled.ts'

/** Invoices are in yuan, and so is what pays them. */
const currency = 'CNY'

/** As the bank sees it: which lines pay the invoices of a direction, and which send money back. */
const flows: Readonly<Record<InvoiceDirection, { pays: BankTransactionType; sendsBack: BankTransactionType }>> = {
  output: { pays: 'credit', sendsBack: 'debit' },
  input: { pays: 'debit', sendsBack: 'credit' },
}

/** As the database writes them: there may be 100,000, which only the thread takes in that works with them. */
const written = (db: Db, rows: SQL) =>
  db.execute<{ text: string }>(sql`select coalesce(json_agg(found), '[]')::text as text from (${rows}) found`)

/** All invoices of a direction and whatever pays them, over the whole history. */
export async function readDealings(db: Db, direction: InvoiceDirection): Promise<WrittenDealings> {
  const { pays, sendsBack } = flows[direction]
  const isCounted = sql`status <> 'ignored' and currency = ${currency}`
  const name = sql.raw(direction === 'output' ? 'buyer_name' : 'seller_name')
  const read = await together(
    written(
      db,
      sql`select id, invoice_number as number, invoice_type as type, status, ${name} as name, issue_date as day,
          amount_incl_tax::text as total, amount_excl_tax::text as "withoutTax", reverses_invoice_id as reverses
        from business_vat_invoices where direction = ${direction} and status <> 'void'
        order by issue_date, invoice_number, id`,
    ),
    written(db, postedVouchers(direction)),
    written(
      db,
      sql`select id, coalesce(counterparty, '') as name, transaction_date as day, amount::text as amount,
          matched_journal_entry_id as "voucherId"
        from bank_transactions where ${isCounted} and transaction_type = ${pays} order by transaction_date, id`,
    ),
    written(
      db,
      sql`select invoice_id as "invoiceId", bank_transaction_id as "lineId", amount::text as amount
        from invoice_payments order by created_at, invoice_id`,
    ),
    written(
      db,
      sql`select coalesce(counterparty, '') as name, sum(amount)::text as amount from bank_transactions
        where ${isCounted} and transaction_type = ${sendsBack} group by 1`,
    ),
  )
  const [invoices = '', vouchers = '', lines = '', confirmed = '', sentBack = ''] = read.map(
    ({ rows }) => rows[0]?.text,
  )
  return { invoices, vouchers, lines, confirmed, sentBack }
}

/** What posted vouchers of invoices move on the accounts for cash and bank, in the direction that pays. */
function postedVouchers(direction: InvoiceDirection): SQL {
  const moved = direction === 'output' ? sql`line.debit - line.credit` : sql`line.credit - line.debit`
  const on = (role: ChartRole): SQL =>
    sql`coalesce(sum(${moved}) filter (where account.code ~ ${codePattern(role)}), 0)::text`
  return sql`
    select ${plannedAnew} booked.id, booked.day, booked.invoice_ids as "invoiceIds", ${on('cash')} as cash, ${on('bank')} as bank,
      bool_or(account.code ~ ${codePattern('otherPayables')} and line.credit > 0) as "isOwedToPerson"
    from (
      select entry.id, entry.entry_date as day, array_agg(invoice.id order by invoice.issue_date, invoice.invoice_number) as invoice_ids
      from ${standingVouchers}
      join business_vat_invoices invoice on invoice.id = link.invoice_id and invoice.direction = ${direction}
      where entry.status = 'posted' group by entry.id, entry.entry_date
    ) booked
    join journal_entry_lines line on line.entry_id = booked.id
    join accounts account on account.id = line.account_id
    group by booked.id, booked.day, booked.invoice_ids order by booked.day, booked.id`
}
