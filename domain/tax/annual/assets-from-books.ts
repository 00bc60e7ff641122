/*
 * Fills the first three columns of A105080 from the sums of accounts: cost, what was written off
 * this year, and what has been written off in total. Each kind of assets names the account roles
 * it reads and the patterns that find a line within its section. Accounts that fall on the same
 * line are added up, and lines without an account get no entry.
 */
import { type ChartRole, plays } from '../../bookkeeping/chart-roles.ts'
import type { AccountSums } from '../../ledgers/books.ts'
import type { Cents } from '../../money.ts'
import { assetLines } from './donations-and-assets.ts'
import type { AnnualForm } from './form.ts'
import { type LinesByName, lineOf } from './lines-by-name.ts'
import { cellName } from './sheet.ts'

/** Counted from the heading of their kind. */
const assetKinds = {
  fixed: {
    held: 'fixedAssets',
    writtenOff: 'depreciation',
    rest: 6,
    places: [
      [1, /房|建筑/],
      [2, /机器|机械|生产设备/],
      [3, /工具|器具|家具/],
      [4, /运输|车/],
      [5, /电子|电脑|计算机/],
    ],
  },
  living: { held: 'livingAssets', writtenOff: 'livingDepreciation', rest: 1, places: [[2, /畜/]] },
  intangible: {
    held: 'intangibleAssets',
    writtenOff: 'amortization',
    rest: 8,
    places: [
      [5, /非专利/],
      [1, /专利/],
      [2, /商标/],
      [3, /著作权|版权/],
      [4, /土地/],
      [6, /特许/],
      [7, /软件/],
    ],
  },
  deferred: {
    held: 'deferredExpenses',
    writtenOff: 'deferredExpenses',
    rest: 5,
    places: [
      [2, /租入/],
      [3, /修/],
      [4, /开办/],
    ],
  },
} as const satisfies Record<string, { held: ChartRole; writtenOff: ChartRole; rest: number; places: LinesByName }>

/** What assets have cost, and what has been written off them. */
export function assetsFromBooks(sums: readonly AccountSums[], form: AnnualForm): Record<string, Cents> {
  const figures: Record<string, Cents> = {}
  for (const [kind, { held, writtenOff, rest, places }] of Object.entries(assetKinds)) {
    const heading = assetLines[form][kind as keyof typeof assetKinds]
    const add = (account: AccountSums, column: number, amount: Cents) => {
      // The offset is added to the heading of the form in use: software has offset 7, so it lands
      // on 11 + 7 = 18 since 2024 and on 21 + 7 = 28 before.
      const name = cellName('A105080', heading + (lineOf(account, places) ?? rest), column)
      figures[name] = (figures[name] ?? 0n) + amount
    }
    // An account in both roles has its write-offs already taken from the closing balance, so its
    // cost is opening plus debit: 300 + 120 = 420, even if 80 was credited. Separate write-off
    // accounts close below zero, hence the minus sign in column 3.
    for (const account of sums) {
      const isWrittenOff = plays(account, writtenOff)
      // Deferred expenses are written off on their own account.
      if (plays(account, held)) add(account, 1, isWrittenOff ? account.opening + account.debit : account.closing)
      if (isWrittenOff) add(account, 2, account.credit)
      if (isWrittenOff) add(account, 3, held === writtenOff ? account.credit : -account.closing)
    }
  }
  return figures
}
