/*
 * Lays out the contract review page: upload and history on one side, the open report on the other.
 * All three work on one tab state, so a submission or a click in the history sets the active
 * review, and its id decides which full report is read. On narrow screens the columns merge into
 * one, and the report's place is hidden while none is open.
 */
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { useRef } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import { AI_DISCLAIMER_LEGAL_REVIEW, AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import { describeFailure } from '#domain/failures.ts'
import { isUnderReview } from '#domain/legal/review/records.ts'
import { MainlandLawNote } from '../papers/mainland-law-note.tsx'
import { NewReview } from './new-review.tsx'
import { ReviewHistory } from './review-history.tsx'
import { ReviewResult } from './review-result.tsx'
import { useContractReview } from './reviews.ts'
import { type ContractReviewTabState, useContractReviewTabState } from './tab-state.ts'

/** Has a contract read from one's own side, and keeps what was found. */
export function ContractReviewTab() {
  const tab = useContractReviewTabState()
  const result = useRef<HTMLDivElement>(null)
  /** Whoever has gone far down the history would see the report's end. */
  const showHead = () => {
    // Scrolls only when the top of the report lies above the window: at -400 it jumps, at 120 it
    // stays. A hidden element measures 0, so the opened review must already be in the page when
    // this runs.
    if ((result.current?.getBoundingClientRect().top ?? 0) < 0) result.current?.scrollIntoView()
  }
  return (
    <div className="@container grid gap-3">
      <MainlandLawNote about="reviews" />
      {/* Where there is room, the page says the first word beside its tabs. */}
      <p className="flex items-center gap-2 text-muted-foreground text-xs">
        <ToneBadge className="sm:hidden">{AI_GENERATED_LABEL}</ToneBadge>
        {AI_DISCLAIMER_LEGAL_REVIEW}
      </p>
      <div className="grid grid-cols-1 items-start gap-3 @5xl:grid-cols-[17rem_minmax(0,1fr)]">
        <div className="grid gap-3 @max-5xl:contents">
          <NewReview tab={tab} />
          <ReviewHistory tab={tab} onOpen={showHead} />
        </div>
        <div ref={result} className={cn('min-w-0 scroll-mt-3', !tab.active && '@max-5xl:hidden')}>
          <OpenReview tab={tab} />
        </div>
      </div>
    </div>
  )
}

function OpenReview({ tab }: { tab: ContractReviewTabState }) {
  const { active, question, change, close } = tab
  // Called before the early returns, because hooks must run in the same order on each render; with
  // nothing open the id is undefined.
  const { data: review, error } = useContractReview(active?.reviewId)
  if (!active) {
    return (
      <EmptyState icon={ShieldCheckIcon} title="上传合同开始审查" description="也可以从历史审查记录中打开一份报告。" />
    )
  }
  // The error counts only while there is no data, so a report already loaded stays up when a later
  // reading fails. Without either, the place stays blank.
  if (!review) {
    return error ? (
      <ErrorState
        title="审查报告加载失败"
        message={describeFailure(error).text}
        error={error}
        onBack={() => close(active.reviewId)}
      />
    ) : null
  }
  if (isUnderReview(review)) {
    return (
      <Card className="grid gap-1 p-card">
        <LoadingLine label="AI 正在分析合同…" />
        <p className="text-muted-foreground text-xs">通常需要 15-30 秒，请稍候</p>
      </Card>
    )
  }
  if (review.status === 'failed') {
    return <ErrorState title="分析失败，请重新上传" message={review.error_msg ?? ''} />
  }
  if (review.status !== 'done') return null
  // The key gives each review a fresh component, so state inside it can't pass from one report to
  // the next. The typed question lives in the tab state instead and outlasts that.
  return (
    <ReviewResult
      key={review.id}
      review={review}
      question={question}
      onQuestion={(typed) => change({ question: typed })}
    />
  )
}
