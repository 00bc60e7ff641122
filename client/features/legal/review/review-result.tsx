/*
 * Draws a review as one card: its marks, summary, risk items, missing clauses, suggestions and
 * questions. While the review is unconfirmed and the user may decide, risk levels can be changed;
 * the changes stay in local state, keyed by item position, until confirm sends them together. The
 * level buttons of the cards report back through Risks to setLevel. After confirmation the
 * refreshed review carries confirmed_at, which ends editing and makes the cards show the levels of
 * the review itself.
 */
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { CheckIcon } from '@phosphor-icons/react/Check'
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { type ReactNode, useState } from 'react'
import { useWork } from '#client/core/query/use-write.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import {
  ReviewClauseTypeLabels,
  ReviewContractTypeLabels,
  ReviewPerspectiveLabels,
  type RiskLevel,
} from '#domain/legal/review/catalogues.ts'
import type { ContractReview, MissingClause, ReviewSuggestion, RiskItem } from '#domain/legal/review/records.ts'
import { confidenceText } from '#domain/legal/review/texts.ts'
import { labelOf } from '#domain/options.ts'
import { ReviewQuestions } from './review-questions.tsx'
import { useConfirmContractReview } from './reviews.ts'
import { RiskItemCard } from './risk-item-card.tsx'

/**
 * Keys are positions in review.risk_items, not ids, so an entry has meaning only for the review
 * whose items it was set against.
 */
type Overrides = Readonly<Record<number, RiskLevel>>

interface ReviewResultProps {
  review: ContractReview
  question: string
  onQuestion: (question: string) => void
}

/** Give it the review's id as its key: levels that were set for one are no other's. */
export function ReviewResult({ review, question, onQuestion }: ReviewResultProps) {
  // Holds only levels that differ from the item's own; setLevel takes an entry out again when the
  // two agree. The count in the section head and the body sent by confirm both rely on this.
  const [overrides, setOverrides] = useState<Overrides>({})
  const confirmation = useConfirmContractReview()
  // Confirming is final here: once confirmed_at is set, the button and the choices are gone, even
  // for someone with can_decide.
  const isEditable = !review.confirmed_at && review.can_decide
  const items = review.risk_items
  // The state still holds its entries after confirmation, so they are disregarded as soon as
  // editing ends. Otherwise the old changes would go on being counted.
  const changed = isEditable ? Object.entries(overrides) : []

  // Takes the old entry for this index out first, then puts one in only if the level differs from
  // the item's own. With item 2 at yellow, choosing red gives { 2: 'red' }, and choosing yellow
  // again gives {}. The updater works on the latest state, so quick changes to several items don't
  // overwrite one another.
  const setLevel = (index: number, level: RiskLevel) =>
    setOverrides(({ [index]: _, ...others }) =>
      items[index]?.level === level ? others : { ...others, [index]: level },
    )
  // Sends the id and the changed items only. With nothing changed the list is empty, which
  // confirms the review as it stands.
  const confirm = () =>
    confirmation.mutate({
      params: { id: review.id },
      body: {
        overrides: changed.flatMap(([place, new_level]) => {
          // Object.entries turns the numeric keys into strings, so '2' must become 2 again before
          // it can serve as a position. An entry without an item is left out.
          const item = items[Number(place)]
          if (!item) return []
          // Carries the clause type and the level before the change along with the new one, so
          // each entry tells by itself what was changed from what.
          return [{ index: Number(place), clause_type: item.clause_type, original_level: item.level, new_level }]
        }),
      },
    })

  return (
    <Card className="@container">
      <CardBar title="审查结果" note={<Marks review={review} />}>
        <DownloadReport review={review} />
        {isEditable && (
          <Button type="button" size="sm" disabled={confirmation.isPending} onClick={confirm}>
            {confirmation.isPending && <LoadingIndicator label="正在确认" />}
            确认审查
          </Button>
        )}
      </CardBar>
      {review.summary && (
        <section aria-label="合同概览" className="border-b px-table-cell-x py-2.5 text-sm">
          <h3 className="mb-0.5 text-muted-foreground text-xs">合同概览</h3>
          <p className="whitespace-pre-line break-words">{review.summary}</p>
        </section>
      )}
      {items.length > 0 && (
        <>
          <SectionHead
            title={`关键条款分析（${items.length} 项）`}
            note={
              isEditable &&
              (changed.length > 0 ? `已调整 ${changed.length} 项风险等级` : '可调整风险等级后确认，或直接确认')
            }
          />
          <Risks items={items} isEditable={isEditable} overrides={isEditable ? overrides : {}} onLevel={setLevel} />
        </>
      )}
      <Missing clauses={review.missing_clauses} />
      <Suggestions suggestions={review.suggestions} />
      <ReviewQuestions review={review} question={question} onQuestion={onQuestion} />
    </Card>
  )
}

/**
 * Everything is passed down from ReviewResult; Risks has no state, and its positions must be those
 * of the full item list.
 */
interface RisksProps {
  items: readonly RiskItem[]
  isEditable: boolean
  overrides: Overrides
  onLevel: (index: number, level: RiskLevel) => void
}

/** What asks for something stands open, the rest behind a line that names it. */
function Risks({ items, isEditable, overrides, onLevel }: RisksProps) {
  // The cards are built before they are split into two groups, so each keeps its index in the full
  // list. Counting after the split would give a green item at position 3 the index 0, and its
  // change would land on another item.
  const cards = items.map((item, index) => ({
    item,
    card: (
      <RiskItemCard
        // biome-ignore lint/suspicious/noArrayIndexKey: a finished review keeps its items
        key={index}
        item={item}
        isEditable={isEditable}
        override={overrides[index]}
        onLevel={(level) => onLevel(index, level)}
      />
    ),
  }))
  // Goes by the item's own level, not by the override. A yellow item that the user sets to green
  // therefore stays in the open list, and its card doesn't jump away under the pointer.
  const isHarmless = ({ item }: { item: RiskItem }) => item.level === 'green'
  // With five items of which two are green, three stand open and two are folded away. If all five
  // are green the fold starts open, as there would be nothing else to see. Its line names each
  // clause type once, however many items share it.
  const harmless = cards.filter(isHarmless)
  return (
    <>
      <ul>{cards.filter((one) => !isHarmless(one)).map(({ card }) => card)}</ul>
      {harmless.length > 0 && (
        <details className="group" open={harmless.length === items.length}>
          <summary className="focus-ring -outline-offset-2 flex h-11 cursor-pointer list-none items-center gap-2 border-b px-table-cell-x text-sm hover:bg-muted/50">
            <CaretRightIcon
              aria-hidden
              className="size-3 shrink-0 text-muted-foreground transition-transform duration-micro group-open:rotate-90"
            />
            <span className="shrink-0">正常</span>
            <span className="truncate text-muted-foreground text-xs">
              {harmless.length} 项：{[...new Set(harmless.map(({ item }) => clauseOf(item.clause_type)))].join('、')}
            </span>
          </summary>
          <ul>{harmless.map(({ card }) => card)}</ul>
        </details>
      )}
    </>
  )
}

/**
 * Renders nothing for an empty list, since the length test then yields false. An importance other
 * than 'high' gets the milder badge.
 */
const Missing = ({ clauses }: { clauses: readonly MissingClause[] }) =>
  clauses.length > 0 && (
    <>
      <SectionHead title={`缺失条款（${clauses.length} 项）`} />
      <ul>
        {clauses.map(({ clause_type, importance, reason }) => (
          <Line key={reason}>
            <span className="w-16 shrink-0 font-medium">{clauseOf(clause_type)}</span>
            <span className="w-10 shrink-0">
              <ToneBadge tone={importance === 'high' ? 'destructive' : 'warning'}>
                {importance === 'high' ? '重要' : '建议'}
              </ToneBadge>
            </span>
            <span className="min-w-0">{reason}</span>
          </Line>
        ))}
      </ul>
    </>
  )

/**
 * The coloured dot is hidden from screen readers, and any type other than 'red' gets the warning
 * colour.
 */
const Suggestions = ({ suggestions }: { suggestions: readonly ReviewSuggestion[] }) =>
  suggestions.length > 0 && (
    <>
      <SectionHead title="修改建议" />
      <ul>
        {suggestions.map(({ type, description }) => (
          <Line key={description}>
            <span
              aria-hidden
              className={cn(
                'size-1.5 shrink-0 -translate-y-0.5 rounded-pill',
                type === 'red' ? 'bg-destructive' : 'bg-warning',
              )}
            />
            <span className="min-w-0">{description}</span>
          </Line>
        ))}
      </ul>
    </>
  )

/**
 * The default lets an item without a clause type go through labelOf like the others, which needs a
 * string.
 */
const clauseOf = (code = ''): string => labelOf(ReviewClauseTypeLabels, code)

/**
 * A note of false, as ReviewResult passes when editing is over, leaves the right side out
 * altogether.
 */
const SectionHead = ({ title, note }: { title: string; note?: ReactNode }) => (
  <div className="flex min-h-table-head items-center gap-3 border-b bg-sidebar px-table-cell-x text-muted-foreground text-xs">
    <h3>{title}</h3>
    {note && <span className="ml-auto">{note}</span>}
  </div>
)

/**
 * Rows align on the text baseline, so that badge, dot and a reason running over several lines
 * start level with one another.
 */
const Line = ({ children }: { children: ReactNode }) => (
  <li className="flex min-h-table-row items-baseline gap-3 border-b px-table-cell-x py-1.5 text-sm">{children}</li>
)

/** How sure a model is, in colours. */
const toneOf = (share: number) => (share >= 0.8 ? 'success' : share >= 0.6 ? 'warning' : 'neutral')

/**
 * Each mark appears only if the review has its value, except the perspective, which falls back to
 * neutral when it isn't a known key. Confidence is tested against undefined so that a share of 0
 * still shows. By toneOf, 0.85 is success, 0.6 is warning and 0.59 is neutral.
 */
const Marks = ({ review }: { review: ContractReview }) => (
  <span className="flex flex-wrap items-center gap-1.5">
    {review.file_name && <span className="mr-1 break-all">— {review.file_name}</span>}
    <ToneBadge>
      {Object.hasOwn(ReviewPerspectiveLabels, review.perspective)
        ? ReviewPerspectiveLabels[review.perspective]
        : ReviewPerspectiveLabels.neutral}
    </ToneBadge>
    {review.contract_type && <ToneBadge>{labelOf(ReviewContractTypeLabels, review.contract_type)}</ToneBadge>}
    {review.ai_confidence !== undefined && (
      <ToneBadge tone={toneOf(review.ai_confidence)}>{confidenceText(review.ai_confidence)}</ToneBadge>
    )}
    {review.confirmed_at && (
      <ToneBadge tone="success">
        <CheckIcon aria-hidden className="mr-1 size-3" />
        已确认
      </ToneBadge>
    )}
  </span>
)

function DownloadReport({ review }: { review: ContractReview }) {
  // While the work is pending the button is disabled, so a second click can't start a second
  // export.
  const download = useWork(
    async () => {
      // Loaded on the first click rather than with the screen, so that the export code costs
      // nothing to those who only read. A failed load rejects inside the work, just as a failed
      // export does.
      const { exportContractReviewPdf } = await import('./export-report.ts')
      await exportContractReviewPdf(review)
    },
    { action: '下载报告', done: 'PDF 报告已下载' },
  )
  return (
    <Button type="button" variant="outline" size="sm" disabled={download.isPending} onClick={() => download.mutate()}>
      {download.isPending ? <LoadingIndicator label="正在生成" /> : <DownloadSimpleIcon aria-hidden />}
      下载报告
    </Button>
  )
}
