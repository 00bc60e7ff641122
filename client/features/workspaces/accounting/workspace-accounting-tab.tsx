/*
 * Puts the accounting settings of the current workspace on one page and runs a single editing
 * session over them. The standard card and the statement card receive the same section, so changes
 * made in either belong to one draft, which one set of buttons controls. The periods panel, the
 * exchange rates and the links for opening the books get nothing from that session.
 */
import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import { Link } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { ExchangeRateTable } from '#client/features/currency/index.ts'
import { AccountingPeriodsPanel } from '#client/features/period/index.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { MobileActionBar } from '#client/ui/mobile-action-bar.tsx'
import { PageIntro } from '#client/ui/page-intro.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { CompanyForm } from '../fields/company-form.tsx'
import { EditingButtons } from '../profile/editing-buttons.tsx'
import { readMode } from '../profile/read-mode.ts'
import { useProfileEditing } from '../profile/use-profile-editing.ts'
import { AccountingStandardCard } from './accounting-standard-card.tsx'
import { StatementSubmissionCard } from './statement-submission-card.tsx'

/**
 * Kept apart from AccountingSettings so that useProfileEditing is called only with a workspace at
 * hand. Hooks can't follow a conditional return, so the two can't simply be merged.
 */
export function WorkspaceAccountingTab() {
  const { currentWorkspace } = useWorkspace()
  if (!currentWorkspace) {
    return (
      <div className="flex items-center justify-center gap-2 py-16 text-muted-foreground">
        <LoadingIndicator />
        加载工作区信息...
      </div>
    )
  }
  return <AccountingSettings workspace={currentWorkspace} />
}

function AccountingSettings({ workspace }: { workspace: Workspace }) {
  // The parts of this result belong to one session: section feeds the cards, mode feeds
  // CompanyForm and buttons feeds EditingButtons.
  const { section, mode, edit, buttons } = useProfileEditing(workspace, { successMessage: '会计设置已保存' })
  // The permission disables only the button that starts editing; the button stays visible for
  // those who may not use it.
  const { canManageSettings } = usePermissions()
  const isMobile = useIsMobile()
  const { isEditing } = section
  // The editing buttons appear in one place at a time: in the page intro on wide screens, in the
  // action bar on mobile. The extra bottom padding has the same condition as that bar, so change
  // both together. The read-mode class wraps only the standard card, while the statement card goes
  // by the isLocked it gets from the section.
  return (
    <div className={isEditing && isMobile ? 'grid gap-4 pb-20' : 'grid gap-4'}>
      <PageIntro title="会计设置" text="管理会计准则、核算方法、期间和报表报送设置">
        {!isEditing && (
          <Button type="button" variant="outline" disabled={!canManageSettings} onClick={() => edit()}>
            <PencilSimpleIcon aria-hidden />
            编辑
          </Button>
        )}
        {isEditing && !isMobile && <EditingButtons {...buttons} />}
      </PageIntro>
      <div className={cn(!isEditing && readMode)}>
        <CompanyForm {...mode}>
          <AccountingStandardCard {...section} />
        </CompanyForm>
      </div>
      <StatementSubmissionCard {...section} />
      <AccountingPeriodsPanel />
      <ExchangeRateTable />
      <BookOpening />
      {isEditing && isMobile && (
        <MobileActionBar>
          <EditingButtons {...buttons} />
        </MobileActionBar>
      )}
    </div>
  )
}

/**
 * The path serves as both link target and React key, so two entries can't share one.
 */
const openings = [
  { path: '/accounts', title: '科目管理', description: '查看和调整会计科目表' },
  { path: '/opening-balances', title: '期初余额', description: '录入各科目的起始余额' },
]

const BookOpening = () => (
  <section className="grid gap-2">
    <h2 className="font-semibold text-base">账务初始化</h2>
    <div className="grid gap-3 sm:grid-cols-2">
      {openings.map(({ path, title, description }) => (
        <Link
          key={path}
          to={path}
          className="focus-ring rounded-card border bg-card p-card shadow-sm hover:border-primary/40 hover:bg-accent"
        >
          <span className="block font-medium text-body">{title}</span>
          <span className="text-muted-foreground text-sm">{description}</span>
        </Link>
      ))}
    </div>
  </section>
)
