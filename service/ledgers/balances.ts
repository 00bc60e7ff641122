import { sql } from 'drizzle-orm'
import type { AccountType, BalanceDirection } from '#domain/bookkeeping/accounts.ts'
import type { Day } from '#domain/dates.ts'
import type { AccountBalance, ReportAccountType } from '#domain/ledgers/api.ts'
import {
  type AccountSums,
  evaluateFormula,
  type StatementAmounts,
  type StatementFormula,
} from '#domain/ledgers/statement-lines.ts'
import { type Cents, toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database.ts'

export interface Range {
  start?: Day | undefined
  end?: Day | undefined
}

interface Row extends Record<string, unknown> {
  id: string
  code: string
  name: string
  type: AccountType
  direction: BalanceDirection
  opening: string
  debit: string
  credit: string
  transferred: string
}

export const firstDay = '0001-01-01'
export const lastDay = '9999-12-31'

/** Every account that ever held or moved anything up to the end of the range, by code. Parents without their children. */
export async function accountSums(db: Db, { start = firstDay, end = lastDay }: Range): Promise<AccountSums[]> {
  const { rows } = await db.execute<Row>(sql`
    select a.id, a.code, a.name, a.account_type as type, a.balance_direction as direction,
      coalesce(o.debit - o.credit, 0) + coalesce(m.before, 0) as opening,
      coalesce(m.debit, 0) as debit, coalesce(m.credit, 0) as credit, coalesce(m.transferred, 0) as transferred
    from accounts a
    left join opening_balances o on o.account_id = a.id
    left join (
      select account_id,
        sum(debit - credit) filter (where day < ${start}) as before,
        sum(debit) filter (where day >= ${start}) as debit,
        sum(credit) filter (where day >= ${start}) as credit,
        sum(debit - credit) filter (where day >= ${start} and kind = 'closing') as transferred
      from account_day_sums where day <= ${end} group by account_id
    ) m on m.account_id = a.id
    where m.account_id is not null or o.account_id is not null
    order by a.code`)
  return rows.map(({ id, code, name, type, direction, ...row }) => {
    const [opening, debit, credit] = [BigInt(row.opening), BigInt(row.debit), BigInt(row.credit)]
    const closing = opening + debit - credit
    return { id, code, name, type, direction, opening, debit, credit, transferred: BigInt(row.transferred), closing }
  })
}

/** Reports know revenue and expense where the chart knows profit and loss accounts and cost accounts. */
export const reportTypeOf = ({ type, direction }: Pick<AccountSums, 'type' | 'direction'>): ReportAccountType => {
  if (type === 'cost') return 'expense'
  if (type !== 'profit_loss') return type
  return direction === 'credit' ? 'revenue' : 'expense'
}

/** As people read it: positive on the account's own side. */
export const onOwnSide = (amount: Cents, direction: BalanceDirection): string =>
  toDecimal(direction === 'debit' ? amount : -amount)

export async function accountBalances(db: Db, range: Range, type?: ReportAccountType): Promise<AccountBalance[]> {
  const sums = await accountSums(db, range)
  return sums
    .map((account) => ({
      account_id: account.id,
      account_code: account.code,
      account_name: account.name,
      account_type: reportTypeOf(account),
      balance_direction: account.direction,
      opening_balance: onOwnSide(account.opening, account.direction),
      total_debit: toDecimal(account.debit),
      total_credit: toDecimal(account.credit),
      balance: onOwnSide(account.closing, account.direction),
    }))
    .filter(({ account_type }) => !type || account_type === type)
}

/** The lines of a statement, and what each is made of, from a table of formulas. */
export async function statementLines<Key extends string>(
  db: Db,
  formulas: Record<Key, StatementFormula>,
  range: Range,
): Promise<Record<Key, StatementAmounts>> {
  const sums = await accountSums(db, range)
  const lines = Object.entries<StatementFormula>(formulas).map(([key, formula]) => [
    key,
    evaluateFormula(formula, sums),
  ])
  return Object.fromEntries(lines) as Record<Key, StatementAmounts>
}

/** Accounts that hold something on the other side than their own: an advance booked as a claim, a line on the wrong side. */
export async function accountsOnWrongSide(db: Db, range: Range): Promise<AccountSums[]> {
  const sums = await accountSums(db, range)
  return sums.filter(({ closing, direction }) => (direction === 'debit' ? closing < 0n : closing > 0n))
}
