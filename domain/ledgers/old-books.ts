import { MoneyRoles, plays } from '../bookkeeping/chart-roles.ts'
import { addDays, firstOfYear } from '../dates.ts'
import { absolute, type Cents, sumOf } from '../money.ts'
import { areOfEarlierYears, namesOn } from './account-names.ts'
import type { BookAccount, Books, Range, Sides } from './books.ts'

interface LastYear {
  /** What each account moved; undefined where nobody has told, or not in balance. */
  moved: ReadonlyMap<string, Sides> | undefined
  /** What was earned, by account, debit above zero; undefined where it can't be told from the balances. */
  earned: ReadonlyMap<string, Cents> | undefined
  /** All of it together, which the year's own profit tells also where single accounts don't. */
  profit: Cents | undefined
  /** By how much single accounts miss it: above zero where expenses say too much, below where income does. */
  gap: Cents
}

const netOf = ({ debit, credit }: Sides): Cents => debit - credit

/** How the old books spent the year in which they ended, as far as what was entered of them tells. */
export function lastYearOfOldBooks(accounts: readonly BookAccount[]): LastYear {
  const chart = new Map(accounts.map(({ code, name }) => [code, name]))
  const incomes = accounts.filter(
    ({ type, code }) => type === 'profit_loss' && !areOfEarlierYears(namesOn(code, chart)),
  )
  const profits = accounts.filter((account) => plays(account, 'yearProfit'))
  const moved = new Map(accounts.flatMap(({ id, movedBefore }) => (movedBefore ? [[id, movedBefore] as const] : [])))
  const isTold = [...moved.values()].some(({ debit, credit }) => debit !== 0n || credit !== 0n)
  if (!isTold || sumOf([...moved.values()].map(netOf)) !== 0n) {
    // What had gone to the year's profit already is no longer on the accounts that earned it.
    const entered = new Map(incomes.map(({ id, entered = 0n }) => [id, entered]))
    const isAllThere = [...entered.values()].some(Boolean) && profits.every(({ entered = 0n }) => entered === 0n)
    return { moved: undefined, earned: isAllThere ? entered : undefined, profit: undefined, gap: 0n }
  }
  const movedOn = ({ id }: BookAccount): Sides => moved.get(id) ?? { debit: 0n, credit: 0n }
  const sums = incomes.map((account) => ({
    ...account,
    ...movedOn(account),
    isContrary: namesOn(account.code, chart)
      .slice(1)
      .some((name) => contrary[account.direction].test(name)),
  }))
  return { moved, ...earnedBefore(sums, profits.map(movedOn)) }
}

interface Income extends Sides, Pick<BookAccount, 'id' | 'direction'> {
  isContrary: boolean
}

/** Parts that stand against their account: interest received lowers financial expenses, returned goods lower sales. */
const contrary = { debit: /利息收入|汇兑收益/, credit: /退回|退货|折让|折扣/ }

/** What was earned has mostly gone to the year's profit already, which tells whether it was read rightly. */
function earnedBefore(incomes: readonly Income[], profits: readonly Sides[]): Omit<LastYear, 'moved'> {
  const isTransferred = profits.some(({ debit, credit }) => debit !== 0n || credit !== 0n)
  const profit = sumOf([...incomes, ...profits].map(netOf))
  // The other side then holds the transfers: programs write what is taken back in red on the account's own side.
  const onItsSide = ({ direction, debit, credit }: Income) => (direction === 'debit' ? debit : -credit)
  const byItsName = (income: Income) => (income.isContrary && income.debit > 0n ? -1n : 1n) * onItsSide(income)
  const earned = (isTransferred ? [onItsSide, byItsName] : [netOf])
    .map((earnedOn) => new Map(incomes.map((income) => [income.id, earnedOn(income)])))
    .find((amounts) => sumOf([...amounts.values()]) === profit)
  // Once the year is closed, its profit has left as well.
  const isClosed = isTransferred && sumOf(profits.map(netOf)) === 0n
  if (earned || isClosed) return { earned, profit: earned && profit, gap: 0n }
  return { earned, profit, gap: sumOf(incomes.map(byItsName)) - profit }
}

export interface IncomeGap {
  amount: Cents
  /** Those that may have moved on the side of their transfers as well. */
  accounts: BookAccount[]
}

/** What somebody has to say before the last year of old books can be shown by account: whose is the rest? */
export function incomeGapOf(accounts: readonly BookAccount[]): IncomeGap | undefined {
  const { gap } = lastYearOfOldBooks(accounts)
  if (gap === 0n) return undefined
  const side = gap > 0n ? 'debit' : 'credit'
  const mayHold = ({ type, direction, movedBefore }: BookAccount) =>
    type === 'profit_loss' && direction === side && !!movedBefore?.debit && !!movedBefore.credit
  const holders = accounts.filter(mayHold)
  return holders.length > 0 ? { amount: absolute(gap), accounts: holders } : undefined
}

/** Whether a range begins in the time of old books. */
export const isBeforeBooks = ({ openingDay, accounts }: Books, { start }: Range): boolean =>
  !!openingDay && start <= openingDay && accounts.some(({ entered, movedBefore }) => entered || movedBefore)

export const isTheirLastYear = ({ openingDay }: Books, { start }: Range): boolean =>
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

/** What old books had earned of a range where only all of it together is known, debit above zero. */
export const profitBefore = (books: Books, range: Range): Cents | undefined =>
  isBeforeBooks(books, range) && isTheirLastYear(books, range) && !knowIncomeOf(books, range)
    ? lastYearOfOldBooks(books.accounts).profit
    : undefined

/** By how much the cash of old books had grown in their last year, where they tell what moved. */
export function cashGrowthBefore(accounts: readonly BookAccount[]): Cents | undefined {
  const { moved } = lastYearOfOldBooks(accounts)
  const cash = accounts.filter((account) => plays(account, ...MoneyRoles))
  return moved && sumOf(cash.map(({ id }) => netOf(moved.get(id) ?? { debit: 0n, credit: 0n })))
}

/** For a column that stays empty, or a table that holds less than its title says. */
export const missingBefore = ({ openingDay }: Books, what: string): string =>
  openingDay ? `账簿从 ${addDays(openingDay, 1)} 开始，${what}` : ''
