import { cn } from '#client/ui/cn.ts'
import { formatClaimAmount } from '#domain/expenses/claim.ts'

interface ClaimAmountProps {
  value: string
  currency: string
  className?: string
}

/** A claim names its currency; the figure is what people look for. */
export function ClaimAmount({ value, currency, className }: ClaimAmountProps) {
  const [code, figure] = formatClaimAmount(value, currency).split(' ')
  return (
    <span className={cn('whitespace-nowrap tabular-nums', className)}>
      <span className="font-normal text-muted-foreground text-xs">{code}</span> {figure}
    </span>
  )
}
