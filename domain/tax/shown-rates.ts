import { absolute, type Cents, divideHalfUp, exact, shareOf, sumOf } from '../money.ts'

/** What was sold at one rate. */
export interface RatedSale {
  /** As a fraction. */
  rate: number
  net: Cents
  tax: Cents
}

/** What a voucher says of its tax. */
export interface TaxedVoucher {
  /** What was earned, or given away without being income. */
  sales: readonly Cents[]
  taxes: readonly Cents[]
  /** As its invoices have it. */
  invoiced: readonly RatedSale[]
}

/** Each invoice of a voucher was rounded by itself. */
const rounding = 5n

const isTaxOf = (net: Cents, tax: Cents, rate: number): boolean =>
  absolute(shareOf(net, String(rate)) - tax) <= (absolute(tax) < 100n ? 0n : rounding)

/** What belongs to such a tax at a rate. */
const baseOf = (tax: Cents, rate: number): Cents => {
  const { digits, scale } = exact(String(rate))
  return digits === 0n ? 0n : divideHalfUp(tax * scale, digits)
}

/**
 * At which rates the tax of a voucher was charged: as its invoices say, or as its own amounts show. What shows none takes
 * the company's usual rate.
 */
export function shownRates(
  { sales, taxes, invoiced }: TaxedVoucher,
  { rates, usual }: { rates: readonly number[]; usual: number },
): RatedSale[] {
  const tax = sumOf(taxes)
  if (invoiced.length > 0 && sumOf(invoiced.map((share) => share.tax)) === tax) return [...invoiced]
  const all = sumOf(sales)
  const rate = rates.find((one) => isTaxOf(all, tax, one))
  if (rate !== undefined) return [{ rate, net: all, tax }]
  const left = [...sales]
  return taxes.map((part) => {
    for (const own of rates) {
      const place = left.findIndex((net) => isTaxOf(net, part, own))
      const [net] = place < 0 ? [] : left.splice(place, 1)
      if (net !== undefined) return { rate: own, net, tax: part }
    }
    return { rate: usual, net: baseOf(part, usual), tax: part }
  })
}
