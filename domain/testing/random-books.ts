/*
 * Builds random but balanced books from a seed, as material for tests. `randomBooks` first draws a
 * chart, then walks through two years booking vouchers, reversals and profit transfers, and at
 * last may add opening balances and drop the movements they cover. Amounts are signed cents, and
 * the lines of each voucher add up to zero. All draws come from one source, so adding or moving
 * one changes what is drawn after it.
 */
import type { AccountType, BalanceDirection } from '../bookkeeping/accounts.ts'
import { DefaultChart } from '../bookkeeping/default-chart.ts'
import { type Chance, chanceFrom } from '../chance.ts'
import { addDays } from '../dates.ts'
import { type BookAccount, type Books, type Movement, sumsIn } from '../ledgers/books.ts'
import { type Cents, sidesOf, sumOf } from '../money.ts'

const types: [digit: string, type: AccountType][] = [
  ['1', 'asset'],
  ['2', 'liability'],
  ['3', 'equity'],
  ['4', 'cost'],
  ['5', 'profit_loss'],
  ['6', 'profit_loss'],
]

/**
 * Rounds down, so the result is a whole number that can serve as a count or an index.
 */
const upTo = ({ between }: Chance, most: number): number => Math.floor(between(0, most))

/** The usual chart with accounts that nobody foresaw, on either side, some of them below others. */
function chartOf(chance: Chance): BookAccount[] {
  // Two of these may draw the same code, or one that the usual chart has; the map further down
  // settles that.
  const odd = Array.from({ length: 25 }, () => {
    const [digit, type] = chance.pick(types)
    const direction: BalanceDirection = chance.pick(['debit', 'credit'])
    return { code: `${digit}${String(upTo(chance, 1000)).padStart(3, '0')}`, name: '自设科目', type, direction }
  })
  // About one account in four gets a child, which keeps the type and direction of its parent and
  // changes only code and name.
  const below = [...DefaultChart, ...odd]
    .filter(() => upTo(chance, 4) === 0)
    .map((parent) => ({
      ...parent,
      code: `${parent.code}.01`,
      name: chance.pick(['利息收入', '研发费用', '业务招待费', '其他']),
    }))
  // The later entry wins for a code, so the usual chart goes last: an odd account can't displace
  // 3001 or 3103, which are booked by their codes below.
  const chart = new Map([...odd, ...below, ...DefaultChart].map((account) => [account.code, account]))
  return [...chart.values()]
    .map((account) => ({ ...account, id: account.code }))
    .sort((a, b) => (a.code < b.code ? -1 : 1))
}

const first = '2025-01-01'
const days = 730

/** Two years of vouchers between any accounts, some taken back, with or without transfers of profit. */
export function randomBooks(seed: number): Books {
  const chance = chanceFrom(seed)
  const accounts = chartOf(chance)
  const movements: Movement[] = []
  // Lines carry signed amounts, which `sidesOf` splits into the two sides. A transfer is also
  // noted in `transferred`, which is zero for ordinary vouchers.
  const book = (day: string, lines: [id: string, amount: Cents][], isTransfer = false) => {
    for (const [accountId, amount] of lines) {
      movements.push({ accountId, day, ...sidesOf(amount), transferred: isTransfer ? amount : 0n, lines: 1 })
    }
  }
  // Empties the profit and loss accounts into 3103. With closings of -500 and 300 it books 500 and
  // -300, and -200 on 3103, which adds up to zero. It sums what has been booked so far, so it has
  // to run after the voucher of the same day.
  const transfer = (day: string) => {
    const sums = sumsIn({ accounts, movements }, { start: first, end: day }).filter(
      ({ type }) => type === 'profit_loss',
    )
    const moved = sums.map(({ id, closing }): [string, Cents] => [id, -closing])
    book(day, [...moved, ['3103', sumOf(sums.map(({ closing }) => closing))]], true)
  }
  for (let day = 0; day < days; day += 1 + upTo(chance, 12)) {
    // One to four amounts, positive or negative; the line added after them is minus their sum,
    // which balances the voucher.
    const amounts = Array.from({ length: 1 + upTo(chance, 4) }, () => BigInt(upTo(chance, 2_000_000) - 1_000_000))
    const lines = [...amounts, -sumOf(amounts)].map((amount): [string, Cents] => [chance.pick(accounts).id, amount])
    book(addDays(first, day), lines)
    // Some vouchers are taken back by the same lines with opposite signs, on the same day or
    // later, but not beyond the last day of the two years.
    if (upTo(chance, 6) === 0)
      book(
        addDays(first, Math.min(day + upTo(chance, 60), days - 1)),
        lines.map(([id, amount]) => [id, -amount]),
      )
    if (upTo(chance, 8) === 0) transfer(addDays(first, day))
  }
  const begins = upTo(chance, 2) === 0
  const entered = new Map<string, Cents>()
  if (begins) {
    const amounts = Array.from({ length: 12 }, () => BigInt(upTo(chance, 1_000_000)))
    for (const amount of [...amounts, -sumOf(amounts)]) entered.set(chance.pick(accounts).id, amount)
    // Of two amounts for one account the later one stands, and another one makes up for it.
    const off = sumOf(entered.values())
    // If overwritten amounts leave the rest at 250, 3001 goes down by 250, so that the opening
    // balances add up to zero.
    entered.set('3001', (entered.get('3001') ?? 0n) - off)
  }
  // The first day lies before all movements and drops none; the other two fall inside the period,
  // where movements up to and including that day are left out.
  const openingDay = begins ? chance.pick(['2024-12-31', '2025-06-30', '2025-08-17']) : undefined
  return {
    openingDay,
    accounts: accounts.map((account) => ({ ...account, entered: entered.get(account.id) })),
    movements: movements.filter(({ day }) => !openingDay || day > openingDay),
  }
}
