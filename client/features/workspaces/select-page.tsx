import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { StarIcon } from '@phosphor-icons/react/Star'
import { Link } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { siteText } from '#client/core/site-text.ts'
import { openOnes } from '#client/core/workspace/choose.ts'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { hasConsole } from '#client/shell/menus/console-pages.ts'
import { PageTitle } from '#client/shell/page-title.tsx'
import { clientCapabilities, siteUrl } from '#client/shell/site-links.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardHeader } from '#client/ui/card.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { jurisdictionDisplayLabel } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { openCreateFlow } from './create/open-create-flow.ts'
import { MobileWorkspaceSelect } from './phone/mobile-workspace-select.tsx'
import { useWorkspaceChoice } from './use-workspace-choice.ts'
import { suspendedText, workspaceDisplayName } from './workspaces.ts'

export default function WorkspaceSelectPage() {
  return useIsMobile() ? <MobileWorkspaceSelect /> : <WorkspaceSelect />
}

function WorkspaceSelect() {
  const { user } = useAuth()
  const { all, visible, landing, currentWorkspace, isPending, isError, refetch, enter, leave } = useWorkspaceChoice()
  const { canCreateOrganization } = clientCapabilities()

  if (isPending) return <LoadingIndicator size="large" tone="primary" className="min-h-dvh" />
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-6 bg-background px-4 py-10">
      <BrandMark showName nameClassName="text-lg" />
      <Card className="w-full max-w-md">
        <CardHeader>
          <PageTitle className="font-semibold text-xl tracking-tight">
            {siteText('选择工作区', 'Choose a workspace')}
          </PageTitle>
          <p className="text-muted-foreground text-sm">
            {siteText(
              '请选择一个工作区以继续，或创建新的工作区',
              'Choose a company workspace to continue, or create a new one.',
            )}
          </p>
        </CardHeader>
        <CardContent className="grid gap-3">
          {isError ? (
            <ErrorState
              variant="inline"
              title={siteText('无法加载工作区', 'Workspaces could not be loaded')}
              message={siteText('请检查网络后重试。', 'Check your connection and try again.')}
              onRetry={() => void refetch()}
            />
          ) : (
            <WorkspaceChoice workspaces={visible} hasOthers={all.length > 0} onEnter={enter} />
          )}
          {canCreateOrganization && !isError && (
            <Button
              type="button"
              size="lg"
              variant={all.length > 0 ? 'outline' : 'default'}
              onClick={() => void openCreateFlow(landing)}
            >
              {siteText('创建新工作区', 'Create company workspace')}
            </Button>
          )}
          {(currentWorkspace || openOnes(all).length === 0) && (
            <Button asChild variant="ghost">
              <Link to="/settings/account">{siteText('账户设置', 'Account settings')}</Link>
            </Button>
          )}
          {user?.is_operator && hasConsole() && (
            <Button asChild variant="ghost">
              <Link to="/admin">超管后台</Link>
            </Button>
          )}
          <Button type="button" variant="ghost" onClick={leave}>
            {siteText('退出登录', 'Sign out')}
          </Button>
          {all.length > visible.length && (
            <Button asChild variant="outline">
              <a href={siteUrl('app', '/workspace/select')}>
                {siteText('前往主站选择其他工作区', 'Open the main workspace selector')}
              </a>
            </Button>
          )}
          {openOnes(visible).length > 0 && (
            <p className="text-center text-muted-foreground text-xs">
              {siteText('或选择上方的工作区进入', 'Or choose a workspace above.')}
            </p>
          )}
        </CardContent>
      </Card>
    </main>
  )
}

interface WorkspaceChoiceProps {
  workspaces: Workspace[]
  /** There are companies, only none for this site. */
  hasOthers: boolean
  onEnter: (id: string) => void
}

function WorkspaceChoice({ workspaces, hasOthers, onEnter }: WorkspaceChoiceProps) {
  const { defaultWorkspaceId, toggleDefault } = useWorkspaceChoice()
  if (workspaces.length === 0) return <NoWorkspace hasOthers={hasOthers} />
  return (
    <ul className="grid gap-2">
      {workspaces.map((workspace) => (
        <WorkspaceRow
          key={workspace.id}
          workspace={workspace}
          isDefault={workspace.id === defaultWorkspaceId}
          onEnter={() => onEnter(workspace.id)}
          onToggleDefault={() => toggleDefault(workspace.id)}
        />
      ))}
    </ul>
  )
}

function NoWorkspace({ hasOthers }: { hasOthers: boolean }) {
  const host = new URL(siteUrl('app')).host
  return (
    <div className="grid justify-items-center gap-1 py-4 text-center">
      <BuildingsIcon aria-hidden weight="duotone" className="mb-2 size-10 text-muted-foreground" />
      <p className="font-medium">
        {hasOthers
          ? siteText('当前站点没有匹配的工作区', 'No workspace is available for this site.')
          : siteText('您还没有任何工作区', 'You do not have a workspace yet.')}
      </p>
      <p className="text-muted-foreground text-sm">
        {clientCapabilities().canCreateOrganization
          ? siteText('创建一个工作区来开始管理您的企业财务', 'Create a company workspace to start your US tax work.')
          : siteText(
              `此客户端仅供已有账号登录。请先在网页版 ${host} 创建工作区，再回到这里登录；或联系贵司管理员把你加入已有工作区。`,
              `This app supports existing accounts only. Create your workspace at ${host}, then sign in here again.`,
            )}
      </p>
    </div>
  )
}

interface WorkspaceRowProps {
  workspace: Workspace
  isDefault: boolean
  onEnter: () => void
  onToggleDefault: () => void
}

function WorkspaceRow({ workspace, isDefault, onEnter, onToggleDefault }: WorkspaceRowProps) {
  const { name, legal_name, industry, jurisdiction_profile: profile, is_suspended: isSuspended = false } = workspace
  const starTitle = isDefault
    ? siteText('取消默认工作区', 'Remove default workspace')
    : siteText('设为默认工作区', 'Set as default workspace')
  return (
    <li className="flex items-center gap-1 rounded-card border pr-2 hover:bg-muted/50">
      <button
        type="button"
        aria-label={siteText('进入工作区：', 'Enter workspace: ') + name}
        onClick={onEnter}
        disabled={isSuspended}
        className="focus-ring flex min-w-0 flex-1 flex-col items-start gap-1 rounded-card p-3 text-left"
      >
        <span className="max-w-full truncate font-medium">{workspaceDisplayName(workspace)}</span>
        {legal_name && legal_name !== name && (
          <span className="max-w-full truncate text-muted-foreground text-sm">
            {siteText('工作区：', 'Workspace: ')}
            {name}
          </span>
        )}
        {industry && <span className="max-w-full truncate text-muted-foreground text-sm">{industry}</span>}
        <span className="flex gap-1.5 pt-0.5">
          <ToneBadge>{jurisdictionDisplayLabel(profile?.jurisdiction)}</ToneBadge>
          <ToneBadge>{profile?.functional_currency ?? 'CNY'}</ToneBadge>
          {isSuspended && <ToneBadge tone="destructive">{siteText('已停用', 'Suspended')}</ToneBadge>}
        </span>
        {isSuspended && <span className="text-muted-foreground text-xs">{suspendedText()} </span>}
      </button>
      <Button
        type="button"
        variant="ghost"
        size="icon"
        title={starTitle}
        aria-label={starTitle}
        onClick={onToggleDefault}
      >
        <StarIcon aria-hidden weight={isDefault ? 'fill' : 'regular'} className={isDefault ? 'text-warning' : ''} />
      </Button>
    </li>
  )
}
