/*
 * Lists the draft vouchers beside their editors, each with its description, place, debit total and
 * a mark if it needs changes. A click scrolls to the matching editor, which is found in the page
 * through editorId, so the editors must be rendered with that same id.
 */
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { cn } from '#client/ui/cn.ts'
import type { DraftEntry } from '#domain/agent/drafts/drafts.ts'
import { formatAmount, sumOf } from '#domain/money.ts'
import { centsOf } from './build-result-cards.ts'

/** The id of an entry's editor, to which its link leads. */
export const editorId = ({ id }: DraftEntry) => `draft-${id}`

interface DraftListProps {
  entries: readonly DraftEntry[]
  /**
   * Must hold the very objects that are in entries: includes compares by identity, so an equal
   * copy would get no mark.
   */
  faulty: readonly DraftEntry[]
}

export function DraftList({ entries, faulty }: DraftListProps) {
  const currency = useBookCurrency()
  return (
    <nav aria-label="凭证列表" className="w-60 shrink-0 overflow-y-auto border-r bg-sidebar/60 p-2 max-md:hidden">
      {entries.map((entry, place) => (
        <DraftLink key={entry.id} entry={entry} place={place} isFaulty={faulty.includes(entry)} currency={currency} />
      ))}
    </nav>
  )
}

interface DraftLinkProps {
  entry: DraftEntry
  place: number
  isFaulty: boolean
  currency: string
}

/**
 * The link finds its editor at the time of the click and does nothing if there is none. "nearest"
 * scrolls no further than needed, so an editor in full view stays put. The amount adds up the
 * debit side alone, in cents, and place counts from zero, so the first entry reads 凭证 1.
 */
const DraftLink = ({ entry, place, isFaulty, currency }: DraftLinkProps) => (
  <button
    type="button"
    className="focus-ring -outline-offset-2 grid w-full gap-0.5 rounded-sidebar-item px-2.5 py-2 text-left text-sm hover:bg-accent"
    onClick={() => document.getElementById(editorId(entry))?.scrollIntoView({ block: 'nearest' })}
  >
    <span className="flex items-center gap-2">
      <span className={cn('min-w-0 flex-1 truncate', !entry.fields.description.value && 'text-muted-foreground')}>
        {entry.fields.description.value || '待补充摘要'}
      </span>
      {isFaulty && (
        <WarningCircleIcon role="img" aria-label="需要修改" className="size-icon shrink-0 text-destructive" />
      )}
    </span>
    <span className="flex justify-between text-muted-foreground text-xs tabular-nums">
      <span>凭证 {place + 1}</span>
      <span>{formatAmount(sumOf(entry.originalEntries.map((line) => centsOf(line.debit_amount))), currency)}</span>
    </span>
  </button>
)
