/*
 * Shows a finished contract review in short: its title and summary, a badge for high risks, and a
 * line on missing clauses. It works from the card data alone and holds no state. The full review
 * opens through onInspect, which the owner supplies.
 */
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { AI_DISCLAIMER_LEGAL, AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import type { ContractReviewCardData } from './build-result-cards.ts'

interface ContractReviewCardProps {
  card: ContractReviewCardData
  /** No model has taken part. */
  isByRules?: boolean
  /**
   * Without it the card has no button for the details.
   */
  onInspect?: (() => void) | undefined
}

/** What a review has found, and the way to all of it. */
export function ContractReviewCard({ card, isByRules = false, onInspect }: ContractReviewCardProps) {
  const { title, summary, risks, missingClauses } = card
  // Counted again from the risks, because the summary is ready-made text. At zero the badge is
  // left out rather than showing a 0.
  const high = risks.filter(({ level }) => level === 'red').length
  return (
    <Card role="group" aria-label={title}>
      <CardBar title={<span className="text-sm">{title}</span>} className="min-h-10 py-1" note={summary}>
        {!isByRules && <span className="text-muted-foreground text-xs">{AI_GENERATED_LABEL}</span>}
        {high > 0 && <ToneBadge tone="destructive">{high} 项高风险</ToneBadge>}
      </CardBar>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1 px-table-cell-x py-2 text-sm">
        <div className="min-w-0 flex-1 basis-60">
          <p>{missingClauses.length > 0 ? `另有 ${missingClauses.length} 项缺失条款` : '已完成风险与条款完整性检查'}</p>
          <p className="text-muted-foreground text-xs">{AI_DISCLAIMER_LEGAL}</p>
        </div>
        {onInspect && (
          <RowAction isNext className="-mr-1.5" onClick={onInspect}>
            查看审查详情
          </RowAction>
        )}
      </div>
    </Card>
  )
}
