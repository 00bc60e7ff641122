import { type AccountType, isValidAccountCode } from '../bookkeeping/accounts.ts'
import type { Account } from '../bookkeeping/api.ts'
import { type Cents, parseAmount, sumOf } from '../money.ts'

export interface OpeningRow {
  accountId: string
  debit: Cents
  credit: Cents
}

export function openingTotals(rows: readonly OpeningRow[]): { debit: Cents; credit: Cents; difference: Cents } {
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

/** Spreadsheet programs take 1002.10 for a number and drop its zero; 1002.1 is no code, so there is no doubt. */
const restored = (code: string): string => (isValidAccountCode(code) ? code : `${code}0`)

export interface ReadOpening {
  rows: OpeningRow[]
  /** Codes of lines that couldn't be taken: no such account to hold a balance, or no amounts. */
  skipped: string[]
}

/** The lines of a filled-in template. Of several for one account, the last counts. */
export function readOpeningLines(lines: readonly (readonly string[])[], accounts: readonly Account[]): ReadOpening {
  const byCode = new Map(accounts.map((account) => [account.code, account.id]))
  const result: ReadOpening = { rows: [], skipped: [] }
  for (const [code = '', , , debitText = '', creditText = ''] of lines.slice(1)) {
    const accountId = byCode.get(code) ?? byCode.get(restored(code))
    const [debit, credit] = [debitText, creditText].map((text) => (text === '' ? 0n : parseAmount(text)))
    if (accountId && debit !== undefined && credit !== undefined) result.rows.push({ accountId, debit, credit })
    else result.skipped.push(code || '（空）')
  }
  return result
}
