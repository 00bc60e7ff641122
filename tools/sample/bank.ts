/*
 * Derives bank accounts and their statements from vouchers that are already in the database. For
 * each account a query gives the movements with a running balance, which become bank transactions:
 * posted vouchers are matched to their entry, the others stay unmatched. The basic account is then
 * reconciled for last month, with the balance of its last line in that month. Vouchers and
 * sub-accounts therefore have to be written first.
 */
import { sql } from 'drizzle-orm'
import type { VoucherStatus } from '#domain/bookkeeping/vouchers.ts'
import { addDays, addMonths, type Day, firstOfMonth } from '#domain/dates.ts'
import { absolute, toDecimal } from '#domain/money.ts'
import { createBankAccount } from '#service/banking/accounts/save-account.ts'
import { reconciliationOf } from '#service/banking/reconciliation/reconciliation.ts'
import { storeReconciliation } from '#service/banking/reconciliation/records.ts'
import { bankTransactions } from '#service/banking/tables.ts'
import type { Author } from '#service/bookkeeping/index.ts'
import type { Db } from '#service/core/database/database.ts'
import { newId } from '#service/core/ids.ts'
import { insertAll } from './insert-all.ts'
import { bankAccounts, subAccounts } from './names.ts'

/**
 * Amounts arrive as strings and go straight into `BigInt`, so they never pass through a
 * floating-point number.
 */
interface Moved extends Record<string, unknown> {
  entryId: string
  day: Day
  status: VoucherStatus
  text: string
  partner: string | null
  amount: string
  /** Everything that the account has moved up to here. */
  balance: string
}

/** What the bank tells of an account from a day on: the same as the vouchers, whatever has become of them. */
const movedOn = (db: Db, code: string, first: Day, last: Day) =>
  db.execute<Moved>(sql`
    select * from (
      select entry.id as "entryId", entry.entry_date as day, entry.status, entry.description as text,
        (select min(partner.name) from journal_entry_lines other join partners partner on partner.id = other.partner_id
          where other.entry_id = entry.id) as partner,
        line.debit - line.credit as amount,
        sum(line.debit - line.credit) over (order by entry.entry_date, entry.entry_number, line.line_order) as balance
      from journal_entry_lines line
      join journal_entries entry on entry.id = line.entry_id
      join accounts account on account.id = line.account_id
      where account.code = ${code} and entry.entry_date <= ${last}
      order by entry.entry_date, entry.entry_number, line.line_order
    ) moved where day >= ${first}`)

/** Two months of bank statements up to yesterday. What isn't posted yet waits to be matched. */
export async function keepBankAccounts(db: Db, author: Author, today: Day, now: Date): Promise<void> {
  // Read once for the whole loop, which looks up each ledger account's id by its code.
  const { rows: accounts } = await db.execute<{ id: string; code: string }>(sql`select id, code from accounts`)
  // With today at 2027-01-05, `first` is 2026-12-01 and `eve` is 2026-12-31.
  const first = firstOfMonth(addMonths(today, -1))
  const eve = addDays(firstOfMonth(today), -1)
  for (const [code, account_number] of Object.entries(bankAccounts)) {
    const name = subAccounts[code as keyof typeof subAccounts]
    const account = await createBankAccount(
      db,
      author.workspaceId,
      {
        account_name: name,
        bank_name: name.slice(0, 4),
        account_number,
        account_type: name.endsWith('基本户') ? 'basic' : 'general',
        currency: 'CNY',
        ledger_account_id: accounts.find((candidate) => candidate.code === code)?.id ?? '',
      },
      now,
    )
    // The query sums the balance before it drops the days before `first`, so the first line
    // already includes what the account held earlier. Filtering inside the inner select would
    // start the balance from zero.
    const { rows: moved } = await movedOn(db, code, first, addDays(today, -1))
    // The bank sees the account from the other side: a ledger amount of 500, a debit, is a
    // `credit` of 500 on the statement, and -500 is a `debit` of 500. The sign lives on in the
    // type alone.
    const lines = moved.map(({ entryId, day, status, text, partner, amount, balance }) => ({
      workspaceId: author.workspaceId,
      id: newId(now.getTime()),
      bankAccountId: account.id,
      transactionDate: day,
      transactionType: BigInt(amount) > 0n ? ('credit' as const) : ('debit' as const),
      amount: absolute(BigInt(amount)),
      currency: 'CNY',
      description: text,
      counterparty: partner,
      balance: BigInt(balance),
      status: status === 'posted' ? ('matched' as const) : ('unmatched' as const),
      ...(status === 'posted' && { matchedJournalEntryId: entryId, matchedHow: 'exact' as const }),
      createdAt: now,
      updatedAt: now,
    }))
    await insertAll(db, bankTransactions, lines)
    // Counts on the lines being in the order of their days. The last one up to `eve` carries the
    // closing balance of the month; an account that didn't move in that month has none and isn't
    // reconciled.
    const last = lines.findLast(({ transactionDate }) => transactionDate <= eve)
    if (last && account.account_type === 'basic')
      await reconcile(db, author, { id: account.id, first, eve, balance: last.balance }, now)
  }
}

/** Last month, of the account that has most of it. */
async function reconcile(
  db: Db,
  author: Author,
  { id, first, eve, balance }: { id: string; first: Day; eve: Day; balance: bigint },
  now: Date,
): Promise<void> {
  // The book side is worked out from the database; only the bank's balance is handed in.
  const statement = await reconciliationOf(db, { bankAccountId: id, start: first, end: eve, bankBalance: balance })
  const seen = {
    bank_account_id: id,
    period_start: first,
    period_end: eve,
    bank_statement_balance: toDecimal(balance),
    book_balance: statement.bookBalance,
    adjusted_book_balance: statement.adjustedBookBalance,
    adjusted_bank_balance: statement.adjustedBankBalance,
  }
  await storeReconciliation(db, author, seen, now)
}
