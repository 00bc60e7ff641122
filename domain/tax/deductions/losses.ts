import { addDays, type Day } from '../../dates.ts'
import { type Cents, smaller } from '../../money.ts'

/** For how many years a loss may lower later income, by the kind of company. */
export const LossTerms = [
  { years: 5, of: '普通企业5年' },
  { years: 10, of: '高新技术企业10年' },
] as const

export interface OpenLoss {
  id: string
  lossYear: number
  expiryYear: number
  amount: Cents
  remaining: Cents
}

/** What a year's income may still be lowered by. */
export const isWithinTerm = ({ lossYear, expiryYear }: Pick<OpenLoss, 'lossYear' | 'expiryYear'>, year: number) =>
  lossYear < year && year <= expiryYear

interface LossUse {
  lossId: string
  amount: Cents
}

/** The oldest first, since it expires first. */
export function lossesTakenBy(losses: readonly OpenLoss[], year: number, income: Cents): LossUse[] {
  let left = income
  return losses
    .filter((loss) => isWithinTerm(loss, year))
    .sort((one, other) => one.lossYear - other.lossYear)
    .flatMap(({ id, remaining }) => {
      if (left <= 0n) return []
      const amount = smaller(left, remaining)
      left -= amount
      return [{ lossId: id, amount }]
    })
}

export type LossStatus = 'active' | 'exhausted' | 'expired'

/** The return of the last year within its term is made until the end of the following May. */
const lastDayOf = (expiryYear: number): Day => addDays(`${expiryYear + 1}-06-01`, -1)

export function lossStatus({ expiryYear, remaining }: Pick<OpenLoss, 'expiryYear' | 'remaining'>, today: Day) {
  if (remaining <= 0n) return 'exhausted'
  return today <= lastDayOf(expiryYear) ? 'active' : 'expired'
}
