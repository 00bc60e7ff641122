/*
 * Draws the phone screen on which somebody picks a workspace to enter. useWorkspaceChoice supplies
 * the lists, the request state and the actions, and the components here keep no state of their
 * own. Visible workspaces become cards; if there are more than those, a link leads to the main
 * site's selector. Below come the toggle for the default workspace and other ways on, such as
 * creating, joining or signing out.
 */
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { StarIcon } from '@phosphor-icons/react/Star'
import { Link } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { siteText } from '#client/core/site-text.ts'
import { hasConsole } from '#client/shell/menus/console-pages.ts'
import { PageTitle } from '#client/shell/page-title.tsx'
import { clientCapabilities, siteUrl } from '#client/shell/site-links.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { jurisdictionDisplayLabel } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { openCreateFlow } from '../create/open-create-flow.ts'
import { useWorkspaceChoice } from '../use-workspace-choice.ts'
import { suspendedText, workspaceDisplayName } from '../workspaces.ts'

/**
 * The empty notice waits until the request is neither pending nor failed, or it would claim there
 * are no workspaces before the answer is known. The list itself has no such condition, so cards
 * that are already known stay on screen beside a loading sign or an error.
 */
export function MobileWorkspaceSelect() {
  const { user } = useAuth()
  // Kept whole besides being unpacked, because OtherWays receives all of it as props.
  const choice = useWorkspaceChoice()
  const { all, visible, currentWorkspace, isPending, isError, refetch } = choice
  return (
    <div className="safe-edges pt-(--frame-inset-top) flex min-h-dvh flex-col bg-background">
      <header className="flex min-h-14 shrink-0 flex-col justify-center border-b px-4 py-1">
        <PageTitle className="font-semibold text-base leading-6">
          {siteText('选择工作区', 'Choose a workspace')}
        </PageTitle>
        <p className="truncate text-muted-foreground text-xs leading-4">{user?.email}</p>
      </header>
      <main className="mx-auto flex w-full max-w-xl flex-1 flex-col gap-2.5 px-page-x py-page-y">
        {isPending && <LoadingIndicator size="large" tone="primary" className="py-16" />}
        {isError && (
          <ErrorState
            variant="inline"
            title={siteText('无法加载工作区', 'Workspaces could not be loaded')}
            message={siteText('请检查网络后重试。', 'Check your connection and try again.')}
            onRetry={() => void refetch()}
          />
        )}
        {!isPending && !isError && visible.length === 0 && <NoWorkspace hasOthers={all.length > 0} />}
        <ul className="grid grid-cols-1 gap-2.5">
          {visible.map((company) => (
            <li key={company.id}>
              <CompanyCard
                company={company}
                isCurrent={company.id === currentWorkspace?.id}
                onEnter={() => choice.enter(company.id)}
              />
            </li>
          ))}
        </ul>
        {all.length > visible.length && (
          <Button asChild variant="outline">
            <a href={siteUrl('app', '/workspace/select')}>
              {siteText('前往主站选择其他工作区', 'Open the main workspace selector')}
            </a>
          </Button>
        )}
        {currentWorkspace && (
          <DefaultButton
            isDefault={currentWorkspace.id === choice.defaultWorkspaceId}
            onClick={() => choice.toggleDefault(currentWorkspace.id)}
          />
        )}
        <OtherWays {...choice} />
      </main>
    </div>
  )
}

/** Codes that companies were founded with; whoever wrote the industry in their own words reads those. */
const WorkspaceIndustryLabels: Readonly<Record<string, string>> = {
  technology: '科技',
  manufacturing: '制造',
  retail: '零售',
  services: '服务',
  finance: '金融',
  education: '教育',
  healthcare: '医疗',
  real_estate: '房地产',
  other: '其他',
}

/**
 * Builds the small line under a card's name. A name '云起' with a different legal name and the
 * industry 'technology' reads '工作区：云起 · 科技' in Chinese.
 */
function lineOf({ name, legal_name, industry }: Workspace): string {
  // A legal name that is missing or equal to the name adds nothing, so the line says that details
  // haven't been added.
  const own = legal_name && legal_name !== name
  const line = own
    ? siteText('工作区：', 'Workspace: ') + name
    : siteText('工作区信息未补充', 'Workspace details not added')
  // An industry outside the table is shown as it was written; without one the separator goes too.
  return industry ? `${line} · ${WorkspaceIndustryLabels[industry] ?? industry}` : line
}

interface CompanyCardProps {
  company: Workspace
  isCurrent: boolean
  onEnter: () => void
}

/**
 * A suspended company keeps its card, but the button is disabled and the reason replaces the usual
 * line, free to wrap where that line would be cut. For a company that isn't current, aria-current
 * becomes undefined, which leaves the attribute out.
 */
function CompanyCard({ company, isCurrent, onEnter }: CompanyCardProps) {
  // The profile is read as if it could be missing; the currency then falls back to 'CNY'.
  const { name, jurisdiction_profile: profile } = company
  // The badge shows this name's first character by spreading the string, which splits by code
  // point. A rare character stored as a surrogate pair thus stays whole, where shownName[0] would
  // give half of it.
  const shownName = workspaceDisplayName(company)
  return (
    <button
      type="button"
      aria-label={siteText('进入工作区：', 'Enter workspace: ') + name}
      aria-current={isCurrent || undefined}
      disabled={company.is_suspended}
      onClick={onEnter}
      className="focus-ring w-full rounded-card text-left"
    >
      <Card className={cn('flex items-center gap-3 py-3 pr-2 pl-3', isCurrent && 'border-primary/50 bg-primary/6')}>
        <span
          className={cn(
            'flex size-10 shrink-0 items-center justify-center rounded-card bg-muted font-medium',
            isCurrent && 'bg-primary text-primary-foreground',
          )}
        >
          {[...shownName][0]}
        </span>
        <span className="grid min-w-0 flex-1 grid-cols-1 gap-0.5">
          <span className="flex items-center gap-2">
            <span className="truncate font-medium text-base">{shownName}</span>
            {isCurrent && (
              <ToneBadge tone="primary" className="shrink-0">
                {siteText('当前', 'Current')}
              </ToneBadge>
            )}
          </span>
          <span className="flex items-center gap-2 text-muted-foreground text-xs">
            <span className={cn('min-w-0 flex-1', !company.is_suspended && 'truncate')}>
              {company.is_suspended ? suspendedText() : lineOf(company)}
            </span>
            <span className="shrink-0">{jurisdictionDisplayLabel(profile?.jurisdiction)}</span>
            <span className="shrink-0">{profile?.functional_currency ?? 'CNY'}</span>
          </span>
        </span>
        <CaretRightIcon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      </Card>
    </button>
  )
}

/**
 * One click handler serves both directions, since the caller toggles by id; isDefault changes only
 * the star and the words.
 */
const DefaultButton = ({ isDefault, onClick }: { isDefault: boolean; onClick: () => void }) => (
  <Button type="button" variant="ghost" className="justify-start font-normal" onClick={onClick}>
    <StarIcon aria-hidden weight={isDefault ? 'fill' : 'regular'} className={isDefault ? 'text-warning' : ''} />
    {isDefault
      ? siteText('取消默认工作区', 'Remove default workspace')
      : siteText('将当前工作区设为默认', 'Set current workspace as default')}
  </Button>
)

/**
 * Two separate questions shape the text: hasOthers picks the heading, telling workspaces that
 * exist but don't match this site from none at all, and the client's capability to create an
 * organization picks the advice.
 */
function NoWorkspace({ hasOthers }: { hasOthers: boolean }) {
  // Just the host is shown, as somebody has to read it and type it elsewhere. siteUrl must give an
  // absolute URL here, or the constructor throws.
  const { host } = new URL(siteUrl('app'))
  return (
    <div className="grid gap-1 py-10 text-center">
      <p className="font-medium">
        {hasOthers
          ? siteText('当前站点没有匹配的工作区', 'No workspace for this site')
          : siteText('暂无工作区', 'No workspace yet')}
      </p>
      <p className="text-muted-foreground text-sm">
        {clientCapabilities().canCreateOrganization
          ? siteText('创建一个工作区开始使用', 'Create a company workspace to get started')
          : siteText(
              `请先在网页版 ${host} 创建工作区，再回到这里登录`,
              `Create your workspace at ${host}, then sign in here again.`,
            )}
      </p>
    </div>
  )
}

/**
 * The props take their type from the hook, so its result can be spread in unchanged. Account
 * settings are offered with a current workspace or with no workspaces at all; somebody who has
 * three but has entered none doesn't see the link. The console link needs both an operator and a
 * client that has the console.
 */
function OtherWays({ all, landing, currentWorkspace, leave }: ReturnType<typeof useWorkspaceChoice>) {
  const { user } = useAuth()
  const quiet = 'font-normal text-muted-foreground'
  return (
    <div className="mt-auto grid grid-cols-[repeat(auto-fit,minmax(9.5rem,1fr))] gap-2">
      {clientCapabilities().canCreateOrganization && (
        <Button type="button" variant="outline" onClick={() => void openCreateFlow(landing)}>
          <PlusIcon aria-hidden />
          {siteText('创建新工作区', 'Create company workspace')}
        </Button>
      )}
      <Button asChild variant="outline">
        <Link to="/join">{siteText('加入工作区', 'Join a workspace')}</Link>
      </Button>
      {(currentWorkspace || all.length === 0) && (
        <Button asChild variant="ghost" className={quiet}>
          <Link to="/settings/account">{siteText('账户设置', 'Account settings')}</Link>
        </Button>
      )}
      {user?.is_operator && hasConsole() && (
        <Button asChild variant="ghost" className={quiet}>
          <Link to="/admin">超管后台</Link>
        </Button>
      )}
      <Button type="button" variant="ghost" className="font-normal text-destructive" onClick={leave}>
        {siteText('退出登录', 'Sign out')}
      </Button>
    </div>
  )
}
