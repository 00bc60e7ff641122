import { sql } from 'drizzle-orm'
import { areOfEarlierYears, namesOn } from '#domain/ledgers/account-names.ts'
import { type AccountSums, type Books, firstDayOf, type Range, sumsIn } from '#domain/ledgers/books.ts'
import { knowIncomeOf, knowStartOf } from '#domain/ledgers/old-books.ts'
import type { EquityChangesResult } from '#domain/ledgers/statements/api.ts'
import { yearBefore, yearToDate } from '#domain/ledgers/statements/columns.ts'
import {
  type EquityVoucher,
  equityBefore,
  equityChanges,
  equityColumnOf,
  equityMovedBefore,
  sumUp,
} from '#domain/ledgers/statements/equity.ts'
import { netProfitOf } from '#domain/ledgers/statements/sheets.ts'
import { sumOf } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { plannedAnew } from '../core/database/query-plans.ts'
import { readBooks } from './balances.ts'
import { beforeBooks, subjectOf } from './statements.ts'

interface Row extends Record<string, unknown> {
  id: string
  isCurrent: boolean
  isTakenBack: boolean
  isOfEarlierYears: boolean
  column: number
  amount: string
}

/** The vouchers that changed a column of equity; transfers of profit, which move within one, aren't among them. */
async function equityVouchers(db: Db, accounts: Books['accounts'], [last, current]: readonly [Range, Range]) {
  const chart = new Map(accounts.map(({ code, name }) => [code, name]))
  const places = accounts.flatMap((account) => {
    const { id, code, type } = account
    const column = equityColumnOf(account)
    const isOfEarlierYears = areOfEarlierYears(namesOn(code, chart))
    return column === undefined ? [] : { id, column, isEquity: type === 'equity' || isOfEarlierYears, isOfEarlierYears }
  })
  const { rows } = await db.execute<Row>(sql`
    with ${plannedAnew} place as materialized (
      select * from jsonb_to_recordset(${JSON.stringify(places)}::jsonb) place
        (id uuid, "column" int, "isEquity" boolean, "isOfEarlierYears" boolean)
    ), touched as materialized (
      select distinct entry_id from journal_entry_lines
      where account_id = any(array(select id from place where "isEquity"))
    ), entry as materialized (
      select id, entry_date, voucher_type, reverses_entry_id is not null and takes_back(workspace_id, id) as is_taken_back
      from journal_entries where id = any(array(select entry_id from touched))
        and status = 'posted' and voucher_type <> 'opening' and entry_date between ${last.start} and ${current.end}
    )
    select entry.id, entry.entry_date >= ${current.start} as "isCurrent", entry.is_taken_back as "isTakenBack",
      bool_or(bool_or(place."isOfEarlierYears")) over (partition by entry.id) as "isOfEarlierYears",
      place.column, sum(line.credit - line.debit) as amount
    from journal_entry_lines line join entry on entry.id = line.entry_id join place on place.id = line.account_id
    where line.entry_id = any(array(select id from entry)) and (place."isEquity" or entry.voucher_type = 'closing')
    group by 1, 2, 3, place.column having sum(line.credit - line.debit) <> 0`)
  const vouchers = new Map<string, EquityVoucher & { isCurrent: boolean; amounts: bigint[] }>()
  for (const { id, isCurrent, isTakenBack, isOfEarlierYears, column, amount } of rows) {
    const voucher = vouchers.get(id) ?? { isCurrent, isTakenBack, isOfEarlierYears, amounts: [0n, 0n, 0n, 0n] }
    voucher.amounts[column] = BigInt(amount)
    vouchers.set(id, voucher)
  }
  return [...vouchers.values()]
}

export async function generateEquityChanges(db: Db, periodId: string): Promise<EquityChangesResult> {
  const { period, forms, header } = await subjectOf(db, periodId)
  const years = [yearBefore(period), yearToDate(period)] as const
  const books = await readBooks(db, years)
  const refusal = beforeBooks(books, period)
  if (refusal) return refusal
  const [last, current] = [sumsIn(books, years[0]), sumsIn(books, years[1])]
  const vouchers = await equityVouchers(db, books.accounts, years)
  const earnedBefore = -sumOf([...last, ...current].map((sum) => sum.earnedBefore))
  const movedBefore = [last, current].map((sums, place) => {
    const year = years[place as 0 | 1]
    return equityMovedBefore(knowStartOf(books, year) && knowIncomeOf(books, year) ? sums : [])
  })
  const yearOf = (sums: AccountSums[], isCurrent: boolean) => ({
    earned: netProfitOf(sums),
    vouchers: [
      { amounts: movedBefore[Number(isCurrent)] ?? [], isTakenBack: false, isOfEarlierYears: false },
      ...vouchers.filter((voucher) => voucher.isCurrent === isCurrent),
    ],
  })
  return {
    success: true,
    header: { ...header, period_start: firstDayOf(books, years[1], current), report_code: forms.codeOf(4) },
    ...equityChanges(equityBefore(last, earnedBefore, sumUp(movedBefore)), yearOf(last, false), yearOf(current, true)),
  }
}
