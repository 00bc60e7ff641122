import { type Day, daysBetween } from '../../dates.ts'
import type { ContractType } from '../contracts/catalogues.ts'

/** A price or a loan stays one debt however it is split; for each month of rent or work another one arises. */
const oneDebt: readonly ContractType[] = ['purchase', 'sales', 'loan', 'equity']
const ownDebts: readonly ContractType[] = ['rental', 'labor']

/** By the month, quarter or year, as fees are that are owed anew each time. Two payments don't tell. */
function mayComeAgain(days: readonly Day[]): boolean {
  const gaps = days.slice(1).map((day, index) => daysBetween(days[index] ?? day, day))
  return gaps.length < 2 || Math.max(...gaps) - Math.min(...gaps) <= 3
}

/**
 * The last due day of the debt that an instalment belongs to: from it the years count in which the whole can be claimed.
 * What may be either counts by itself, which never takes a claim for a living one that has lapsed.
 */
export function lastDayOfDebt(type: ContractType, days: readonly Day[], due: Day): Day {
  const inOrder = [...days].sort()
  const isOne = oneDebt.includes(type) || !(ownDebts.includes(type) || mayComeAgain(inOrder))
  return (isOne && inOrder.at(-1)) || due
}
