import { eq } from 'drizzle-orm'
import { levelOfAccount } from '#domain/bookkeeping/accounts.ts'
import type { Day } from '#domain/dates.ts'
import { branchesOf, fromItsStart, standsOnWrongSide, sumsIn } from '#domain/ledgers/books.ts'
import { knowTurnoverOf, missingBefore } from '#domain/ledgers/old-books.ts'
import type { TrialBalanceDiagnosis, TrialBalanceReport } from '#domain/ledgers/trial-balance.ts'
import { absolute, type Cents, formatFigure, sumOf, toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { books as begun } from '../period/tables.ts'
import { accountSums, firstDay, lastDay, onOwnSide, type Range, readBooks, reportTypeOf } from './balances.ts'
import { openingBalances } from './tables.ts'

interface OpeningRow {
  accountId: string
  day: Day
  debit: Cents
  credit: Cents
}

const openingRows = (db: Db): Promise<OpeningRow[]> =>
  db
    .select({
      accountId: openingBalances.accountId,
      day: begun.openingDate,
      debit: openingBalances.debit,
      credit: openingBalances.credit,
    })
    .from(openingBalances)
    .innerJoin(begun, eq(begun.workspaceId, openingBalances.workspaceId))
    .orderBy(openingBalances.accountId)
    .execute()

const excessOf = (rows: readonly OpeningRow[]): Cents => sumOf(rows.map(({ debit, credit }) => debit - credit))

export async function trialBalance(db: Db, range: Range): Promise<TrialBalanceReport> {
  const days = { start: range.start ?? firstDay, end: range.end ?? lastDay }
  const [books, opening] = await Promise.all([readBooks(db, [days]), openingRows(db)])
  const isWhole = knowTurnoverOf(books, days)
  const sums = isWhole ? fromItsStart(sumsIn(books, days)) : sumsIn(books, days)
  const isOff = excessOf(opening) !== 0n
  const counted = new Map(isOff ? opening.map((row) => [row.accountId, row]) : [])
  const shownSums = sums
    .map((account) => ({
      ...account,
      debit: account.debit + (counted.get(account.id)?.debit ?? 0n),
      credit: account.credit + (counted.get(account.id)?.credit ?? 0n),
    }))
    .filter(({ debit, credit, closing }) => debit !== 0n || credit !== 0n || closing !== 0n)
  const accounts = branchesOf(shownSums, books.accounts)
  const top = accounts.filter(({ code }) => levelOfAccount(code) === 0)
  const [debit, credit] = [sumOf(top.map((row) => row.debit)), sumOf(top.map((row) => row.credit))]
  return {
    accounts: accounts.map((account) => ({
      account_id: account.id,
      account_code: account.code,
      account_name: account.name,
      account_type: reportTypeOf(account),
      balance_direction: account.direction,
      debit_amount: toDecimal(account.debit),
      credit_amount: toDecimal(account.credit),
      balance: onOwnSide(account.closing, account.direction),
    })),
    total_debit: toDecimal(debit),
    total_credit: toDecimal(credit),
    difference: toDecimal(debit - credit),
    is_balanced: debit === credit,
    ...(range.start && !isWhole && { gap: missingBefore(books, '此前的发生额未录入，不含在借方和贷方金额中') }),
  }
}

const shown = 20
const sideOf = (net: Cents): string => `${net > 0n ? '借方' : '贷方'} ${formatFigure(absolute(net))}`

/**
 * Posted vouchers balance, so the cause lies in the opening balances. A row of just the difference lacks its counterpart;
 * one of half of it stands on the wrong side.
 */
export async function diagnoseTrialBalance(db: Db, range: Range): Promise<TrialBalanceDiagnosis> {
  const [sums, opening] = await Promise.all([accountSums(db, range), openingRows(db)])
  const difference = excessOf(opening)
  const isBalanced = difference === 0n
  const accounts = new Map(sums.map((account) => [account.id, account]))
  const suspects = isBalanced
    ? []
    : opening.flatMap(({ accountId, day, debit, credit }) => {
        const account = accounts.get(accountId)
        const net = debit - credit
        const reason =
          net === difference
            ? '与差额相等，可能漏录了对应科目'
            : net * 2n === difference
              ? '恰为差额的一半，可能记错了借贷方向'
              : undefined
        return account && reason ? [{ account, day, net, reason }] : []
      })
  suspects.sort((a, b) => a.account.code.localeCompare(b.account.code))
  const types = [...new Set(suspects.map(({ account }) => reportTypeOf(account)))]
  return {
    is_balanced: isBalanced,
    difference: toDecimal(difference),
    opening_imbalance: { has_issue: !isBalanced, diff: toDecimal(difference) },
    period_diffs: isBalanced ? [] : [{ period: `${opening[0]?.day} 期初`, diff: toDecimal(difference) }],
    type_diffs: types.map((type) => ({
      account_type: type,
      diff: toDecimal(sumOf(suspects.filter(({ account }) => reportTypeOf(account) === type).map(({ net }) => net))),
    })),
    abnormal_accounts: sums
      .filter(standsOnWrongSide)
      .slice(0, shown)
      .map((account) => ({
        account_code: account.code,
        account_name: account.name,
        account_type: reportTypeOf(account),
        total_debit: toDecimal(account.debit),
        total_credit: toDecimal(account.credit),
      })),
    suspicious_entries: suspects.slice(0, shown).map(({ account, day, net, reason }) => ({
      entry_number: '期初余额',
      date: day,
      description: `${account.code} ${account.name}：${sideOf(net)}，${reason}`,
      entry_diff: toDecimal(net),
    })),
  }
}
