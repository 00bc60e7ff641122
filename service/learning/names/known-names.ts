import { sql } from 'drizzle-orm'
import { plainName } from '#domain/text.ts'
import type { Db } from '../../core/database/database.ts'

/** Everybody whom the company knows and the text names: those who have left it, too. */
export async function namesIn(db: Db, text: string): Promise<string[]> {
  if (!text.trim()) return []
  const { rows } = await db.execute<{ name: string }>(sql`
    select name from (
      select unnest(array[name, contact_person]) as name from partners
      union select unnest(array[name, legal_name, legal_representative, contact_person]) from workspaces
      union select person.name from workspace_members member join users person on person.id = member.user_id
      union select person.name from expense_claims claim join users person on person.id = claim.created_by
      union select name from employees
      union select employee_name from labor_contracts
      union select name from labor_persons
      union select payee_name from withheld_income
      union select unnest(array[party_a, party_b, counterparty_contact]) from contracts
      union select debtor_name from demand_letters
      union select unnest(array[buyer_name, seller_name]) from business_vat_invoices
      union select invoice_metadata ->> 'seller_name' from expense_items
      union select counterparty from bank_transactions
      union select account_holder from bank_accounts
      union select legal_name from related_parties
      union select recipient_name from data_transfers
    ) known, lower(regexp_replace(normalize(name, nfkc), '\\s', '', 'g')) as plain
    where length(plain) > 1 and strpos(${plainName(text).toLowerCase()}, plain) > 0`)
  return rows.map(({ name }) => name)
}
