import { type Day, monthOf } from '../../dates.ts'
import { groupBy } from '../../groups.ts'
import { type Cents, sumOf } from '../../money.ts'
import type { DeductionType } from './types.ts'

export interface StoredDeduction {
  /** Told in detail on the settings page, or by its amount alone in payroll. */
  source: 'settings' | 'payroll'
  type: DeductionType
  monthly: Cents
  start: Day
  end: Day | null
}

/** A part of what lowers somebody's taxed income in a month, and where it was told. */
export interface DeductionPart {
  /** None for the one figure of the staff register. */
  type?: DeductionType
  source: StoredDeduction['source'] | 'register'
  amount: Cents
}

/** What lowers somebody's taxed income in the months of a year. */
export interface DeductionsOfYear {
  partsIn: (month: string) => readonly DeductionPart[]
  specialIn: (month: string) => Cents
  /** The same by type, for the tax authority; an amount that the staff register alone knows has none. */
  typesIn: (month: string) => ReadonlyMap<DeductionType, Cents>
  /** All of it was told with its months, so what has been deducted beyond it was a mistake. */
  isDated: boolean
}

/** One day in force counts for its whole month; one that was cancelled in its first month never was. */
export const isInForce = (
  { start, end }: Pick<StoredDeduction, 'start' | 'end'>,
  first: string,
  last = first,
): boolean => monthOf(start) <= last && (end === null || (end >= start && monthOf(end) >= first))

/** What was told in detail comes before a bare amount of its type, and both before the staff register's one figure. */
export function deductionsOfYear(year: number, kept: readonly StoredDeduction[], registered: Cents): DeductionsOfYear {
  const ofYear = kept.filter((deduction) => isInForce(deduction, `${year}-01`, `${year}-12`))
  const partsIn = (month: string): DeductionPart[] => {
    if (ofYear.length === 0) return registered > 0n ? [{ source: 'register', amount: registered }] : []
    // Illness is settled by the person after the year's end.
    const inForce = ofYear.filter((deduction) => deduction.type !== 'serious_illness' && isInForce(deduction, month))
    return [...groupBy(inForce, ({ type }) => type)].map(([type, ofType]) => {
      const detailed = ofType.filter(({ source }) => source === 'settings')
      const counted = detailed.length > 0 ? detailed : ofType
      const source = detailed.length > 0 ? 'settings' : 'payroll'
      return { type, source, amount: sumOf(counted.map(({ monthly }) => monthly)) }
    })
  }
  return {
    partsIn,
    specialIn: (month) => sumOf(partsIn(month).map(({ amount }) => amount)),
    typesIn: (month) => new Map(partsIn(month).flatMap(({ type, amount }) => (type ? [[type, amount]] : []))),
    isDated: kept.length > 0 && registered === 0n,
  }
}
