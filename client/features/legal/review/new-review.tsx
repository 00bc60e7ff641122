/*
 * Takes a contract for review, with the side to read it from, an optional template and points to
 * look at. Those wishes live in the tab state and not here, and choosing or dropping a file
 * submits at once with whatever they are at that moment. When the submission succeeds, the new
 * review is opened in the tab, where its progress shows.
 */
import { FileArrowUpIcon } from '@phosphor-icons/react/FileArrowUp'
import { useRef } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { Card } from '#client/ui/card.tsx'
import { OptionalChoice } from '#client/ui/choice.tsx'
import { cn } from '#client/ui/cn.ts'
import { FileChooser } from '#client/ui/file-button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Segments } from '#client/ui/segments.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { useFileDrop } from '#client/ui/use-file-drop.ts'
import { ContractFileTypes, contractFileHint } from '#domain/legal/contracts/catalogues.ts'
import { type ReviewPerspective, ReviewPerspectiveLabels, ReviewPerspectives } from '#domain/legal/review/catalogues.ts'
import { isReviewableFile, largestReviewedFile, tooLargeToReview } from '#domain/legal/review/files.ts'
import { useReviewPlaybooks, useSubmitContractReview } from './reviews.ts'
import type { ContractReviewTabState } from './tab-state.ts'

export function NewReview({ tab }: { tab: ContractReviewTabState }) {
  const { perspective, focus, playbookId, change, open } = tab
  const playbooks = useReviewPlaybooks()
  // The status is spread over last, so the tab holds the review as in progress from the start.
  const submission = useSubmitContractReview((submitted) => open({ ...submitted, status: 'processing' }))

  // The chooser and the drop both end here, so the check for a running submission stands here and
  // doesn't rely on the disabled button.
  function submit(file: File | undefined): void {
    // The file may be undefined, for instance when a drop holds none.
    if (!file || submission.isPending) return
    // The kind is checked before the size, so a file that fails both gets one warning. A file
    // exactly at the limit still passes.
    if (!isReviewableFile(file)) showWarning('请上传 PDF、Word、TXT 或图片文件')
    else if (file.size > largestReviewedFile) showWarning(tooLargeToReview)
    else submission.mutate({ file, perspective, focus, playbookId })
  }

  // The template choice appears only when templates exist. Once one is chosen, the words for the
  // empty choice change, to say that it means going without.
  return (
    <Card className="grid gap-2.5 p-3">
      <DropZone isBusy={submission.isPending} onFile={submit} />
      <Perspective value={perspective} onChange={(chosen) => change({ perspective: chosen })} />
      {playbooks.length > 0 && (
        <OptionalChoice
          label="审查模板"
          value={playbookId}
          placeholder={playbookId ? '不使用模板' : '选择审查模板（可选）'}
          options={playbooks.map(({ id, name }) => ({ value: id, label: name }))}
          onChange={(chosen) => change({ playbookId: chosen })}
        />
      )}
      <Textarea
        aria-label="自定义关注点"
        rows={2}
        maxLength={4000}
        className="min-h-14"
        value={focus}
        placeholder="自定义关注点（可选），如：重点关注付款周期和违约金条款"
        onChange={({ target }) => change({ focus: target.value })}
      />
    </Card>
  )
}

function DropZone({ isBusy, onFile }: { isBusy: boolean; onFile: (file: File | undefined) => void }) {
  // The button opens the file dialog by clicking the chooser through this ref, so one button
  // serves for both clicking and dropping.
  const chooser = useRef<HTMLInputElement>(null)
  // Of several files dropped together just the first is taken, since a submission carries a single
  // file.
  const { isOver, dropHandlers } = useFileDrop(([file]) => onFile(file))
  return (
    <>
      <FileChooser ref={chooser} label="选择合同文件" accept={`image/*,${ContractFileTypes}`} onFile={onFile} />
      <button
        type="button"
        disabled={isBusy}
        className={cn(
          'focus-ring grid justify-items-center gap-0.5 rounded-control-web border border-input/60 border-dashed px-2 py-3',
          'text-sm hover:bg-accent disabled:pointer-events-none disabled:text-muted-foreground',
          isOver && 'border-primary bg-primary/5',
        )}
        onClick={() => chooser.current?.click()}
        {...dropHandlers}
      >
        {isBusy ? (
          <LoadingIndicator className="mb-1 size-5.5" />
        ) : (
          <FileArrowUpIcon aria-hidden weight="duotone" className="mb-1 size-5.5 text-primary" />
        )}
        {isBusy ? '上传中…' : '点击或拖拽上传合同文件'}
        <span className="text-balance text-center text-muted-foreground text-xs">
          {contractFileHint}，单文件最大 10MB
        </span>
      </button>
    </>
  )
}

interface PerspectiveProps {
  value: ReviewPerspective
  onChange: (perspective: ReviewPerspective) => void
}

/**
 * The visible caption is hidden from screen readers because the segments bear the same words as
 * their label, and it would be read out twice.
 */
const Perspective = ({ value, onChange }: PerspectiveProps) => (
  <div className="grid gap-1">
    <span aria-hidden className="text-muted-foreground text-xs">
      审查立场
    </span>
    <Segments
      label="审查立场"
      value={value}
      options={ReviewPerspectives.map((perspective) => ({
        value: perspective,
        label: ReviewPerspectiveLabels[perspective],
      }))}
      onChange={onChange}
    />
  </div>
)
