/*
 * Collects the cash journal and the bank journal for a range of days. Both first count the lines
 * from the daily sums and refuse a range that is too long, so that the later reads stay bounded.
 * Cash is told as one account through the account ledger, while bank lines are grouped by account
 * with a running balance for each.
 */
import { eq, sql } from 'drizzle-orm'
import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import { type BankJournalRow, type CashJournalResult, mostJournalLines } from '#domain/ledgers/api.ts'
import { toDecimal } from '#domain/money.ts'
import { accounts } from '../bookkeeping/tables.ts'
import type { Db } from '../core/database/database.ts'
import { tooManyRows } from '../core/refusal.ts'
import { accountLedger } from './account-ledger.ts'
import { accountSums, firstDay, lastDay, type Range } from './balances.ts'
import { byAccount, family, linesOf, withBalances } from './lines.ts'

/** Refused by the kept counts: nobody waits while lines are collected that can't be sent. */
async function checkLength(db: Db, code: string, { start = firstDay, end = lastDay }: Range): Promise<void> {
  // Open ends of the range fall back to the first and last day. With no sums in the range the
  // coalesce gives 0, and the cast makes it an integer.
  const { rows } = await db.execute<{ lines: number }>(sql`
    select coalesce(sum(lines), 0)::int as lines from account_day_sums
    where account_id = ${family(code)} and day between ${start} and ${end}`)
  // Exactly `mostJournalLines` still passes, which the single page in `cashJournal` relies on.
  if ((rows[0]?.lines ?? 0) > mostJournalLines) throw tooManyRows(mostJournalLines)
}

/**
 * The answer when the chart has no cash account; its code also serves to look that account up.
 */
const noCash: CashJournalResult = {
  cashAccount: { code: AccountCodes.cash, name: '库存现金' },
  openingBalance: toDecimal(0n),
  entries: [],
  totalDebit: toDecimal(0n),
  totalCredit: toDecimal(0n),
  closingBalance: toDecimal(0n),
}

/** The till with every account below it, as one. */
export async function cashJournal(db: Db, range: Range): Promise<CashJournalResult> {
  const [till] = await db.select({ id: accounts.id }).from(accounts).where(eq(accounts.code, noCash.cashAccount.code))
  if (!till) return noCash
  await checkLength(db, noCash.cashAccount.code, range)
  // One page takes in the whole journal, because `checkLength` has already refused anything longer
  // than this page size.
  const { account, summary, entries } = await accountLedger(db, till.id, {
    ...range,
    page: 1,
    pageSize: mostJournalLines,
  })
  return {
    cashAccount: { code: account.code, name: account.name },
    openingBalance: summary.opening_balance,
    entries,
    totalDebit: summary.total_debit,
    totalCredit: summary.total_credit,
    closingBalance: summary.closing_balance,
  }
}

/** Each bank account's lines with a balance of its own, which is what has come less what has gone. */
export async function bankJournal(db: Db, range: Range, code: string = AccountCodes.bank): Promise<BankJournalRow[]> {
  await checkLength(db, code, range)
  const [sums, lines] = await Promise.all([
    accountSums(db, range),
    linesOf(db, sql`account_id = ${family(code)}`, range),
  ])
  const groups = byAccount(lines)
  // The sums are not narrowed to the family of the code; the lines are, so other accounts find no
  // group here. The inner `code` is the account's own and hides the parameter.
  return sums.flatMap(({ id, code, name, opening }) =>
    withBalances(groups.get(id) ?? [], opening, 'debit').map(({ debit_amount, credit_amount, ...line }) => ({
      ...line,
      account_id: id,
      account_code: code,
      account_name: name,
      debit: debit_amount,
      credit: credit_amount,
    })),
  )
}
