/*
 * Renders an amount through formatClaimAmount without line breaks and with digits of equal width,
 * so that amounts line up.
 */
import { cn } from '#client/ui/cn.ts'
import { formatClaimAmount } from '#domain/expenses/claim.ts'

interface ClaimAmountProps {
  value: string
  currency: string
  className?: string
}

export const ClaimAmount = ({ value, currency, className }: ClaimAmountProps) => (
  <span className={cn('whitespace-nowrap tabular-nums', className)}>{formatClaimAmount(value, currency)}</span>
)
