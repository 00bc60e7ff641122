import { plays, playsPart } from '#domain/bookkeeping/chart-roles.ts'
import { firstOfMonth } from '#domain/dates.ts'
import { sumOf } from '#domain/money.ts'
import type { TaskProof } from '../period/index.ts'
import { accountSums } from './balances.ts'

/** A credit balance at the end is tax that hasn't been moved to what is owed yet. */
export const isVatSettled: TaskProof = async (db, { startDate: start, endDate: end }) => {
  const ofVat = (await accountSums(db, { start, end })).filter((account) => playsPart(account, 'vat'))
  return sumOf(ofVat.map(({ closing }) => closing)) >= 0n
}

/** Without a machine there is nothing to depreciate; with one, a member may know that it needs none any more. */
export const isDepreciated: TaskProof = async (db, { startDate: start, endDate: end }) => {
  const sums = await accountSums(db, { start, end })
  // What was bought in a month is depreciated from the next one on, be that in the same quarter.
  const inLastMonth = await accountSums(db, { start: firstOfMonth(end), end })
  const hasAssets = [...sums, ...inLastMonth].some((account) => plays(account, 'fixedAssets') && account.opening !== 0n)
  const isDepreciated = sums.some((account) => plays(account, 'depreciation') && account.credit > 0n)
  return !hasAssets || isDepreciated || undefined
}
