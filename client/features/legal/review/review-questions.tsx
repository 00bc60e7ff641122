/*
 * Shows the earlier questions and answers of one review, the legal notice, and a field for a
 * further question. The typed text belongs to the parent: it comes in as question and changes go
 * back through onQuestion. The Enter key and the button both run ask, which sends the question
 * through useAskReviewQuestion. That hook then refreshes the single review, whose
 * conversation_history is drawn here.
 */
import { PaperPlaneRightIcon } from '@phosphor-icons/react/PaperPlaneRight'
import { Button } from '#client/ui/button.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useImeEnterGuard } from '#client/ui/use-ime-enter-guard.ts'
import type { ContractReview } from '#domain/legal/review/records.ts'
import { useAskReviewQuestion } from './reviews.ts'

const notice = '以上审查报告由人工智能生成，仅供参考，不构成法律意见。如涉及重要合同，建议咨询执业律师。'

interface ReviewQuestionsProps {
  review: ContractReview
  question: string
  onQuestion: (question: string) => void
}

/** What was asked about a review, and a field to ask more. */
export function ReviewQuestions({ review, question, onQuestion }: ReviewQuestionsProps) {
  const asking = useAskReviewQuestion()
  const { compositionHandlers, allowsEnterSubmit } = useImeEnterGuard()
  // Judges whether there is anything to send, and is also what gets sent. The field itself shows
  // the untrimmed question, so spaces between words don't vanish while typing.
  const typed = question.trim()
  const ask = () => {
    // Enter can reach this with a blank field, hence the check besides the disabled button. The
    // field is emptied only on success, so a question that failed is still there to send again.
    if (typed) asking.mutate({ reviewId: review.id, question: typed }, { onSuccess: () => onQuestion('') })
  }
  return (
    <>
      {review.conversation_history.length > 0 && (
        <section aria-label="追问对话" className="grid gap-2 border-b px-table-cell-x py-2.5 text-sm">
          <h3 className="text-muted-foreground text-xs">追问对话</h3>
          {review.conversation_history.map(({ role, content }, index) => (
            // Turns are only ever added at the end.
            // biome-ignore lint/suspicious/noArrayIndexKey: see above
            <p key={index} className="whitespace-pre-line break-words">
              <span className="font-medium">{role === 'user' ? '你：' : 'AI：'}</span>
              {content}
            </p>
          ))}
        </section>
      )}
      <p className="px-table-cell-x pt-2 text-muted-foreground text-xs">{notice}</p>
      <div className="sticky bottom-0 flex gap-2 bg-card p-2 shadow-action-bar">
        <Input
          aria-label="追问"
          placeholder="对审查结果有疑问？输入追问…"
          maxLength={2000}
          value={question}
          disabled={asking.isPending}
          onChange={({ target }) => onQuestion(target.value)}
          onKeyDown={(event) => {
            // Someone writing Chinese presses Enter to accept a candidate of the input method; the
            // guard keeps that press from sending half a question.
            if (event.key === 'Enter' && allowsEnterSubmit(event)) ask()
          }}
          {...compositionHandlers}
        />
        <Button
          type="button"
          variant="outline"
          size="icon"
          aria-label="发送"
          disabled={!typed || asking.isPending}
          onClick={ask}
        >
          {asking.isPending ? <LoadingIndicator label="正在回答" /> : <PaperPlaneRightIcon aria-hidden />}
        </Button>
      </div>
    </>
  )
}
