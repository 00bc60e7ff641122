import type { Day } from '../dates.ts'
import { type Cents, smaller } from '../money.ts'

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

/** What was earned of advances whose tax had been charged when they came; by day, as the vouchers are. */
export function earnedOfAdvances(vouchers: readonly AdvanceVoucher[]): EarnedAdvance[] {
  const taxed: (Pick<AdvanceVoucher, 'accountId' | 'partnerId'> & { left: Cents })[] = []
  const earned = new Map<string, EarnedAdvance>()
  const take = ({ accountId, partnerId }: AdvanceVoucher, wanted: Cents): Cents => {
    let open = wanted
    for (const advance of taxed) {
      const isOther = partnerId && advance.partnerId && partnerId !== advance.partnerId
      if (isOther || advance.accountId !== accountId) continue
      const part = smaller(advance.left, open)
      advance.left -= part
      open -= part
    }
    return wanted - open
  }
  for (const voucher of vouchers) {
    const { id, day, reversesId, accountId, partnerId, advance, income, tax } = voucher
    const takenBack = reversesId && earned.get(reversesId)
    if (takenBack) {
      taxed.push({ accountId, partnerId, left: takenBack.amount })
      earned.set(id, { id, day, amount: -takenBack.amount, rest: -takenBack.rest })
    } else if (tax !== 0n && income === 0n) {
      if (advance > 0n) taxed.push({ accountId, partnerId, left: advance })
      else take(voucher, -advance)
    } else if (tax === 0n && income > 0n && advance < 0n) {
      const amount = take(voucher, smaller(income, -advance))
      if (amount > 0n) earned.set(id, { id, day, amount, rest: income - amount })
    }
  }
  return [...earned.values()]
}
