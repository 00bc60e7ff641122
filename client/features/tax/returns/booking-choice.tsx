/*
 * Lets a person say which vouchers book an invoice, beside those already known to book it. The
 * component holds no state: the selects are worked out from picked, and each change hands the
 * complete new list to onPick. Amounts are compared in cents, and that comparison decides whether
 * a further select appears.
 */
import { momentText } from '#client/ui/moment.tsx'
import { NativeSelect } from '#client/ui/native-select.tsx'
import { absolute, formatAmount, sumOf, toCents } from '#domain/money.ts'
import type { DealPaperInfo, ReturnDeals } from '#domain/tax/returns/api.ts'

export const summaryOf = ({ number, day, amount, about }: DealPaperInfo): string =>
  [number, formatAmount(amount), momentText(day, 'day'), about].join(' · ')

/** In a choice: no voucher books it. */
const none = 'none'

interface BookingChoiceProps {
  question: ReturnDeals['questions'][number]
  /** Undefined while nothing is said. */
  picked: readonly string[] | undefined
  isDisabled: boolean
  /**
   * Gets the whole list, not the change. The 'none' choice is filtered out, so an empty list says
   * that no voucher books it.
   */
  onPick: (ids: readonly string[]) => void
}

/** Which vouchers book an invoice. As long as they don't say the same as it does, a further one can be named. */
export function BookingChoice({ question, picked, isDisabled, onPick }: BookingChoiceProps) {
  const { invoice, booked, vouchers } = question
  // Undefined and an empty list are the same from here on, except in the first select: undefined
  // asks for a choice, while an empty list shows the 'none' option.
  const chosen = picked ?? []
  const said = [...booked, ...vouchers.filter(({ id }) => chosen.includes(id))]
  // Vouchers of 100.00 and 50.00 cover an invoice of -150.00, as its sign is dropped: 15000 cents
  // on both sides.
  const isWhole = sumOf(said.map(({ amount }) => toCents(amount))) === absolute(toCents(invoice.amount))
  // One more select only after a first pick, while the sums differ and a voucher is left to pick.
  const hasMore = chosen.length > 0 && !isWhole && chosen.length < vouchers.length
  const name = `${invoice.about} 发票 ${invoice.number}`
  // A change replaces the pick at its place: with a and b picked, 'none' in the first select
  // leaves b, which moves up. Each select hides the vouchers picked in the others, so none is
  // named twice.
  return (
    <div className="grid min-w-0 gap-1">
      {booked.map((voucher) => (
        <span key={voucher.id} className="truncate text-muted-foreground text-xs tabular-nums">
          已入账：{summaryOf(voucher)}
        </span>
      ))}
      {[...(chosen.length > 0 ? chosen : [picked && none]), ...(hasMore ? [none] : [])].map((value, place) => (
        <NativeSelect
          // biome-ignore lint/suspicious/noArrayIndexKey: each stays in its place while people change it
          key={place}
          aria-label={place === 0 ? `${name} 由哪张凭证入账` : `${name} 的第 ${place + 1} 张入账凭证`}
          value={value ?? ''}
          disabled={isDisabled}
          onChange={({ target }) =>
            onPick([...chosen.slice(0, place), target.value, ...chosen.slice(place + 1)].filter((id) => id !== none))
          }
        >
          {!value && <option value="">请选择入账的凭证</option>}
          {vouchers
            .filter(({ id }) => id === value || !chosen.includes(id))
            .map((voucher) => (
              <option key={voucher.id} value={voucher.id}>
                {summaryOf(voucher)}
              </option>
            ))}
          <option value={none}>{place + booked.length === 0 ? '尚未入账，另行计算' : '没有其他凭证入账'}</option>
        </NativeSelect>
      ))}
    </div>
  )
}
