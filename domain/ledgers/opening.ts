import { type AccountType, isValidAccountCode } from '../bookkeeping/accounts.ts'
import type { Account } from '../bookkeeping/api.ts'
import type { Day } from '../dates.ts'
import { type Cents, sumOf } from '../money.ts'
import type { TableRow } from '../table-files/api.ts'
import { amountIn } from '../table-files/cells.ts'

export interface OpeningAmounts {
  debit: Cents
  credit: Cents
  /** What the old books moved in their last year: with it, the balances of that year's start are known too. */
  yearDebit: Cents
  yearCredit: Cents
}

export interface OpeningRow extends OpeningAmounts {
  accountId: string
}

/** What isn't told of a row stays as it is stored. */
export type ToldAmounts = Pick<OpeningAmounts, 'debit' | 'credit'> & {
  yearDebit?: Cents | undefined
  yearCredit?: Cents | undefined
}

/** A row to store, with what its writer saw stored before: nobody writes over figures that they haven't seen. */
export interface OpeningChange extends ToldAmounts {
  accountId: string
  seen?: ToldAmounts | undefined
}

/** Books that begin within a year need to know how it began, or its forms can't be filled. */
export const beginsInMidYear = (openingDay: Day): boolean => !openingDay.endsWith('-12-31')

export function openingTotals<Row extends Pick<OpeningAmounts, 'debit' | 'credit'>>(
  rows: readonly Row[],
): {
  debit: Cents
  credit: Cents
  difference: Cents
} {
  const debit = sumOf(rows.map((row) => row.debit))
  const credit = sumOf(rows.map((row) => row.credit))
  return { debit, credit, difference: debit - credit }
}

/** The accounts that hold balances: those below which there are no others. */
export function leafAccounts(accounts: readonly Account[]): Account[] {
  const parents = new Set(accounts.map(({ parent_id }) => parent_id))
  return accounts.filter(({ id }) => !parents.has(id))
}

const typeLabels: Record<AccountType, string> = {
  asset: '资产',
  liability: '负债',
  equity: '权益',
  cost: '费用',
  profit_loss: '损益',
}

export const openingTemplate = (accounts: readonly Account[]): string[][] => [
  ['科目代码', '科目名称', '科目类型', '借方余额', '贷方余额'],
  ...accounts.map(({ code, name, account_type }) => [code, name, typeLabels[account_type], '0.00', '0.00']),
]

/** How programs number accounts below others without a sign in between: 100201, 10020103, 1002001, 1002001003, 10020001. */
const steps = [/^(\d{4})(\d\d)(\d\d)?$/, /^(\d{4})(\d{3})(\d{3})?$/, /^(\d{4})(\d{4})$/]

/**
 * The account that a cell names, whatever its program writes for 1002.01. Spreadsheet programs take 1002.10 for a number
 * and drop its zero; 1002.1 is no code, so there is no doubt.
 */
export function accountCodeIn(cell: string): string | undefined {
  const plain = cell.normalize('NFKC').trim()
  const written = plain.replace(/\.\d$/, '$&0').split(/[._-]/)
  const readings = written.length > 1 ? [written] : [written, ...steps.map((step) => step.exec(plain)?.slice(1) ?? [])]
  return readings
    .map(([first = '', ...below]) => [first, ...below.filter(Boolean).map(twoDigits)].join('.'))
    .find((code) => isValidAccountCode(code) && !code.includes('.00'))
}

/** Longer numbers fit where they begin with zeros. */
const twoDigits = (number: string): string => number.replace(/^0+(?=\d\d$)/, '').padStart(2, '0')

export interface ReadOpening {
  rows: (ToldAmounts & { accountId: string })[]
  /** Codes of lines that couldn't be taken: cut off, no such account to hold a balance, or no amounts. */
  skipped: string[]
}

/** Whether a heading says that other amounts stand where the template has its balances, as in files of other programs. */
export const isOtherTable = (heading: TableRow | undefined): boolean => {
  const [, , , debit = '', credit = ''] = heading?.cells ?? []
  return /贷|累计|发生/.test(debit) || /借|累计|发生/.test(credit)
}

/** The lines of a filled-in template. Of several for one account, the last counts; one that is cut off tells nothing. */
export function readOpeningLines(lines: readonly TableRow[], accounts: readonly Account[]): ReadOpening {
  const byCode = new Map(accounts.map((account) => [account.code, account.id]))
  const result: ReadOpening = { rows: [], skipped: [] }
  for (const { cells } of lines.slice(1)) {
    const [text = '', , , debitCell, creditCell] = cells
    const accountId = byCode.get(accountCodeIn(text) ?? '')
    const [debit, credit] = [debitCell, creditCell].map((cell) => (cell === undefined ? undefined : amountIn(cell)))
    if (accountId && debit !== undefined && credit !== undefined) result.rows.push({ accountId, debit, credit })
    else result.skipped.push(text || '（空）')
  }
  return result
}
