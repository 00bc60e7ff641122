import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { TableCell } from './table.tsx'

interface AmountCellProps extends Omit<ComponentProps<'td'>, 'children'> {
  /** As its screen writes amounts: "¥1,234.50", "1,234.50", "-" for none. */
  amount: string
  /** 借, 贷 or 平, in a table that mixes accounts of both sides. */
  side?: string
  /** Such an account usually has its balance on the other side. */
  isOnWrongSide?: boolean | undefined
}

/** How a figure looks: its currency steps back and a negative one stands out, while the text stays whole. */
export const amountLook = (amount: string): string =>
  cn(
    'whitespace-nowrap tabular-nums',
    /^(-|[^\d-]*0\.00)$/.test(amount) && 'text-muted-foreground',
    /^-./.test(amount) ? 'text-destructive' : /^[¥$€£]/.test(amount) && 'first-letter:text-muted-foreground',
  )

type AmountTextProps = Pick<AmountCellProps, 'amount' | 'isOnWrongSide' | 'className'>

/** A figure among other text. */
export const AmountText = ({ amount, isOnWrongSide, className }: AmountTextProps) => (
  <span className={cn('inline-block', amountLook(amount), isOnWrongSide && 'text-destructive', className)}>
    {amount}
  </span>
)

export const AmountCell = ({ amount, side, isOnWrongSide, className, ...props }: AmountCellProps) => (
  <TableCell className={cn('text-right', side === undefined && amountLook(amount), className)} {...props}>
    {side === undefined ? (
      amount
    ) : (
      <span className="flex items-baseline justify-between gap-3">
        <span className="text-muted-foreground text-xs">{side}</span>
        <AmountText amount={amount} isOnWrongSide={isOnWrongSide} />
      </span>
    )}
  </TableCell>
)
