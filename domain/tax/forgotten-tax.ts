import { groupBy } from '../groups.ts'
import { type Cents, divideHalfUp, exact, sumOf } from '../money.ts'
import type { DealPaper } from './deals.ts'

type Sale = Pick<DealPaper, 'partnerId' | 'net'>
type Correction = Pick<DealPaper, 'partnerId' | 'tax'>

/** Cents by which a tax may differ that was rounded elsewhere, the least first. */
const roundings = [0n, 1n, -1n, 2n, -2n, 3n, -3n, 4n, -4n, 5n, -5n]

/** Of an amount that holds its tax. */
function taxWithin(amount: Cents, rate: number): Cents {
  const { digits, scale } = exact(String(rate))
  return divideHalfUp(amount * digits, scale + digits)
}

/**
 * Sales whose tax is forgotten still. A voucher that takes such a tax out of income speaks for one of them, or for all that
 * are left, as shops do at the end of a month.
 */
export function withoutCorrected<Own extends Sale>(
  sales: readonly Own[],
  { corrections, rates }: { corrections: readonly Correction[]; rates: readonly number[] },
): Own[] {
  const left = new Set(sales)
  const taxed = sales.flatMap((sale) => rates.map((rate) => ({ sale, tax: taxWithin(sale.net, rate) })))
  const byTax = groupBy(taxed, ({ tax }) => tax)
  const others = corrections.filter(({ tax, partnerId }) => {
    const fitting = roundings
      .flatMap((cents) => byTax.get(tax + cents) ?? [])
      .filter(({ sale }) => left.has(sale) && (!partnerId || !sale.partnerId || sale.partnerId === partnerId))
    const one = fitting.find(({ sale }) => sale.partnerId === partnerId) ?? fitting[0]
    return !one || !left.delete(one.sale)
  })
  const all = sumOf([...left].map(({ net }) => net))
  const isAllCorrected = rates.some((rate) => others.some(({ tax }) => roundings.includes(tax - taxWithin(all, rate))))
  return isAllCorrected ? [] : [...left]
}
