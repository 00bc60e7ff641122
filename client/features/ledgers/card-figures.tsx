import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { formatAmount } from '#domain/money.ts'

/** On a phone the figures of a row stand side by side, as people compare them. */
export function CardFigures({ figures }: { figures: readonly { name: string; amount: string }[] }) {
  const currency = useBookCurrency()
  return (
    <span className="mt-1.5 grid grid-cols-3 gap-2 text-xs">
      {figures.map(({ name, amount }) => (
        <span key={name} className="min-w-0">
          <span className="block text-muted-foreground">{name}</span>
          <AmountText amount={formatAmount(amount, currency)} />
        </span>
      ))}
    </span>
  )
}

interface AccountHeadingProps {
  code: string
  name: string
  type: string
}

export const AccountHeading = ({ code, name, type }: AccountHeadingProps) => (
  <span className="flex items-baseline gap-2">
    <span className="text-muted-foreground text-xs tabular-nums">{code}</span>
    <span className="min-w-0 flex-1 truncate font-medium">{name}</span>
    <span className="text-muted-foreground text-xs">{type}</span>
  </span>
)
