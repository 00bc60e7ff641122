/*
 * Lets an operator go through verification requests by status, open the licence, and approve or
 * reject what is pending. The chosen status drives the read, and its answer is used only if it is
 * for that status. Approval goes straight from the card to a mutation held by the page, while
 * rejection first opens a dialog for the reason. Both writes refresh the queue's family, which is
 * how a decided request leaves the pending list.
 */
import { SealCheckIcon } from '@phosphor-icons/react/SealCheck'
import { type ReactNode, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ChoiceButtons } from '#client/ui/choice-buttons.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import type { VerificationFilter, VerificationToDecide } from '#domain/admin/companies/verifications.ts'
import { formatFileSize } from '#domain/files.ts'
import { labelIn } from '#domain/options.ts'
import { openLicence } from './open-licence.ts'
import { RejectVerificationDialog } from './reject-verification-dialog.tsx'
import { useApproveVerification, useVerificationQueue } from './use-verifications.ts'

/**
 * Serves both as the filter's choices and as the source of the badge text on the cards.
 */
const VerificationStatusFilters: readonly { value: VerificationFilter; label: string }[] = [
  { value: 'pending', label: '待审核' },
  { value: 'approved', label: '已通过' },
  { value: 'rejected', label: '已驳回' },
  { value: 'withdrawn', label: '已撤回' },
  { value: 'all', label: '全部' },
]

const statusLabel = labelIn(VerificationStatusFilters, '待审核')

const formatQueueTime = (at: string | null): string => momentText(at, 'time', '—')

interface RequestCardProps {
  request: VerificationToDecide
  /**
   * One mutation for the whole page. While it runs, the approve button is disabled on each pending
   * card and reads 处理中…, not just on the one that was clicked.
   */
  approval: ReturnType<typeof useApproveVerification>
  onReject: () => void
}

function RequestCard({ request, approval, onReject }: RequestCardProps) {
  // The name, legal name and code from this card go along with the approval as what was examined.
  // They come from the request that was drawn, so they match what the operator had on screen even
  // if the company has changed its data since. The write handles a changed identity as a failure
  // of its own kind.
  const approve = () => {
    const { workspace_name, legal_name, unified_social_credit_code } = request
    const examined = { workspace_name, legal_name, unified_social_credit_code }
    approval.mutate({ params: { id: request.id }, body: { decision: 'approve', examined } })
  }
  return (
    <li className="grid gap-3 border-b px-table-cell-x py-3 last:border-b-0">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-2">
        <StateBadge>{statusLabel(request.status)}</StateBadge>
        <span className="font-medium">{request.workspace_name || request.workspace_id}</span>
        <span className="text-muted-foreground text-xs">· 提交于 {formatQueueTime(request.created_at)}</span>
        {request.status === 'pending' && (
          <div className="ml-auto flex gap-2">
            <Button type="button" size="sm" variant="outline" onClick={onReject}>
              驳回
            </Button>
            <Button type="button" size="sm" disabled={approval.isPending} onClick={approve}>
              {approval.isPending ? '处理中…' : '通过'}
            </Button>
          </div>
        )}
      </div>
      <dl className="grid gap-x-6 gap-y-2 sm:grid-cols-2">
        <Known name="法定名称">{request.legal_name}</Known>
        <Known name="统一社会信用代码" isCode>
          {request.unified_social_credit_code}
        </Known>
        <Known name="执照文件">{request.license_original_file_name || request.license_file_url}</Known>
        <Known name="大小 / 类型">
          {formatFileSize(request.license_size_bytes) || '—'} · {request.license_mime_type || '—'}
        </Known>
        <Known name="企业备注" isWide>
          {request.note}
        </Known>
        {request.verified_with_code.length > 0 && (
          <Known name="同一代码已认证的其他工作区" isWide>
            <span className="text-warning">{request.verified_with_code.join('、')}</span>
          </Known>
        )}
        {request.decided_at && <Known name="审批时间">{formatQueueTime(request.decided_at)}</Known>}
        {request.ended_at && <Known name="认证失效（名称或代码已更改）">{formatQueueTime(request.ended_at)}</Known>}
        {request.decision_note && (
          <Known name="审批理由" isWide>
            {request.decision_note}
          </Known>
        )}
      </dl>
      <Button
        type="button"
        size="sm"
        variant="outline"
        className="justify-self-start"
        onClick={() => void openLicence(request.id)}
      >
        查看营业执照（5 分钟有效）
      </Button>
    </li>
  )
}

/**
 * Stands below the card that uses it, which works because the card reads it when it is drawn,
 * after the module has run.
 */
const Known = (props: Parameters<typeof Fact>[0]) => <Fact missing="—" {...props} />

/**
 * Four placeholders, whose letters serve only as React keys.
 */
const Loading = () => (
  <div className="grid gap-3 p-3">
    {['a', 'b', 'c', 'd'].map((key) => (
      <Skeleton key={key} className="h-28" />
    ))}
  </div>
)

export default function AdminWorkspaceVerificationsPage() {
  const [status, setStatus] = useState<VerificationFilter>('pending')
  // Holds the request itself and not its id, so the dialog keeps its data when a refresh takes the
  // request out of the queue.
  const [rejected, setRejected] = useState<VerificationToDecide | null>(null)
  const { data, error, refetch } = useVerificationQueue(status)
  const approval = useApproveVerification()
  // Rows of the last filter would stand under the name of this one.
  const queue = data?.status === status ? data : undefined
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <p className="text-muted-foreground text-sm">
        企业提交的营业执照认证申请。通过前请点开执照核对主体名称与统一社会信用代码；驳回必须写明理由，申请方会看到原文。
      </p>
      <ChoiceButtons label="状态" value={status} options={VerificationStatusFilters} onChange={setStatus} />
      <Card>
        <CardBar title="认证队列" note={`共 ${queue?.count ?? 0} 条（最多显示 50 条，按提交时间倒序）`} />
        <Queue queue={queue?.requests} error={error} onRetry={() => void refetch()} status={status}>
          {(request) => (
            <RequestCard key={request.id} request={request} approval={approval} onReject={() => setRejected(request)} />
          )}
        </Queue>
      </Card>
      {rejected && <RejectVerificationDialog request={rejected} onClose={() => setRejected(null)} />}
    </PageContainer>
  )
}

interface QueueProps {
  /**
   * Undefined means that there is no answer for the chosen status yet; an empty array means that
   * the answer has no requests.
   */
  queue: VerificationToDecide[] | undefined
  error: Error | null
  status: VerificationFilter
  onRetry: () => void
  children: (request: VerificationToDecide) => ReactNode
}

/**
 * The order of the tests matters. An error counts only while there are no rows to show, so a
 * failed new reading leaves the old ones in place. Without rows and without an error the answer is
 * still on its way, and only after that can an empty list be told as such.
 */
function Queue({ queue, error, status, onRetry, children }: QueueProps) {
  if (!queue && error) {
    return <ErrorState variant="bare" title="暂时无法读取认证队列。" retry="重新加载" onRetry={onRetry} />
  }
  if (!queue) return <Loading />
  // The function is handed to map directly, so the key has to be set on the element it returns, as
  // the page does.
  if (queue.length > 0) return <ul>{queue.map(children)}</ul>
  const title = status === 'pending' ? '暂无待审核的认证申请' : '该状态下没有记录'
  return <EmptyState variant="bare" icon={SealCheckIcon} title={title} />
}
