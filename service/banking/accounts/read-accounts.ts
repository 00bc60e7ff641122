import { asc, eq, type SQL, sql } from 'drizzle-orm'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import { type Cents, toDecimal } from '#domain/money.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { bankAccounts } from '../tables.ts'
import { type BankAccountRow, bookBalancesOn } from './book-balance.ts'

/**
 * What each account holds, and how many of its lines wait for a voucher. Whatever told its balance last counts, the bank
 * or a person, with the lines that have come since. A line that is ignored tells nothing.
 */
async function standingOfLines(
  db: Db,
  accountIds: readonly string[],
): Promise<Map<string, { balance: Cents; unmatched: number }>> {
  const { rows } = await db.execute<{ id: string; balance: string; unmatched: number }>(sql`
    select account.id, count(*) filter (where line.status = 'unmatched')::int as unmatched,
      coalesce(told.balance, account.current_balance) + coalesce(sum(
        case line.transaction_type when 'credit' then line.amount else -line.amount end) filter (
        where line.status <> 'ignored' and case when told.id is null
          then line.transaction_date > coalesce(account.balance_day, '-infinity')
          else (line.transaction_date, line.id) > (told.transaction_date, told.id) end
      ), 0) as balance
    from bank_accounts account
    left join lateral (
      select id, transaction_date, balance from bank_transactions last
      where last.workspace_id = account.workspace_id and last.bank_account_id = account.id and last.balance is not null
        and last.status <> 'ignored' and last.transaction_date > coalesce(account.balance_day, '-infinity')
      order by transaction_date desc, id desc limit 1
    ) told on true
    join bank_transactions line on line.workspace_id = account.workspace_id and line.bank_account_id = account.id
    where account.id = any(${sql.param(accountIds)}::uuid[])
    group by account.workspace_id, account.id, told.id, told.transaction_date, told.balance`)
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
  const rows = await (wanted.limit ? query.limit(wanted.limit) : query)
  const booked = await bookBalancesOn(db, rows, await companyDay(db, now))
  const lines = await standingOfLines(
    db,
    rows.map(({ id }) => id),
  )
  return rows.map((row, place) => {
    const { balance = row.currentBalance, unmatched = 0 } = lines.get(row.id) ?? {}
    return toBankAccount(row, balance, booked[place] ?? 0n, unmatched)
  })
}

export async function readBankAccount(db: Db, id: string, now: Date): Promise<BankAccount> {
  const [account] = await readBankAccounts(db, now, { where: eq(bankAccounts.id, id) })
  if (!account) throw notFound('银行账户')
  return account
}

export async function findBankAccount(db: Db, id: string) {
  const [account] = await db
    .select()
    .from(bankAccounts)
    .where(eq(bankAccounts.id, existingId(id, '银行账户')))
  if (!account) throw notFound('银行账户')
  return account
}
