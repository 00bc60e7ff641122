/*
 * Shows the recommended way to enforce the debt, with its cost and a reminder about the limitation
 * period, below the wizard's steps. The amount passes through a delay before it reaches the query.
 */
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { parseAmount } from '#domain/money.ts'
import { useDemandLetterLegalPath } from './demand-letters.ts'
import type { LetterValues } from './letter-form.ts'

/** What else can be done about a debt of this size. Stays away where the service can't tell. */
export function LegalPath({ values }: { values: LetterValues }) {
  // Typing 10,000 in one go thus asks about the full amount and not about 1, 10 and 100 on the
  // way. Text that can't be read counts as zero, which sends no request and shows nothing.
  const principal = useDebouncedValue(parseAmount(values.principal) ?? 0n, 400)
  const { data } = useDemandLetterLegalPath(principal, values)
  if (principal <= 0n || !data) return null
  const { title, description, cost } = data.recommendation
  return (
    <section aria-label="推荐维权路径" className="border-t bg-sidebar px-table-cell-x py-3 text-xs">
      <p className="font-medium">推荐维权路径：{title}</p>
      <p className="mt-1 text-muted-foreground">{description}</p>
      <p className="mt-1 text-muted-foreground">费用参考：{cost}</p>
      <p className="mt-1 text-info">{data.limitation_info.reminder}</p>
    </section>
  )
}
