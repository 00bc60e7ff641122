import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardHeader } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { describeScope } from '#domain/account/scope-texts.ts'
import type { AuthorizationRequest } from '#domain/account/tool-access.ts'
import { AuthorizeErrorCard, AuthorizeFrame, AuthorizeWaitCard } from './authorize-frame.tsx'
import { ScopeReview } from './scope-review.tsx'
import { useAuthorizationRequest } from './use-authorization-request.ts'

/** Where a signed-in person lets a tool on their own machine into one of their workspaces. */
export default function LocalOAuthAuthorize() {
  return (
    <AuthorizeFrame>
      <Authorization />
    </AuthorizeFrame>
  )
}

function Authorization() {
  const { user, loading } = useAuth()
  const asked = useAuthorizationRequest(!loading && user !== null)
  if (loading) return <AuthorizeWaitCard label="正在检查登录状态" />
  if (!user) {
    const message = '请先登录Zelmora，再返回此页面批准本机连接。'
    return <AuthorizeErrorCard title="需要先登录" message={message} offersSignIn />
  }
  if (asked.error) return <AuthorizeErrorCard title="无法完成授权" message={asked.error} />
  if (!asked.request) return <AuthorizeWaitCard label="正在读取授权请求" />
  return <ConsentCard {...asked} request={asked.request} email={user.email} />
}

interface ConsentCardProps extends Omit<ReturnType<typeof useAuthorizationRequest>, 'request' | 'error'> {
  request: AuthorizationRequest
  email: string
}

function ConsentCard(props: ConsentCardProps) {
  const { request, email, isCurrent, workspaceId, chooseWorkspace, isSubmitting, decide } = props
  const { granted_scopes: granted, denied_scopes: denied } = request
  const isCli = request.authorization_channel === 'user_cli'
  return (
    <Card>
      <CardHeader className="gap-2 border-b">
        <p className="text-muted-foreground text-sm">正在请求授权</p>
        <div className="flex flex-wrap items-center justify-between gap-2">
          <h2 className="font-semibold text-xl tracking-tight">{request.client.name}</h2>
          <Badge variant="secondary">{isCli ? 'Zelmora CLI' : 'Zelmora本机连接'}</Badge>
        </div>
        <div className="flex min-w-0 items-center gap-2 text-sm">
          <span
            aria-hidden
            className="flex size-7 shrink-0 items-center justify-center rounded-pill bg-primary font-medium text-primary-foreground"
          >
            {email.charAt(0).toUpperCase()}
          </span>
          <span className="truncate">{email}</span>
          <CheckCircleIcon aria-label="已登录" weight="fill" className="size-icon shrink-0 text-success" />
        </div>
      </CardHeader>
      <CardContent className="grid grid-cols-1 gap-5 pt-card">
        <WorkspaceChoice request={request} workspaceId={workspaceId} onChoose={chooseWorkspace} />
        <ScopeReview key={`${workspaceId}:${isCurrent}`} scopes={granted} />
        {denied.length > 0 && (
          <p className="text-muted-foreground text-sm">
            未授予：{denied.map((code) => describeScope(code).title).join('、')}
          </p>
        )}
        <Alert>
          <AlertTitle>你可以随时撤销</AlertTitle>
          <AlertDescription>授权令牌只用于当前工作区，且不会把密码保存到 CLI 或浏览器回调页。</AlertDescription>
        </Alert>
        <div className="flex flex-col-reverse gap-2 sm:flex-row sm:justify-end">
          <Button variant="outline" disabled={isSubmitting} onClick={() => void decide('deny')}>
            拒绝授权
          </Button>
          <Button
            disabled={isSubmitting || !workspaceId || !isCurrent || granted.length === 0}
            onClick={() => void decide('approve')}
          >
            {isSubmitting && <LoadingIndicator label="正在提交…" />}
            {isSubmitting ? '正在提交…' : '批准并继续'}
          </Button>
        </div>
      </CardContent>
    </Card>
  )
}

interface WorkspaceChoiceProps {
  request: AuthorizationRequest
  workspaceId: string | undefined
  onChoose: (id: string) => void
}

function WorkspaceChoice({ request, workspaceId, onChoose }: WorkspaceChoiceProps) {
  const { workspaces, workspace_name: boundName } = request
  const chosen = workspaces.find(({ id }) => id === workspaceId)
  if (workspaceId) {
    return (
      <div className="rounded-card border bg-muted/40 p-3">
        <p className="text-muted-foreground text-sm">授权工作区</p>
        <p className="font-medium">{boundName ?? chosen?.name ?? '已选择工作区'}</p>
        {chosen?.legal_name && <p className="text-muted-foreground text-sm">{chosen.legal_name}</p>}
      </div>
    )
  }
  if (workspaces.length === 0) {
    return (
      <Alert variant="destructive">
        <AlertTitle>没有可授权的工作区</AlertTitle>
        <AlertDescription>请先在Zelmora 中创建或加入工作区，再重新运行 CLI 登录。</AlertDescription>
      </Alert>
    )
  }
  return (
    <div className="grid gap-2">
      <div>
        <h3 className="font-medium">选择授权工作区</h3>
        <p className="text-muted-foreground text-sm">按名称选择即可，不需要查找或输入 UUID。</p>
      </div>
      {workspaces.map(({ id, name, legal_name: legalName, industry }) => (
        <button
          key={id}
          type="button"
          onClick={() => onChoose(id)}
          className="focus-ring rounded-card border p-3 text-left hover:border-primary/50 hover:bg-accent"
        >
          <span className="block font-medium">{name}</span>
          {(legalName || industry) && (
            <span className="block text-muted-foreground text-sm">{legalName || industry}</span>
          )}
        </button>
      ))}
    </div>
  )
}
