/*
 * Fills a workspace with many rows by two statements, letting the database generate them. Invoices
 * and bank lines agree in amount and name, so those cannot tell the candidates apart.
 */
import type { Client } from 'pg'

/** 5,000 purchase invoices, and 20,000 bank lines of which each might pay any of them. */
export async function addLikePayments(sql: Client, workspaceId: string, bankAccountId: string): Promise<void> {
  // Days repeat after 300 rows: n = 299 falls on 27 October and n = 300 on 1 January again.
  await sql.query(
    `insert into business_vat_invoices (workspace_id, id, direction, invoice_type, invoice_format, invoice_number, issue_date,
       seller_name, buyer_name, amount_excl_tax, tax_rate, tax_amount, amount_incl_tax, status)
     select $1, gen_random_uuid(), 'input', 'vat_special', 'fully_digital', n::text, date '2026-01-01' + n % 300,
       '禾木', '本公司', 10000, 0, 0, 10000, 'normal' from generate_series(1, 5000) n`,
    [workspaceId],
  )
  await sql.query(
    `insert into bank_transactions (workspace_id, id, bank_account_id, transaction_date, transaction_type, amount, currency, counterparty)
     select $1, gen_random_uuid(), $2, date '2026-01-01' + n % 300, 'debit', 10000, 'CNY', '禾木' from generate_series(1, 20000) n`,
    [workspaceId, bankAccountId],
  )
}
