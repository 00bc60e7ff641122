import { plays } from '../bookkeeping/chart-roles.ts'
import { addDays, firstOfYear } from '../dates.ts'
import { type Cents, sumOf } from '../money.ts'
import { areOfEarlierYears, namesOn } from './account-names.ts'
import type { BookAccount, Books, Range, Sides } from './books.ts'

interface LastYear {
  /** What each account moved; undefined where nobody has told, or not in balance. */
  moved: ReadonlyMap<string, Sides> | undefined
  /** What was earned, by account, debit above zero; undefined where it can't be told from the balances. */
  earned: ReadonlyMap<string, Cents> | undefined
}

const netOf = ({ debit, credit }: Sides): Cents => debit - credit

/** How the old books spent the year in which they ended, as far as what was entered of them tells. */
export function lastYearOfOldBooks(accounts: readonly BookAccount[]): LastYear {
  const chart = new Map(accounts.map(({ code, name }) => [code, name]))
  const incomes = accounts.filter(
    ({ type, code }) => type === 'profit_loss' && !areOfEarlierYears(namesOn(code, chart)),
  )
  const profits = accounts.filter((account) => plays(account, 'yearProfit'))
  const entered = new Map(incomes.map(({ id, entered = 0n }) => [id, entered]))
  const moved = new Map(accounts.flatMap(({ id, movedBefore }) => (movedBefore ? [[id, movedBefore] as const] : [])))
  const isTold = [...moved.values()].some(({ debit, credit }) => debit !== 0n || credit !== 0n)
  if (!isTold || sumOf([...moved.values()].map(netOf)) !== 0n) {
    // What had gone to the year's profit already is no longer on the accounts that earned it.
    const isAllThere = [...entered.values()].some(Boolean) && profits.every(({ entered = 0n }) => entered === 0n)
    return { moved: undefined, earned: isAllThere ? entered : undefined }
  }
  const movedOn = ({ id }: BookAccount): Sides => moved.get(id) ?? { debit: 0n, credit: 0n }
  const isTransferred = profits.map(movedOn).some(({ debit, credit }) => debit !== 0n || credit !== 0n)
  const earned = new Map(
    incomes.map((account) => {
      const { debit, credit } = movedOn(account)
      // The other side then holds the transfers: programs write what is taken back in red on the account's own side.
      return [account.id, !isTransferred ? debit - credit : account.direction === 'debit' ? debit : -credit]
    }),
  )
  const isRight = sumOf([...earned.values()]) === sumOf([...incomes, ...profits].map(movedOn).map(netOf))
  return { moved, earned: isRight ? earned : undefined }
}

/** Whether a range begins in the time of old books. */
export const isBeforeBooks = ({ openingDay, accounts }: Books, { start }: Range): boolean =>
  !!openingDay && start <= openingDay && accounts.some(({ entered, movedBefore }) => entered || movedBefore)

const isTheirLastYear = ({ openingDay }: Books, { start }: Range): boolean =>
  !!openingDay && start === firstOfYear(openingDay)

/** Whether the books know the balances with which a range begins. */
export const knowStartOf = (books: Books, range: Range): boolean =>
  !isBeforeBooks(books, range) || (isTheirLastYear(books, range) && !!lastYearOfOldBooks(books.accounts).moved)

/** Whether they know what moved on both sides, rather than how far each balance moved. */
export const knowTurnoverOf = (books: Books, range: Range): boolean =>
  knowStartOf(books, range) &&
  (!isBeforeBooks(books, range) || books.accounts.some(({ movedBefore }) => movedBefore?.debit && movedBefore.credit))

/** Whether the books know all that was earned in a range. */
export const knowIncomeOf = (books: Books, range: Range): boolean =>
  !isBeforeBooks(books, range) || (isTheirLastYear(books, range) && !!lastYearOfOldBooks(books.accounts).earned)

/** For a column that stays empty, or a table that holds less than its title says. */
export const missingBefore = ({ openingDay }: Books, what: string): string =>
  openingDay ? `账簿从 ${addDays(openingDay, 1)} 开始，${what}` : ''
