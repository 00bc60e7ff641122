import { addDays, type Day } from '../dates.ts'
import { type AccountSums, type Books, sumsIn } from '../ledgers/books.ts'
import type { Cents } from '../money.ts'

export interface Left {
  account: Pick<AccountSums, 'id' | 'code' | 'isOfEarlierYears'>
  /** Debit above zero. */
  amount: Cents
}

/** Of what stands at the first of some days, as much as was still there on each of the others. */
export function stillThereOf(balances: readonly Cents[]): Cents {
  const sorted = balances.toSorted((one, other) => (one < other ? -1 : 1))
  const [lowest = 0n, highest = 0n] = [sorted[0], sorted.at(-1)]
  return lowest > 0n ? lowest : highest < 0n ? highest : 0n
}

/**
 * What accounts of profit and loss still hold of the year at the end of a period. A later transfer may have taken it
 * along, so the balances after those count too: `later` are their days.
 */
export function leftToTransfer(books: Books, end: Day, later: readonly Day[]): Left[] {
  const year = end.slice(0, 4)
  const beginsHere = !!books.openingDay && addDays(books.openingDay, 1).slice(0, 4) === year
  const heldOn = (day: Day) => {
    const accounts = sumsIn(books, { start: `${year}-01-01`, end: day }).filter(({ type }) => type === 'profit_loss')
    return new Map(
      accounts.map((account) => [
        account.id,
        { account, amount: beginsHere ? account.closing : account.closing - account.opening },
      ]),
    )
  }
  const afterwards = later.map(heldOn)
  return [...heldOn(end)]
    .map(([id, { account, amount }]) => ({
      account,
      amount: stillThereOf([amount, ...afterwards.map((held) => held.get(id)?.amount ?? 0n)]),
    }))
    .filter(({ amount }) => amount !== 0n)
}
