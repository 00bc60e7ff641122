/*
 * Takes many contract files at once, shows how far their recognition has come and lets the
 * resulting entry plans be confirmed singly or together. The batch and its upload state come from
 * useIntakeBatch; the dialog passes chosen files into it and hands the batch to a table. There a
 * row's state decides its action: wait, confirm the plan, or continue the draft in the form.
 * Single and joint confirming lock each other's buttons, so that one plan isn't sent from two
 * places at once.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { FileArrowUpIcon } from '@phosphor-icons/react/FileArrowUp'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { type ReactNode, useRef, useState } from 'react'
import { confirmPlan, requireCompleted } from '#client/core/plans.ts'
import { forAll, tellTally } from '#client/core/query/for-all.ts'
import { ActionPlanCard } from '#client/features/agent/index.ts'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { RefreshIcon } from '#client/ui/refresh-icon.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { ContractFileTypes, contractFileHint } from '#domain/legal/contracts/catalogues.ts'
import type { ContractDraft } from '#domain/legal/contracts/draft.ts'
import {
  type ContractIngestionBatch,
  type ContractIngestionItem,
  mostIntakeFiles,
} from '#domain/legal/contracts/intake-api.ts'
import { formatAmount } from '#domain/money.ts'
import { contractFamilies, useConfirmIntake } from './contracts.ts'
import { useIntakeBatch } from './intake-batch.ts'

interface BatchUploadDialogProps {
  isOpen: boolean
  onClose: () => void
  /** For a file that lacks something: its draft goes on in the form. */
  onFill: (draft: ContractDraft) => void
}

/** Many contracts at once. It goes on while it is closed, and is found again after the page was left. */
export function BatchUploadDialog({ isOpen, onClose, onFill }: BatchUploadDialogProps) {
  // The hook is called outside the dialog's content, so its state belongs to this component and
  // does not depend on the content being mounted.
  const intake = useIntakeBatch()
  // The file input is hidden; the visible button opens it through this ref.
  const chooser = useRef<HTMLInputElement>(null)
  const { batch, isUploading, failed, submitted } = intake
  return (
    <Dialog open={isOpen} onOpenChange={onClose}>
      <DialogContent className="max-w-5xl gap-3">
        <DialogHeader>
          <DialogTitle>批量上传合同</DialogTitle>
          <DialogDescription>
            上传后逐份提取、校验归属并生成待确认的合同录入方案；失败文件可单独重试。
          </DialogDescription>
        </DialogHeader>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1 rounded-card border border-input/60 border-dashed py-2 pr-2 pl-3 text-sm">
          <FileArrowUpIcon aria-hidden weight="duotone" className="size-5 shrink-0 text-muted-foreground" />
          选择多份合同文件
          <span className="text-muted-foreground text-xs">
            {contractFileHint}，单次最多 {mostIntakeFiles} 份。
          </span>
          <input
            ref={chooser}
            type="file"
            multiple
            hidden
            aria-label="合同文件"
            accept={ContractFileTypes}
            onChange={({ target }) => {
              // The files are copied into an array first, because clearing the input's value on
              // the next line empties its file list too.
              const files = [...(target.files ?? [])]
              // A browser reports a change only when the selection differs. Without the reset,
              // choosing the same file again after a failed upload would do nothing.
              target.value = ''
              void intake.upload(files)
            }}
          />
          <Button
            type="button"
            variant="outline"
            size="sm"
            className="ml-auto"
            disabled={isUploading}
            onClick={() => chooser.current?.click()}
          >
            {isUploading ? '上传并提交中...' : '选择合同文件'}
          </Button>
        </div>
        {submitted > 0 && batch?.status !== 'completed' && (
          <p className="text-sm text-success">已提交 {submitted} 份合同，正在识别</p>
        )}
        {failed.length > 0 && (
          <div role="alert" className="rounded-card border border-warning/30 bg-warning/5 px-3 py-2 text-sm">
            <p className="font-medium">部分文件未能上传</p>
            <ul>
              {failed.map((text) => (
                <li key={text}>{text}</li>
              ))}
            </ul>
          </div>
        )}
        {batch && <Batch batch={batch} retry={intake.retry} onFill={onFill} />}
      </DialogContent>
    </Dialog>
  )
}

/**
 * These label the batch as a whole, not its single files. Pending and processing read the same, as
 * the difference means nothing to the person waiting.
 */
const badges = { pending: '识别中', processing: '识别中', completed: '已完成', failed: '任务失败' }

/**
 * An item without a result has no plan, so the checks built on this one come out false for it.
 */
const planOf = ({ result }: ContractIngestionItem) => result?.action_plan
/**
 * Two things must hold: the plan still waits for confirmation, and no contract has come of the
 * item yet. An item with a contract id is done, even if its plan still reads as pending.
 */
const isReady = (item: ContractIngestionItem) => planOf(item)?.status === 'pending' && !item.contractId
/**
 * Only items without warnings may be stored together; one with a warning has to be confirmed by
 * itself. Of five ready items, two with warnings, the joint button offers three.
 */
const isCertain = (item: ContractIngestionItem) => isReady(item) && item.warnings.length === 0

interface BatchProps {
  batch: ContractIngestionBatch
  retry: ReturnType<typeof useIntakeBatch>['retry']
  onFill: (draft: ContractDraft) => void
}

/**
 * Renders one batch from the props and keeps only two things itself: which item is opened for
 * checking and whether a joint run is under way. Everything else, such as which rows can be
 * confirmed, is derived anew on each render, so a refreshed batch changes buttons and rows without
 * any syncing.
 */
function Batch({ batch, retry, onFill }: BatchProps) {
  const confirming = useConfirmIntake()
  const [isStoring, setStoring] = useState(false)
  // The id is kept, not the item, so that the opened dialog follows the item as the batch is
  // refreshed.
  const [openId, setOpenId] = useState<string>()
  const opened = batch.items.find(({ id }) => id === openId)
  // Once the opened item is no longer ready, for instance because its plan was confirmed, this
  // turns undefined and the checking dialog closes by itself. The id may stay set without effect.
  const openedPlan = opened && isReady(opened) ? planOf(opened) : undefined
  // The joint button appears from two such items on; for a single one the button in its row is
  // enough.
  const certain = batch.items.filter(isCertain)
  // Stores the certain items as they stood in the render the click came from. The flag stays on
  // for the whole run and disables the single confirmations too, and the tally is told after it is
  // released.
  async function storeAll(): Promise<void> {
    setStoring(true)
    // Every item here passed isReady and therefore has a plan; the empty string only satisfies the
    // type. The answer to each confirmation goes through requireCompleted, so an answer alone does
    // not yet count as stored.
    const tally = await forAll(certain, async (item) => requireCompleted(await confirmPlan(planOf(item)?.id ?? '')), {
      action: '确认录入',
      // The file name is what identifies an item to the person, as a contract title may be missing
      // from the draft.
      nameOf: ({ fileName }) => fileName,
      refreshes: [...contractFamilies, 'contract-ingestion-batch'],
    })
    setStoring(false)
    tellTally('合同录入', tally)
  }
  // Picks what a row offers; both the table and the narrow card layout use it. The order matters:
  // waiting comes first, then stored, then ready to confirm, and whatever is left falls through to
  // its draft.
  const act = (item: ContractIngestionItem): ReactNode => {
    const plan = planOf(item)
    if (item.status === 'pending') return <LoadingIndicator label="识别中" />
    // This must come before the plan is looked at, so that an item that became a contract shows as
    // stored and can't be confirmed again.
    if (item.contractId)
      return (
        <span className="flex items-center gap-1 px-1.5 text-success text-xs">
          <CheckIcon aria-hidden className="size-3.5" />
          已录入
        </span>
      )
    // The check for the plan is implied by isReady, but the compiler needs it to allow plan.id
    // below.
    if (plan && isReady(item))
      return (
        <span className="flex">
          <RowAction onClick={() => setOpenId(item.id)}>核对</RowAction>
          <RowAction
            isNext
            disabled={confirming.isPending || isStoring}
            onClick={() => confirming.mutate({ planId: plan.id })}
          >
            确认录入
          </RowAction>
        </span>
      )
    // What arrives here is neither waiting, stored nor confirmable. If a draft was recognised it
    // can be finished by hand in the form; without one the row offers nothing.
    const { draft } = item
    return (
      draft && (
        <RowAction isNext onClick={() => onFill(draft)}>
          手工填写
        </RowAction>
      )
    )
  }
  return (
    <Card className="shadow-none">
      <div className="flex min-h-11 flex-wrap items-center gap-x-3 gap-y-2 border-b py-2 pr-2 pl-table-cell-x text-sm">
        <span>
          识别进度：{batch.processedItems}/{batch.totalItems}
        </span>
        <span className="text-muted-foreground text-xs">
          成功 {batch.successItems} 份，失败 {batch.failedItems} 份
        </span>
        <Badge variant={batch.status === 'failed' ? 'destructive' : 'outline'}>{badges[batch.status]}</Badge>
        <div className="ml-auto flex flex-wrap gap-2">
          {batch.items.some(({ retryable }) => retryable) && (
            <Button
              type="button"
              variant="outline"
              size="sm"
              disabled={retry.isPending}
              onClick={() => retry.mutate({ params: { id: batch.id } })}
            >
              <RefreshIcon isBusy={retry.isPending} />
              重试失败文件
            </Button>
          )}
          {certain.length > 1 && (
            <Button
              type="button"
              size="sm"
              disabled={isStoring || confirming.isPending}
              onClick={() => void storeAll()}
            >
              录入无疑点的 {certain.length} 份
            </Button>
          )}
        </div>
      </div>
      <DataTable
        label="合同文件"
        list={listed(batch.items)}
        columns={columns}
        keyOf={({ id }) => id}
        empty=""
        actions={act}
        actionsWidth="w-36"
        cardHeight={72}
        card={(item) => (
          <div className="grid gap-1">
            <div className="flex min-h-6 items-center justify-between gap-3">
              <FileName {...item} />
              <span className="-mr-2 shrink-0">{act(item)}</span>
            </div>
            <Found {...item} />
            {item.draft?.amount && (
              <span className="text-muted-foreground text-xs tabular-nums">
                {formatAmount(item.draft.amount, item.draft.currency)} {item.draft.endDate}
              </span>
            )}
          </div>
        )}
      />
      <Dialog open={openedPlan !== undefined} onOpenChange={() => setOpenId(undefined)}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>核对录入内容</DialogTitle>
            <DialogDescription>{opened?.fileName}</DialogDescription>
          </DialogHeader>
          {openedPlan && (
            <ActionPlanCard
              actionPlan={openedPlan}
              isPending={confirming.isPending || isStoring}
              onConfirm={(planId) => confirming.mutateAsync({ planId })}
              onCancel={async () => setOpenId(undefined)}
            />
          )}
        </DialogContent>
      </Dialog>
    </Card>
  )
}

const FileName = ({ fileName }: ContractIngestionItem) => (
  <span className="flex min-w-0 items-center gap-2">
    <FileTextIcon aria-hidden weight="duotone" className="size-4.5 shrink-0 text-muted-foreground" />
    <span className="truncate">{fileName}</span>
  </span>
)

/** What would be stored, or why it can't be. A doubt takes the place of the partner. */
function Found({ status, draft, warnings, errorCode }: ContractIngestionItem) {
  // The states are handled in order, so the part at the end only deals with items that were
  // neither pending nor failed.
  if (status === 'pending') return <span className="text-muted-foreground">识别中</span>
  if (status === 'failed') {
    // The colon comes with the code, so a failure without one reads simply as failed.
    return <span className="whitespace-normal text-destructive">失败{errorCode && `：${errorCode}`}</span>
  }
  // Warnings are joined into one line that may be cut off, which is why the full text is also the
  // title. With none, the join gives an empty string: the title is left out and the partner's name
  // is shown instead.
  return (
    <>
      <span className="block truncate leading-5">{draft?.title}</span>
      <span
        title={warnings.join('；') || undefined}
        className={cn(
          'block truncate text-xs leading-4',
          warnings.length > 0 ? 'text-warning' : 'text-muted-foreground',
        )}
      >
        {warnings.join('；') || draft?.counterpartyName}
      </span>
    </>
  )
}

/**
 * Declared outside the component, so the table gets the same array on every render. It stands
 * below the code that uses it, which works because that code runs only when rendering, after the
 * module has loaded.
 */
const columns: Column<ContractIngestionItem>[] = [
  { title: '文件', value: ({ fileName }) => fileName, show: FileName, width: 'w-72' },
  { title: '识别结果', value: ({ draft }) => draft?.title ?? '', show: Found },
  {
    title: '金额',
    // The plain value is the bare amount; the formatted text with its currency is made separately
    // for display.
    value: ({ draft }) => draft?.amount ?? '',
    // A draft without an amount shows an empty cell, so no formatted zero suggests that one was
    // recognised.
    show: ({ draft }) => (draft?.amount ? formatAmount(draft.amount, draft.currency) : ''),
    isAmount: true,
    width: 'w-32',
  },
  { title: '到期日', value: ({ draft }) => draft?.endDate ?? '', isQuiet: true, width: 'w-28' },
]
