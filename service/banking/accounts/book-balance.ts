import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { type Cents, sumOf, toCents } from '#domain/money.ts'
import { bookCurrencyOf } from '../../core/companies/book-currency.ts'
import type { Db } from '../../core/database/database.ts'
import { ownBalancesOn } from '../../ledgers/index.ts'
import { outstandingOn } from '../outstanding.ts'
import type { bankAccounts } from '../tables.ts'

export type BankAccountRow = typeof bankAccounts.$inferSelect

/** What the books say that bank accounts held at the end of a day, each in its own currency, in the order given. */
export async function bookBalancesOn(db: Db, accounts: readonly BankAccountRow[], day: Day): Promise<Cents[]> {
  const bookCurrency = await bookCurrencyOf(db)
  const isForeign = ({ currency }: BankAccountRow) => currency !== bookCurrency
  // Their queries go out together, so that ten accounts are read almost as fast as one.
  const openingOrNone = (account: BankAccountRow) => (isForeign(account) ? openingOf(db, account) : 0n)
  const [booked, ...openings] = await Promise.all([
    bookedOn(db, accounts, day, isForeign),
    ...accounts.map(openingOrNone),
  ])
  return booked.map((balance, place) => balance + (openings[place] ?? 0n))
}

export async function bookBalanceOn(db: Db, account: BankAccountRow, day: Day): Promise<Cents> {
  const [balance = 0n] = await bookBalancesOn(db, [account], day)
  return balance
}

const ledgerAccountsOf = ({ ledgerAccountId, earlierLedgerAccountIds }: BankAccountRow): string[] => [
  ledgerAccountId,
  ...earlierLedgerAccountIds,
]

async function bookedOn(
  db: Db,
  accounts: readonly BankAccountRow[],
  day: Day,
  isForeign: (account: BankAccountRow) => boolean,
): Promise<Cents[]> {
  const foreign = accounts.filter(isForeign).flatMap(ledgerAccountsOf)
  const balances = await ownBalancesOn(db, accounts.flatMap(ledgerAccountsOf), foreign, day)
  return accounts.map((account) => {
    const booked = ledgerAccountsOf(account).map((id) => {
      const own = balances.get(id)
      return (isForeign(account) ? own?.currencies[account.currency] : own?.balance) ?? 0n
    })
    return sumOf(booked)
  })
}

/**
 * What a foreign account held before the books, whose opening balances know only their own currency: as much as lets
 * books and bank agree on the day before they are first compared. It is worked out anew each time, since vouchers from
 * before that day, or a better balance, may still come.
 */
async function openingOf(db: Db, account: BankAccountRow): Promise<Cents> {
  const start = await firstKnownBalance(db, account)
  if (!start) return 0n
  const [booked = 0n] = await bookedOn(db, [account], start.day, () => true)
  const outstanding = await outstandingOn(db, account.id, start.day, 1)
  const total = (kind: keyof typeof outstanding) => toCents(outstanding[kind].totalAmount)
  const onlyBooked = total('companyRecordedBankNot') - total('companyPaidBankNot')
  const onlyAtTheBank = total('bankRecordedCompanyNot') - total('bankPaidCompanyNot')
  const opening = start.balance + onlyBooked - onlyAtTheBank - booked
  // The form begins with zero, which then says nothing: no account held less than nothing before.
  return opening < 0n && !start.isTold ? 0n : opening
}

interface KnownBalance {
  day: Day
  balance: Cents
  /** By the bank, or by a person who typed more than the zero with which the form begins. */
  isTold: boolean
}

/**
 * What the bank held on the day before its lines are compared with the books: by the first balance that its statements
 * tell, else by the one that somebody typed, each less the lines until then. Without lines it is the typed one's day.
 */
async function firstKnownBalance(
  db: Db,
  { id, currentBalance, balanceDay }: BankAccountRow,
): Promise<KnownBalance | undefined> {
  const { rows } = await db.execute<{ day: Day; moved: string; before: string | null; until_typed: string }>(sql`
    with own as materialized (
      select id, transaction_date as day, balance, moved, sum(moved) over (order by transaction_date, id) as moved_so_far
      from bank_transactions
      cross join lateral (select case transaction_type when 'credit' then amount else -amount end as moved) line
      where bank_account_id = ${id} and status <> 'ignored'
    ),
    eve as (
      select greatest(date_trunc('month', min(day))::date - 1, (select opening_date from books)) as day
      from own having count(*) > 0
    )
    select eve.day::text as day,
      (select coalesce(sum(moved), 0) from own where own.day <= eve.day) as moved,
      (select balance - moved_so_far from own where balance is not null order by own.day, id limit 1) as before,
      (select coalesce(sum(moved), 0) from own where own.day <= ${balanceDay}::date) as until_typed
    from eve`)
  const [lines] = rows
  const isTyped = currentBalance !== 0n
  if (!lines) return balanceDay ? { day: balanceDay, balance: currentBalance, isTold: isTyped } : undefined
  const before = lines.before === null ? currentBalance - BigInt(lines.until_typed) : BigInt(lines.before)
  return { day: lines.day, balance: before + BigInt(lines.moved), isTold: isTyped || lines.before !== null }
}
