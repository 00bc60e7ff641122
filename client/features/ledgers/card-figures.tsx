import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { cn } from '#client/ui/cn.ts'
import { formatAmount } from '#domain/money.ts'
import { indentOf } from './account-types.ts'

interface CardFigure {
  name: string
  amount: string
  isOnWrongSide?: boolean
}

/** On a phone the figures of a row stand side by side, as people compare them. */
export function CardFigures({ figures }: { figures: readonly CardFigure[] }) {
  const currency = useBookCurrency()
  return (
    <span className="mt-1.5 grid grid-cols-3 gap-2 text-xs">
      {figures.map(({ name, amount, isOnWrongSide }) => (
        <span key={name} className="min-w-0">
          <span className="block text-muted-foreground">{name}</span>
          <AmountText amount={formatAmount(amount, currency)} isOnWrongSide={isOnWrongSide} />
        </span>
      ))}
    </span>
  )
}

/** The name as a column: what stands below another account stands further in. */
export const accountName = {
  title: '科目名称',
  isRowName: true,
  value: (row: { account_name: string }) => row.account_name,
  show: ({ account_code, account_name }: { account_code: string; account_name: string }) => (
    <span className={indentOf(account_code)}>{account_name}</span>
  ),
}

interface AccountHeadingProps {
  code: string
  name: string
  type: string
}

export const AccountHeading = ({ code, name, type }: AccountHeadingProps) => (
  <span className={cn('flex items-baseline gap-2', indentOf(code))}>
    <span className="text-muted-foreground text-xs tabular-nums">{code}</span>
    <span className="min-w-0 flex-1 truncate font-medium">{name}</span>
    <span className="text-muted-foreground text-xs">{type}</span>
  </span>
)
