/*
 * Turns what checks and queries have found into the shapes of the answer. Amounts become decimal
 * strings and an empty description of a bank line becomes null. Nothing is read from the database
 * here; callers bring the rows.
 */
import type { AccountSums } from '#domain/ledgers/books.ts'
import { absolute, toDecimal } from '#domain/money.ts'
import { type ClosePreflightCheck, canClose } from '#domain/period/closing.ts'
import type { FinanceDataQuality } from '#domain/period-end/api.ts'
import type { duplicateBankLines, latestIgnoredLines } from '../banking/index.ts'

type Issues = FinanceDataQuality['issues']
/**
 * Taken from what the query returns, so a column changed there shows up here when types are
 * checked.
 */
type BankTwins = Awaited<ReturnType<typeof duplicateBankLines>>[number]
type IgnoredLine = Awaited<ReturnType<typeof latestIgnoredLines>>[number]

export function readinessOf(checks: readonly ClosePreflightCheck[]) {
  // Splits the failed checks in two. Whatever isn't a blocker goes to the warnings, those of
  // severity info included; checks that didn't fail are dropped.
  const failed = (isBlocker: boolean) =>
    checks
      .filter(({ severity, status }) => status === 'fail' && (severity === 'blocker') === isBlocker)
      .map(({ message }) => ({ message }))
  return { can_close: canClose(checks), blockers: failed(true), warnings: failed(false) }
}

/**
 * The balance loses its sign, as being listed already says that the side is wrong: -120.00 is told
 * as 120.00.
 */
export const toWrongSided = ({
  id,
  code,
  name,
  type,
  closing,
  lines,
}: AccountSums): Issues['reverse_balance_accounts'][number] => ({
  account_id: id,
  code,
  name,
  type,
  balance: toDecimal(absolute(closing)),
  entry_count: lines,
})

export function toBankTwins(lines: BankTwins): Issues['duplicate_bank_transactions'][number] {
  // The first line speaks for all in day, amount and account, so a group can't be empty. The lists
  // below share one order: the same place in each is the same line.
  const [{ transactionDate: day, amount, accountName, bankAccountId }] = lines
  return {
    transaction_date: day,
    amount: toDecimal(amount),
    duplicate_count: lines.length,
    bank_account_name: accountName,
    reconciliation_url: `/reconciliation?account_id=${bankAccountId}&start_date=${day}&end_date=${day}&status=all`,
    transaction_ids: lines.map(({ id }) => id),
    statuses: lines.map(({ status }) => status),
    counterparties: lines.map(({ counterparty }) => counterparty),
    descriptions: lines.map(({ description }) => description || null),
    reference_numbers: lines.map(({ referenceNumber }) => referenceNumber),
  }
}

export const toIgnored = (line: IgnoredLine): Issues['ignored_bank_transactions'][number] => ({
  transaction_id: line.id,
  transaction_date: line.transactionDate,
  counterparty: line.counterparty,
  description: line.description || null,
  reference_number: line.referenceNumber,
  amount: toDecimal(line.amount),
})
