/*
 * Lists the lines of a drafted voucher with their debit and credit amounts, followed by the
 * assistant's reasoning if there is any. It holds no state and draws just what it is given.
 */
import { Card } from '#client/ui/card.tsx'
import type { VoucherLineProposal } from '#domain/agent/conversations/records.ts'
import { formatFigure } from '#domain/money.ts'
import { centsOf } from '../../cards/build-result-cards.ts'

/**
 * A line shows its account's name, or the code where the name is empty. A side is drawn only if
 * its amount is above zero, so a line with a debit of 100 and a credit of 0 shows the debit alone.
 * Amounts pass through `centsOf` before they are formatted. Reasoning made up of blanks alone is
 * left out.
 */
interface VoucherDetailsProps {
  entries: readonly VoucherLineProposal[]
  /** Why the lines are as they are. */
  reasoning: string | undefined
}

/** All lines of a drafted voucher, each with what it is for. */
export const VoucherDetails = ({ entries, reasoning }: VoucherDetailsProps) => (
  <div className="grid grid-cols-1 gap-3 text-sm">
    <Card>
      <h4 className="px-table-cell-x pt-2.5 text-muted-foreground text-xs">凭证详情：</h4>
      <ul>
        {entries.map(({ account_name: name, account_code: code, description, ...line }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines have nothing but their place
          <li key={place} className="flex items-baseline gap-3 border-b px-table-cell-x py-2 last:border-b-0">
            <span className="wrap-anywhere min-w-0 flex-1">
              {name || code}
              {description && <span className="block text-muted-foreground text-xs">{description}</span>}
            </span>
            <span className="grid shrink-0 text-right tabular-nums">
              {line.debit_amount > 0 && <span>借：{formatFigure(centsOf(line.debit_amount))}</span>}
              {line.credit_amount > 0 && <span>贷：{formatFigure(centsOf(line.credit_amount))}</span>}
            </span>
          </li>
        ))}
      </ul>
    </Card>
    {reasoning?.trim() && (
      <section>
        <h4 className="text-muted-foreground text-xs">AI 推理：</h4>
        <p className="wrap-anywhere whitespace-pre-wrap">{reasoning}</p>
      </section>
    )}
  </div>
)
