import { type AccountType, type BalanceDirection, codesAbove } from '../bookkeeping/accounts.ts'
import { type ChartRole, plays } from '../bookkeeping/chart-roles.ts'
import { addDays, type Day, firstOfYear } from '../dates.ts'
import { type Cents, sidesOf, sumOf } from '../money.ts'
import { areOfEarlierYears, namesOn } from './account-names.ts'
import { lastYearOfOldBooks } from './old-books.ts'

export interface Range {
  start: Day
  end: Day
}

export interface Sides {
  debit: Cents
  credit: Cents
}

export interface BookAccount {
  id: string
  code: string
  name: string
  type: AccountType
  direction: BalanceDirection
  /** As it was entered when the books began, debit above zero; undefined when nothing was. */
  entered?: Cents | undefined
  /** What the old books moved in their last year, where that was entered too. */
  movedBefore?: Sides | undefined
}

/** What was posted to an account from a day on, up to the next such day of the same books. */
export interface Movement {
  accountId: string
  day: Day
  debit: Cents
  credit: Cents
  /** What transfers of profit moved, debit above zero; part of debit and credit too. */
  transferred: Cents
  lines: number
}

export interface Books {
  /** The last day before the books, at whose end the opening balances stood. */
  openingDay?: Day | undefined
  /** The whole chart, by code. */
  accounts: readonly BookAccount[]
  movements: readonly Movement[]
}

/** What an account held and moved. Debit is above zero, whatever the account's own side. */
export interface AccountSums extends Omit<BookAccount, 'entered'> {
  /** Of its account on the first level. */
  head: string
  /** Names from the second level on, its own among them: what a sub-account is for. */
  purposes: readonly string[]
  /** It puts earlier years right, so that it is nobody's income of any range and goes past the year's own profit. */
  isOfEarlierYears: boolean
  opening: Cents
  debit: Cents
  credit: Cents
  /** What is no income of the range: transfers of profit, and all that belongs to earlier years. */
  transferred: Cents
  closing: Cents
  /** What was earned in this range before the books began, as far as that is known. */
  earnedBefore: Cents
  /** What moved in this range before the books began; part of the opening balance, not of debit and credit. */
  movedBefore: Sides
  lines: number
}

/** Books that begin in mid-year bring along what that year has moved and earned so far. */
const holdsYearBefore = (openingDay: Day | undefined, { start, end }: Range): boolean =>
  !!openingDay && start <= firstOfYear(openingDay) && openingDay <= end

/** Every account that ever held or moved anything up to the end of the range, by code. Parents without their children. */
export function sumsIn({ openingDay, accounts, movements }: Books, range: Range): AccountSums[] {
  const chart = new Map(accounts.map(({ code, name }) => [code, name]))
  const before = holdsYearBefore(openingDay, range) ? lastYearOfOldBooks(accounts) : undefined
  const sums = new Map<string, AccountSums>()
  const start = ({ id, code, name, type, direction, entered = 0n }: BookAccount): AccountSums => {
    const names = namesOn(code, chart)
    const isOfEarlierYears = areOfEarlierYears(names)
    const made: AccountSums = {
      id,
      code,
      name,
      type,
      direction,
      head: names[0] ?? '',
      purposes: names.slice(1),
      isOfEarlierYears,
      opening: entered,
      debit: 0n,
      credit: 0n,
      transferred: 0n,
      closing: entered,
      earnedBefore: before?.earned?.get(id) ?? 0n,
      movedBefore: before?.moved?.get(id) ?? { debit: 0n, credit: 0n },
      lines: 0,
    }
    sums.set(id, made)
    return made
  }
  const byId = new Map(accounts.map((account) => [account.id, account]))
  for (const account of accounts) if (account.entered !== undefined) start(account)
  for (const { accountId, day, debit, credit, transferred, lines } of movements) {
    const account = byId.get(accountId)
    if (!account || day > range.end) continue
    const sum = sums.get(accountId) ?? start(account)
    sum.closing += debit - credit
    if (day < range.start) sum.opening += debit - credit
    else {
      sum.debit += debit
      sum.credit += credit
      sum.transferred += sum.isOfEarlierYears ? debit - credit : transferred
      sum.lines += lines
    }
  }
  return accounts.flatMap(({ id }) => sums.get(id) ?? [])
}

export type BranchSums = Pick<
  AccountSums,
  'id' | 'code' | 'name' | 'type' | 'direction' | 'opening' | 'debit' | 'credit' | 'closing' | 'lines'
>

/**
 * As ledgers show them: each account with all that stands below it, and none missing above those given. What stands below
 * none adds up to the whole.
 */
export function branchesOf(sums: readonly BranchSums[], chart: readonly BookAccount[]): BranchSums[] {
  const branches = new Map<string, BranchSums>()
  const accounts = new Map(chart.map((account) => [account.code, account]))
  for (const sum of sums) {
    for (const code of codesAbove(sum.code)) {
      const account = accounts.get(code)
      if (!account) continue
      const { id, name, type, direction } = account
      const before = branches.get(code) ?? { opening: 0n, debit: 0n, credit: 0n, closing: 0n, lines: 0 }
      branches.set(code, {
        id,
        code,
        name,
        type,
        direction,
        opening: before.opening + sum.opening,
        debit: before.debit + sum.debit,
        credit: before.credit + sum.credit,
        closing: before.closing + sum.closing,
        lines: before.lines + sum.lines,
      })
    }
  }
  return chart.flatMap(({ code }) => branches.get(code) ?? [])
}

/** The same from the range's first day on, with what the old books had moved in it. */
export const fromItsStart = (sums: readonly AccountSums[]): AccountSums[] =>
  sums.map((sum) => {
    const { debit, credit } = sum.movedBefore
    return {
      ...sum,
      opening: sum.opening - debit + credit,
      debit: sum.debit + debit,
      credit: sum.credit + credit,
      transferred: sum.transferred + debit - credit - sum.earnedBefore,
      earnedBefore: 0n,
      movedBefore: { debit: 0n, credit: 0n },
    }
  })

/** In a range in which the books begin, their first day, unless amounts of the time before came along. */
export function firstDayOf({ openingDay }: Books, { start, end }: Range, sums: readonly AccountSums[] = []): Day {
  const isCutShort = !!openingDay && start <= openingDay && openingDay < end
  return isCutShort && !sums.some(({ earnedBefore }) => earnedBefore) ? addDays(openingDay, 1) : start
}

/** What the accounts of a role hold, apart by the side on which each of them stands. */
export function heldBySide(sums: readonly AccountSums[], role: ChartRole): Sides {
  const balances = sums.filter((sum) => plays(sum, role)).map(({ closing }) => sidesOf(closing))
  return { debit: sumOf(balances.map(({ debit }) => debit)), credit: sumOf(balances.map(({ credit }) => credit)) }
}

/**
 * An advance booked as a claim, a line on the wrong side. A loss is nothing of the kind, and neither is input tax that
 * is carried forward.
 */
export const standsOnWrongSide = (account: AccountSums): boolean =>
  (account.type === 'asset' || account.type === 'liability') &&
  !plays(account, 'taxes') &&
  (account.direction === 'debit' ? account.closing < 0n : account.closing > 0n)
