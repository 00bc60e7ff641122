import type { CardFact } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { formatAmount } from '#domain/money.ts'

const tones = { success: 'text-success', warning: 'text-warning', destructive: 'text-destructive' }
type AmountTone = keyof typeof tones

/** An amount in a column of its own whose colour says what it means. Nothing is neither good nor bad. */
export const TonedAmount = ({ amount, tone }: { amount: string; tone: AmountTone }) => (
  <span
    className={cn('block whitespace-nowrap text-right tabular-nums max-md:text-left', amount !== '0.00' && tones[tone])}
  >
    {formatAmount(amount)}
  </span>
)

export interface Figure {
  label: string
  value: string | number
  tone?: AmountTone | 'primary'
}

const figureLook = (tone: Figure['tone']) => tone && { ...tones, primary: 'text-primary' }[tone]

/** For the head of a report's card. */
export const factOf = ({ label, value, tone }: Figure): CardFact => ({
  name: label,
  value: <span className={figureLook(tone)}>{value}</span>,
})

/** The figures that a run comes down to, in a line. */
export const Figures = ({ figures }: { figures: readonly Figure[] }) => (
  <div className="@container border-b px-table-cell-x py-2">
    <dl className="grid grid-cols-2 gap-x-4 gap-y-2 @min-2xl:flex @min-2xl:gap-x-10">
      {figures.map(({ label, value, tone }) => (
        <div key={label} className="min-w-0 @min-2xl:flex @min-2xl:items-baseline @min-2xl:gap-2">
          <dt className="text-muted-foreground text-xs">{label}</dt>
          <dd className={cn('break-words font-semibold text-base tabular-nums', figureLook(tone))}>{value}</dd>
        </div>
      ))}
    </dl>
  </div>
)
