/*
 * Gives the quarters of a fiscal year as ranges of days and averages the assets over such ranges.
 */
import type { Books, Range } from '#domain/ledgers/books.ts'
import { sumsIn } from '#domain/ledgers/books.ts'
import { totalAssets } from '#domain/ledgers/statements/sheets.ts'
import { type Cents, sumOf } from '#domain/money.ts'
import { daysOf } from '#domain/tax/returns/periods.ts'

export const quartersOf = (year: number, last = 4): Range[] =>
  Array.from({ length: last }, (_, index) =>
    daysOf({ form_type: 'cit_quarterly', fiscal_year: year, period_number: index + 1 }),
  )

/** Of each quarter's beginning and end, as the relief for small enterprises asks for it. */
export function averageAssets(books: Books, quarters: readonly Range[]): Cents {
  const assets = quarters.map((quarter) => totalAssets(sumsIn(books, quarter)))
  // Quarters going from 100 to 200 and from 200 to 401 cents give 901 / 4 = 225, as bigint
  // division drops the rest. An empty list would divide by zero and throw.
  return sumOf(assets.map(({ opening, closing }) => opening + closing)) / BigInt(2 * quarters.length)
}
