import { ArrowClockwiseIcon } from '@phosphor-icons/react/ArrowClockwise'
import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { CheckIcon } from '@phosphor-icons/react/Check'
import { CopyIcon } from '@phosphor-icons/react/Copy'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { type ReactNode, useEffect, useState } from 'react'
import { copyText } from '#client/core/copy-text.ts'
import {
  classifyDetailFailure,
  type DetailFailure,
  describeDetailRecord,
  formatDetailDiagnostics,
  missingRecordIdFailure,
} from '#client/core/request/detail-query.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import type { Asked } from '#client/ui/list-state.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { WithSlowNote } from '#client/ui/slow-note.tsx'

const column = 'flex min-h-full flex-col items-center justify-center gap-3 px-6 py-10 text-center text-sm'

const BackButton = ({ onBack }: { onBack: () => void }) => (
  <Button type="button" variant="outline" onClick={onBack}>
    <ArrowLeftIcon aria-hidden />
    返回
  </Button>
)

interface MobileLoadFailureProps {
  /** The kind of record: "凭证". */
  entity: string
  failure: DetailFailure
  diagnostics?: string | undefined
  recordId?: string | undefined
  onRetry?: (() => void) | undefined
  onBack?: (() => void) | undefined
  className?: string
}

const copiedFor = 2000

function Diagnostics({ text }: { text: string }) {
  const [isCopied, setCopied] = useState(false)
  useEffect(() => {
    if (!isCopied) return
    const timer = setTimeout(() => setCopied(false), copiedFor)
    return () => clearTimeout(timer)
  }, [isCopied])
  return (
    <details className="w-full max-w-feedback-state-copy text-left text-xs">
      <summary className="focus-ring flex min-h-11 cursor-pointer items-center justify-center text-muted-foreground">
        诊断信息
      </summary>
      <p className="break-all rounded-skeleton bg-muted p-3 font-mono">{text}</p>
      <Button
        type="button"
        variant="ghost"
        size="sm"
        className="mt-1"
        onClick={() => void copyText(text).then(setCopied)}
      >
        {isCopied ? <CheckIcon aria-hidden /> : <CopyIcon aria-hidden />}
        {isCopied ? '已复制' : '复制诊断信息'}
      </Button>
    </details>
  )
}

/** In place of a record that couldn't be fetched. */
export function MobileLoadFailure(props: MobileLoadFailureProps) {
  const { entity, failure, diagnostics, recordId, onRetry, onBack, className } = props
  const { headline, reason, status, code, retryable } = failure
  return (
    <div role="alert" className={cn(column, className)}>
      <WarningCircleIcon aria-hidden className="size-10 text-destructive" />
      <h2 className="font-semibold text-base">{headline}</h2>
      <p className="text-muted-foreground">
        {entity}
        {recordId && (
          <>
            {' · 记录 '}
            <span className="break-all font-mono">{recordId}</span>
          </>
        )}
      </p>
      <p className="rounded-pill bg-muted px-2 text-muted-foreground text-xs">
        {status ? `HTTP ${status}` : '未取得响应'}
        {code && ` · ${code}`}
      </p>
      <p>{reason}</p>
      <div className="flex gap-3">
        {onRetry && retryable && (
          <Button type="button" onClick={onRetry}>
            <ArrowClockwiseIcon aria-hidden />
            重试
          </Button>
        )}
        {onBack && <BackButton onBack={onBack} />}
      </div>
      {diagnostics && <Diagnostics text={diagnostics} />}
    </div>
  )
}

interface MobileNotFoundProps {
  entity: string
  clues: string
  onBack?: (() => void) | undefined
  className?: string
}

/** In place of a record that the present company doesn't have. */
export const MobileNotFound = ({ entity, clues, onBack, className }: MobileNotFoundProps) => (
  <div className={cn(column, className)}>
    <MagnifyingGlassIcon aria-hidden className="size-10 text-muted-foreground" />
    <h2 className="font-semibold text-base">这条{entity}不存在，或不属于当前工作区</h2>
    <p>可能是刚刚切换过账套：这条记录在另一个工作区里。返回列表并切回原来的企业再试。</p>
    <p className="break-all font-mono text-muted-foreground text-xs">{clues}</p>
    {onBack && <BackButton onBack={onBack} />}
  </div>
)

interface RecordStateProps<Item> {
  /** What was asked for; a query's result is one. */
  record: Asked<Item | null>
  entity: string
  id: string | null | undefined
  /** What was asked, for a question to support. */
  requestPath?: string
  onBack: () => void
  loading?: ReactNode
  /** Draws the record. */
  children: (item: Item) => ReactNode
}

/** One record of a phone's screen, or what there is to say while it can't be shown. */
export function RecordState<Item>(props: RecordStateProps<Item>) {
  const { record, entity, id, requestPath, onBack, loading, children } = props
  const { currentWorkspace } = useWorkspace()
  if (!id) return <MobileLoadFailure entity={entity} failure={missingRecordIdFailure} onBack={onBack} />
  if (record.data) return children(record.data)
  const failure = record.error ? classifyDetailFailure(record.error) : undefined
  if (record.data === null || failure?.kind === 'not_found') {
    const clues = describeDetailRecord(id, currentWorkspace?.id, currentWorkspace?.name)
    return <MobileNotFound entity={entity} clues={clues} onBack={onBack} />
  }
  if (!failure) return <WithSlowNote>{loading ?? <Skeleton className="m-4 h-96" />}</WithSlowNote>
  return (
    <MobileLoadFailure
      entity={entity}
      failure={failure}
      recordId={id}
      diagnostics={formatDetailDiagnostics(id, currentWorkspace?.id, requestPath, failure)}
      onRetry={() => void record.refetch()}
      onBack={onBack}
    />
  )
}
