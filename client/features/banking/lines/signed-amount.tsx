/*
 * Renders the amount of a bank line as text made by `texts`, red for debits and green for any
 * other type, with equal digit widths so that columns line up.
 */
import { cn } from '#client/ui/cn.ts'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import type { BankLineTexts } from './bank-line-texts.ts'

interface SignedAmountProps {
  line: BankTransaction
  texts: BankLineTexts
  className?: string
}

export const SignedAmount = ({ line, texts, className }: SignedAmountProps) => (
  <span
    className={cn(
      'whitespace-nowrap tabular-nums',
      line.transaction_type === 'debit' ? 'text-destructive' : 'text-success',
      className,
    )}
  >
    {texts.signedAmount(line)}
  </span>
)
