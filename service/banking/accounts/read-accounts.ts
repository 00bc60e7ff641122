/*
 * Reads bank accounts and puts them into the form that the API answers with. The stored row is
 * joined in memory with two balances: the bank's, from bank_balances, and that of the books on the
 * company's current day. Lists and single accounts take the same path, so they show the same
 * figures; findBankAccount alone returns the bare row.
 */
import { asc, eq, type SQL, sql } from 'drizzle-orm'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import { type Cents, toDecimal } from '#domain/money.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { bankAccounts } from '../tables.ts'
import { type BankAccountRow, bookBalancesOn } from './book-balance.ts'

async function standingOf(db: Db, accountIds: readonly string[]) {
  const { rows } = await db.execute<{ id: string; balance: string; unmatched: number }>(sql`
    select bank_account_id as id, balance, unmatched from bank_balances
    where bank_account_id = any(${sql.param(accountIds)}::uuid[])`)
  // Keyed by account, since the rows come in no particular order and an account may have none.
  return new Map(rows.map(({ id, balance, unmatched }) => [id, { balance: BigInt(balance), unmatched }]))
}

/** What people type, but for the balance, which moves on with the lines. */
export const typedFields = fields(
  'account_name bank_name account_number account_type currency ledger_account_id account_holder opening_date description',
)
const ownFields = fields('id last_sync_at is_active')

const toBankAccount = (row: BankAccountRow, current: Cents, booked: Cents, unmatched: number): BankAccount => ({
  ...ownFields.toPayload(row),
  ...typedFields.toPayload(row),
  current_balance: toDecimal(current),
  book_balance: toDecimal(booked),
  unmatched_count: unmatched,
})

export async function readBankAccounts(db: Db, now: Date, wanted: { where?: SQL; limit?: number } = {}) {
  const query = db.select().from(bankAccounts).where(wanted.where).orderBy(asc(bankAccounts.id))
  // A limit of zero counts as no limit.
  const rows = await (wanted.limit ? query.limit(wanted.limit) : query)
  // This answers by position, not by id: booked[0] belongs to rows[0]. Keep the rows in this order
  // until they are mapped below.
  const booked = await bookBalancesOn(db, rows, await companyDay(db, now))
  const standing = await standingOf(
    db,
    rows.map(({ id }) => id),
  )
  return rows.map((row, place) => {
    // An account without a row in bank_balances shows its stored balance and nothing unmatched.
    const { balance = row.currentBalance, unmatched = 0 } = standing.get(row.id) ?? {}
    return toBankAccount(row, balance, booked[place] ?? 0n, unmatched)
  })
}

export async function readBankAccount(db: Db, id: string, now: Date): Promise<BankAccount> {
  const [account] = await readBankAccounts(db, now, { where: eq(bankAccounts.id, id) })
  if (!account) throw notFound('银行账户')
  return account
}

/**
 * Takes no lock. Whoever is about to change the account needs lockBankAccount instead.
 */
export async function findBankAccount(db: Db, id: string) {
  const [account] = await db
    .select()
    .from(bankAccounts)
    .where(eq(bankAccounts.id, existingId(id, '银行账户')))
  if (!account) throw notFound('银行账户')
  return account
}
