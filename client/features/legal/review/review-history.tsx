/*
 * Lists past reviews, opens one in the tab and deletes one after a confirmation. Opening goes
 * through the shared tab state, then calls back so the page can bring the report into view.
 * Deleting goes through a dialog, and the tab's close function is handed to the deletion so that
 * an open report doesn't outlive its record.
 */
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useState } from 'react'
import { flushSync } from 'react-dom'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { MoreBelow } from '#client/ui/more-below.tsx'
import { describeFailure } from '#domain/failures.ts'
import { isUnderReview, type ReviewSummary } from '#domain/legal/review/records.ts'
import { historyNote } from '#domain/legal/review/texts.ts'
import { useContractReviews, useDeleteContractReview } from './reviews.ts'
import type { ContractReviewTabState } from './tab-state.ts'

/**
 * Stands in for an empty name as well as a missing one, in the row, the opened tab and the delete
 * button's label.
 */
const unnamed = '未命名文件'

/**
 * The order matters: a review still running is asked for first, because it isn't done either. Of
 * the rest, whatever isn't done reads as failed, but only the status "failed" is coloured as such.
 */
function stateOf(review: ReviewSummary): { text: string; look: string } {
  if (isUnderReview(review)) return { text: '分析中', look: '' }
  if (review.status !== 'done') return { text: '失败', look: review.status === 'failed' ? 'text-destructive' : '' }
  return { text: review.confirmed_at ? '已确认' : '已完成', look: 'text-success' }
}

interface ReviewHistoryProps {
  tab: ContractReviewTabState
  onOpen: () => void
}

export function ReviewHistory({ tab, onOpen }: ReviewHistoryProps) {
  const list = useContractReviews()
  // Holds the review the dialog asks about; undefined means that no dialog is open.
  const [deleting, setDeleting] = useState<ReviewSummary>()
  const remove = useDeleteContractReview(tab.close)
  const reviews = list.data ?? []
  // The error takes the place of the list only if nothing was ever loaded. When a later reading
  // fails, the rows already there stay.
  if (list.error && !list.data) {
    return (
      <ErrorState
        title="审查记录加载失败"
        message={describeFailure(list.error).text}
        error={list.error}
        onRetry={() => void list.refetch()}
      />
    )
  }
  // Covers the time before the first answer as well as a history without entries.
  if (reviews.length === 0) return null
  // The delete button sits beside the opening button and not inside it, since buttons must not be
  // nested. MoreBelow has the number of rows as its key, so it starts afresh whenever that number
  // changes.
  return (
    <Card className="@max-5xl:order-last">
      <CardBar title="历史审查记录" />
      <ul>
        {reviews.map((review) => {
          const { text, look } = stateOf(review)
          const fileName = review.file_name || unnamed
          return (
            <li key={review.id} className="group relative border-b last:border-b-0">
              <button
                type="button"
                aria-current={tab.active?.reviewId === review.id}
                className="focus-ring -outline-offset-2 block w-full py-2 pr-10 pl-3 text-left text-sm hover:bg-muted/50 aria-current:bg-primary/6"
                onClick={() => {
                  // Puts the opened review into the page before onOpen measures where the report
                  // stands. With an ordinary state change the measuring would come first, and on
                  // narrow screens would meet an element that is still hidden.
                  flushSync(() => tab.open({ reviewId: review.id, fileName, status: review.status }))
                  onOpen()
                }}
              >
                <span className="block truncate">{fileName}</span>
                <span className="flex justify-between gap-2 text-muted-foreground text-xs tabular-nums">
                  <span className="min-w-0 truncate">{historyNote(review)}</span>
                  <span className={look}>{text}</span>
                </span>
              </button>
              {review.can_decide && (
                <Button
                  type="button"
                  variant="ghost"
                  size="icon"
                  aria-label={`删除${fileName}的审查记录`}
                  className="absolute top-1/2 right-1 size-8 -translate-y-1/2 text-muted-foreground"
                  disabled={remove.isPending}
                  onClick={() => setDeleting(review)}
                >
                  <TrashIcon aria-hidden />
                </Button>
              )}
            </li>
          )
        })}
      </ul>
      {list.hasMore && (
        <MoreBelow key={reviews.length} what="审查记录" hasFailed={list.hasFailedBelow} onReach={list.loadMore} />
      )}
      {deleting && (
        <ConfirmDialog
          title="删除审查记录"
          action="删除"
          onConfirm={() => remove.mutateAsync({ params: { id: deleting.id } })}
          onClose={() => setDeleting(undefined)}
        >
          确定要删除这条审查记录吗？此操作不可恢复。
        </ConfirmDialog>
      )}
    </Card>
  )
}
