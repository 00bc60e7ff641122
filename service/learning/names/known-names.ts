/*
 * Finds out which known people and companies a text mentions, and hides them. `hideNames` searches
 * all its texts at once, for full names and for short forms, and hands both to `anonymise`. The
 * stored names are compared in a plain form: normalised, without blanks and in lower case.
 */
import { type SQL, sql } from 'drizzle-orm'
import { pairsOf, plainName } from '#domain/text.ts'
import type { Db } from '../../core/database/database.ts'
import { anonymise } from './anonymise.ts'
import { shortNamesOf } from './short-name.ts'

/** Everybody whom the company knows: those who have left it, too. */
const known = sql`(
  select name, lower(regexp_replace(normalize(name, nfkc), '\\s', '', 'g')) as plain from (
    select unnest(array[name, contact_person]) as name from partners
    union select unnest(array[name, legal_name, legal_representative, contact_person]) from workspaces
    union select person.name from workspace_members member join users person on person.id = member.user_id
    union select person.name from expense_claims claim join users person on person.id = claim.created_by
    union select name from voucher_signers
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
  ) everybody
) known`

/**
 * The condition may use `name` and `plain`. It names no workspace, so the rows are those that the
 * given handle can see.
 */
async function knownWhere(db: Db, condition: SQL): Promise<string[]> {
  const { rows } = await db.execute<{ name: string }>(sql`select name from ${known} where ${condition}`)
  return rows.map(({ name }) => name)
}

/** Those whom the text names in full. */
export async function namesIn(db: Db, text: string): Promise<string[]> {
  if (!text.trim()) return []
  // A single character is no name here, or it would be cut out of ordinary words.
  return knownWhere(db, sql`length(plain) > 1 and strpos(${plainName(text).toLowerCase()}, plain) > 0`)
}

/** What the text calls companies for short. */
export async function shortNamesIn(db: Db, text: string): Promise<string[]> {
  // Pairs of neighbouring characters serve as a sieve: 上海星河贸易有限公司 shares 星河 with 支付星河货款 and is
  // kept, and `shortNamesOf` then decides whether the text really names it.
  const pairs = sql.param([...pairsOf(text.toLowerCase())])
  const sharesPair = sql`exists (
    select from generate_series(1, length(plain) - 1) place where substr(plain, place, 2) = any(${pairs}::text[]))`
  return shortNamesOf(await knownWhere(db, sharesPair), text)
}

/** Texts as people and models may read them: without numbers and amounts, and without whom the company knows by now. */
export async function hideNames(db: Db, texts: readonly string[], others: readonly string[] = []): Promise<string[]> {
  const all = texts.join('\n')
  // The order of this list doesn't matter, as `anonymise` takes the longest name first.
  const names = [...others, ...(await namesIn(db, all)), ...(await shortNamesIn(db, all))]
  // One result for each text, in the same order: callers match them by position.
  return texts.map((text) => anonymise(text, names))
}
