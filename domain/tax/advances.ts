import type { Day } from '../dates.ts'
import { absolute, type Cents, notBelowZero, smaller, sumOf } from '../money.ts'

/** A voucher that moves what customers have paid in advance. */
export interface AdvanceVoucher {
  id: string
  day: Day
  /** The voucher that it takes back. */
  reversesId: string | null
  /** Of each customer, above zero where an advance came, below where it was used up. */
  advances: readonly Advance[]
  income: Cents
  tax: Cents
}

export interface Advance {
  accountId: string
  partnerId: string | null
  amount: Cents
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

interface TaxedAdvance extends Advance {
  voucher: AdvanceVoucher
  left: Cents
}

const advanceOf = ({ advances }: AdvanceVoucher): Cents => sumOf(advances.map(({ amount }) => amount))

/** Each voucher is rounded by itself. */
const rounding = 5n

/** Whether a voucher charges tax only for what it earns beyond the advance that it uses up, at the rate of that one. */
const taxesOnlyRest = (voucher: AdvanceVoucher, charged: AdvanceVoucher): boolean => {
  const charge = advanceOf(charged)
  return absolute((voucher.income + advanceOf(voucher)) * charged.tax - voucher.tax * charge) <= rounding * charge
}

/** What was earned of advances whose tax had been charged when they came; by day, as the vouchers are. */
export function earnedOfAdvances(vouchers: readonly AdvanceVoucher[]): EarnedAdvance[] {
  const taxed: TaxedAdvance[] = []
  const earned = new Map<string, EarnedAdvance & { parts: Part[] }>()
  for (const voucher of vouchers) {
    const { id, day, reversesId, advances, income, tax } = voucher
    const advance = advanceOf(voucher)
    const takenBack = reversesId && earned.get(reversesId)
    if (takenBack) {
      const { amount, rest, parts } = takenBack
      for (const { from, part } of parts) from.left += part
      earned.set(id, { id, day, amount: -amount, rest: -rest, parts: [] })
    } else if (tax !== 0n && income === 0n && advance > 0n)
      taxed.push(...advances.map((own) => ({ ...own, voucher, left: notBelowZero(own.amount) })))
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

/** Of each customer the oldest first. What is paid back is taken from them as well. */
function takeFrom(taxed: readonly TaxedAdvance[], voucher: AdvanceVoucher): Part[] {
  const { advances, income, tax } = voucher
  const parts: Part[] = []
  let earned = income
  for (const { accountId, partnerId, amount } of advances) {
    let open = notBelowZero(income > 0n ? smaller(earned, -amount) : -amount)
    for (const from of taxed) {
      const isOther = partnerId && from.partnerId && partnerId !== from.partnerId
      if (isOther || from.accountId !== accountId) continue
      if (income > 0n && tax !== 0n && !taxesOnlyRest(voucher, from.voucher)) continue
      const part = smaller(from.left, open)
      from.left -= part
      open -= part
      earned -= part
      parts.push({ from, part })
    }
  }
  return parts
}
