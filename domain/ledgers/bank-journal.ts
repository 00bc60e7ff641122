/*
 * Turns a flat list of bank rows into one journal per account, with its lines, totals and the
 * balances at both ends. Rows are gathered by account id, and the finished journals are put in
 * order of account code. Sums are taken in cents and turned back into decimal text at the end.
 */
import { sumOf, toCents, toDecimal } from '../money.ts'
import type { BankJournalRow, LedgerLine } from './api.ts'

export interface BankJournalGroup {
  account: { id: string; code: string; name: string }
  entries: LedgerLine[]
  openingBalance: string
  closingBalance: string
  totalDebit: string
  totalCredit: string
}

/**
 * Compares by code unit, without regard to locale, so the order is the same on every machine.
 */
const byText = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0)

/** The order of every ledger: numbers that have outgrown their zeros come after the shorter ones. */
const byPlace = (a: BankJournalRow, b: BankJournalRow): number =>
  byText(a.entry_date, b.entry_date) ||
  a.entry_number.length - b.entry_number.length ||
  byText(a.entry_number, b.entry_number)

const toLine = ({ id, entry_date, entry_number, description, debit, credit, balance }: BankJournalRow): LedgerLine => ({
  id,
  entry_date,
  entry_number,
  description,
  debit_amount: debit,
  credit_amount: credit,
  balance,
})

/** A journal for each account, by code. What stood before the first line follows from it. */
export function groupBankJournal(rows: readonly BankJournalRow[]): BankJournalGroup[] {
  const groups = new Map<string, BankJournalRow[]>()
  for (const row of rows) {
    const group = groups.get(row.account_id)
    if (group) group.push(row)
    else groups.set(row.account_id, [row])
  }
  return [...groups.values()]
    .flatMap((lines) => {
      const [first, last] = [lines[0], lines.at(-1)]
      // A group is made with its first row, so it is not empty; the test is there for the types.
      if (!first || !last) return []
      // A row's balance already includes the row itself. With a credit of 150.50 and a balance of
      // 849.50, moved is -150.50 and the opening balance 1000.00.
      const moved = toCents(first.debit) - toCents(first.credit)
      return {
        account: { id: first.account_id, code: first.account_code, name: first.account_name },
        entries: [...lines].sort(byPlace).map(toLine),
        openingBalance: toDecimal(toCents(first.balance) - moved),
        closingBalance: last.balance,
        totalDebit: toDecimal(sumOf(lines.map(({ debit }) => toCents(debit)))),
        totalCredit: toDecimal(sumOf(lines.map(({ credit }) => toCents(credit)))),
      }
    })
    .sort((a, b) => byText(a.account.code, b.account.code))
}
