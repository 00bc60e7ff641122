import { SealCheckIcon } from '@phosphor-icons/react/SealCheck'
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { useWork } from '#client/core/query/use-write.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { toast } from '#client/ui/toaster.tsx'
import {
  verificationsApi,
  type WorkspaceVerificationRequest,
  type WorkspaceVerificationStatus,
} from '#domain/workspaces/verification.ts'
import { VerificationSubmitForm } from './verification-submit-form.tsx'

export const EnterpriseVerificationCard = ({ workspaceId }: { workspaceId: string }) => (
  <Card>
    <CardHeader>
      <CardTitle className="flex items-center gap-2">
        <SealCheckIcon aria-hidden weight="duotone" className="size-5 text-primary" />
        企业认证
      </CardTitle>
      <CardDescription>
        上传营业执照，由平台人工审核。审核通过后本工作区即为已认证；驳回时会给出理由，补齐材料后可再次提交。
      </CardDescription>
    </CardHeader>
    <CardContent>
      <VerificationStatusPanel workspaceId={workspaceId} />
    </CardContent>
  </Card>
)

const phases = {
  verified: { label: '已认证', description: '营业执照已人工核验，本工作区为已认证状态。' },
  pending: { label: '待审核', description: '已提交，等待平台人工审核；审核期间可以撤回。' },
  rejected: {
    label: '已驳回',
    description: '本次申请已被驳回，按下方理由重新上传后可再次提交。',
  },
  ended: {
    label: '未认证',
    description: '公司名称或统一社会信用代码已更改，原认证不再有效。重新上传营业执照，审核通过后恢复认证。',
  },
  not_requested: {
    label: '未认证',
    description: '上传营业执照原件照片或扫描件，平台人工审核通过后本工作区即为已认证。',
  },
} as const

function phaseOf({ verified, request }: WorkspaceVerificationStatus): keyof typeof phases {
  if (verified) return 'verified'
  if (request?.status === 'approved') return 'ended'
  return request?.status === 'pending' || request?.status === 'rejected' ? request.status : 'not_requested'
}

const family = 'workspace-verification'

function VerificationStatusPanel({ workspaceId }: { workspaceId: string }) {
  const { user } = useAuth()
  const { canManageSettings } = usePermissions()
  const { data, isPending, isError, refetch } = useQuery({
    queryKey: [family, workspaceId],
    queryFn: ({ signal }) => call(verificationsApi.status, { headers: { 'x-workspace-id': workspaceId }, signal }),
  })
  if (isPending) return <p className="text-muted-foreground text-sm">正在读取企业认证状态…</p>
  if (isError) {
    return (
      <div className="flex flex-wrap items-center gap-3 text-sm">
        <p>暂时无法读取认证状态，请重试。</p>
        <Button type="button" variant="outline" size="sm" onClick={() => void refetch()}>
          重新加载
        </Button>
      </div>
    )
  }
  const phase = phaseOf(data)
  const { label, description } = phases[phase]
  const request = phase === 'not_requested' ? null : data.request
  const canSubmit = !data.verified && phase !== 'pending'
  const canWithdraw = canManageSettings && phase === 'pending' && request?.requested_by === user?.id
  return (
    <div className="grid gap-4 text-sm">
      <div className="flex flex-wrap items-center gap-2">
        <StateBadge>{label}</StateBadge>
        <p className="min-w-0 flex-1">{description}</p>
        {canWithdraw && request && <WithdrawButton workspaceId={workspaceId} requestId={request.id} />}
      </div>
      {request && <RequestDetails request={request} phase={phase} />}
      {phase === 'verified' && <p className="text-muted-foreground">认证结果对工作区全局生效，无需重复提交。</p>}
      {canSubmit &&
        (canManageSettings ? (
          <VerificationSubmitForm
            workspaceId={workspaceId}
            initialNote={(phase === 'rejected' && request?.note) || ''}
          />
        ) : (
          <p className="text-muted-foreground">提交认证需要工作区管理员权限。</p>
        ))}
    </div>
  )
}

const formatVerificationTime = (time: string | null): string => momentText(time, 'time', '—')

const Detail = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex gap-1">
    <dt className="shrink-0 text-muted-foreground">{label}</dt>
    <dd className="min-w-0 break-words">{children}</dd>
  </div>
)

function RequestDetails({ request, phase }: { request: WorkspaceVerificationRequest; phase: string }) {
  const { decision_note: note, examined } = request
  return (
    <dl className="grid gap-1 rounded-card border bg-muted/30 p-3">
      <Detail label="执照文件：">{request.license_original_file_name || request.license_file_url}</Detail>
      <Detail label="提交时间：">{formatVerificationTime(request.created_at)}</Detail>
      {request.decided_at && <Detail label="审核时间：">{formatVerificationTime(request.decided_at)}</Detail>}
      {phase === 'rejected' && <Detail label="驳回理由：">{note || '平台后台未填写理由，请联系客服'}</Detail>}
      {examined && (
        <Detail label="认证主体：">
          {[examined.legal_name || examined.workspace_name, examined.unified_social_credit_code]
            .filter(Boolean)
            .join(' · ')}
        </Detail>
      )}
      {phase === 'verified' && note && <Detail label="审核留言：">{note}</Detail>}
    </dl>
  )
}

function WithdrawButton({ workspaceId, requestId }: { workspaceId: string; requestId: string }) {
  const withdrawal = useWork(
    () => call(verificationsApi.withdraw, { params: { id: requestId }, headers: { 'x-workspace-id': workspaceId } }),
    {
      action: '撤回企业认证申请',
      done: '申请已撤回',
      refreshes: [family],
      tellFailure: (error) => {
        const isHandled = error instanceof ApiError && error.code === 'WORKSPACE_VERIFICATION_REQUEST_NOT_FOUND'
        if (isHandled) toast('这条申请已被处理，状态已刷新')
        return isHandled
      },
    },
  )
  return (
    <Button
      type="button"
      variant="outline"
      size="sm"
      disabled={withdrawal.isPending}
      onClick={() => withdrawal.mutate()}
    >
      {withdrawal.isPending && <LoadingIndicator label="正在撤回" />}
      {withdrawal.isPending ? '撤回中…' : '撤回申请'}
    </Button>
  )
}
