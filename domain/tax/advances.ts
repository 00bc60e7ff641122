import type { Day } from '../dates.ts'
import { absolute, type Cents, smaller, sumOf } from '../money.ts'

/** A voucher that moves what customers have paid in advance. */
export interface AdvanceVoucher {
  id: string
  day: Day
  /** The voucher that it takes back. */
  reversesId: string | null
  accountId: string
  partnerId: string | null
  /** Above zero where an advance came, below where it was used up. */
  advance: Cents
  income: Cents
  tax: Cents
}

/** Income that had counted as sold when its customer paid in advance. */
export interface EarnedAdvance {
  /** Of its voucher. */
  id: string
  day: Day
  amount: Cents
  /** What the voucher tells of besides. */
  rest: Cents
}

interface TaxedAdvance extends Pick<AdvanceVoucher, 'accountId' | 'partnerId' | 'advance' | 'tax'> {
  left: Cents
}

/** Each voucher is rounded by itself. */
const rounding = 5n

/** Whether a voucher charges tax only for what it earns beyond the advance that it uses up, at the rate of that one. */
const taxesOnlyRest = ({ income, advance, tax }: AdvanceVoucher, charged: TaxedAdvance): boolean =>
  absolute((income + advance) * charged.tax - tax * charged.advance) <= rounding * charged.advance

/** What was earned of advances whose tax had been charged when they came; by day, as the vouchers are. */
export function earnedOfAdvances(vouchers: readonly AdvanceVoucher[]): EarnedAdvance[] {
  const taxed: TaxedAdvance[] = []
  const earned = new Map<string, EarnedAdvance & { parts: Part[] }>()
  for (const voucher of vouchers) {
    const { id, day, reversesId, advance, income, tax } = voucher
    const takenBack = reversesId && earned.get(reversesId)
    if (takenBack) {
      const { amount, rest, parts } = takenBack
      for (const { from, part } of parts) from.left += part
      earned.set(id, { id, day, amount: -amount, rest: -rest, parts: [] })
    } else if (tax !== 0n && income === 0n && advance > 0n) taxed.push({ ...voucher, left: advance })
    else if (advance < 0n && (income > 0n || tax !== 0n)) {
      const parts = takeFrom(taxed, voucher)
      const amount = sumOf(parts.map(({ part }) => part))
      if (income > 0n && amount > 0n) earned.set(id, { id, day, amount, rest: income - amount, parts })
    }
  }
  return [...earned.values()]
}

interface Part {
  from: TaxedAdvance
  part: Cents
}

/** The oldest first. What is paid back is taken from them as well. */
function takeFrom(taxed: readonly TaxedAdvance[], voucher: AdvanceVoucher): Part[] {
  const { accountId, partnerId, advance, income, tax } = voucher
  const parts: Part[] = []
  let open = income > 0n ? smaller(income, -advance) : -advance
  for (const from of taxed) {
    const isOther = partnerId && from.partnerId && partnerId !== from.partnerId
    if (isOther || from.accountId !== accountId) continue
    if (income > 0n && tax !== 0n && !taxesOnlyRest(voucher, from)) continue
    const part = smaller(from.left, open)
    from.left -= part
    open -= part
    parts.push({ from, part })
  }
  return parts
}
