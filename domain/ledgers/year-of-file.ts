import type { AccountType, BalanceDirection } from '../bookkeeping/accounts.ts'
import { toCents, toDecimal } from '../money.ts'
import type { BookAccount } from './books.ts'
import { accountsToOpen } from './new-accounts.ts'
import { type IncomeGap, incomeGapOf } from './old-books.ts'
import type { OpeningBalanceImportRow } from './opening-import.ts'

interface ChartAccount {
  code: string
  name: string
  account_type: AccountType
  balance_direction: BalanceDirection
}

/** What doesn't fit in the year that a file tells of, with its accounts under their codes of our chart. */
export function gapInFile(
  rows: readonly OpeningBalanceImportRow[],
  chart: readonly ChartAccount[],
): IncomeGap | undefined {
  const known = chart.map(({ account_type: accountType, balance_direction: balanceDirection, ...account }) => ({
    ...account,
    accountType,
    balanceDirection,
  }))
  const opened = accountsToOpen(rows, known) ?? []
  const moved = new Map(
    rows.map(({ accountCode, yearDebit = '0', yearCredit = '0' }) => [
      accountCode,
      { debit: toCents(yearDebit), credit: toCents(yearCredit) },
    ]),
  )
  return incomeGapOf(
    [...chart, ...opened].map(
      ({ code, name, account_type, balance_direction }): BookAccount => ({
        ...{ id: code, code, name, type: account_type, direction: balance_direction },
        movedBefore: moved.get(code),
      }),
    ),
  )
}

/** Takes what an account moved against its own kind off both of its sides, as if it had been written in red. */
export const withContrary = (
  rows: readonly OpeningBalanceImportRow[],
  code: string,
  { amount }: IncomeGap,
): OpeningBalanceImportRow[] =>
  rows.map((row) => {
    if (row.accountCode !== code) return row
    const less = (text = '0') => toDecimal(toCents(text) - amount)
    return { ...row, yearDebit: less(row.yearDebit), yearCredit: less(row.yearCredit) }
  })
