/*
 * Puts the home page together from a saved layout. HomePage holds the editing state, while
 * Sections reads the same layout hook again and turns the layout into an ordered list of ids.
 * SectionGrid places those ids and calls back for each one, and the callback returns either a
 * ledger tile or a built-in section behind its permission gate. Opening the customizer mounts the
 * editor above the sections and takes the KPI cards out of the page until the editor closes. While
 * parts of the page are still waiting, LoadingPage is handed to Together as the placeholder.
 */
import { type ReactNode, useState } from 'react'
import { useSavedDashboardLayout } from '#client/core/dashboard-layout.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { SetupQuestion } from '#client/features/workspaces/index.ts'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { resolveDashboardCards } from '#domain/dashboard/arrangement.ts'
import type { DashboardSectionId } from '#domain/dashboard/catalogue.ts'
import { customLedgerViewIdOf, isCustomLedgerTileId, resolveDashboardSections } from '#domain/dashboard/layout.ts'
import { accountingDay, daysBetween } from '#domain/dates.ts'
import { JurisdictionConfig, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import { FinancialHealthCard } from './figures/financial-health-card.tsx'
import { KpiCards, KpiSkeletons } from './figures/kpi-cards.tsx'
import { RevenueExpenseTrendChart, TrendSkeleton } from './figures/revenue-expense-trend-chart.tsx'
import { GreyCard } from './grey-card.tsx'
import { DashboardCustomizer } from './layout/dashboard-customizer.tsx'
import { SectionGrid } from './layout/section-grid.tsx'
import { AnnualSettlementAlert } from './notices/annual-settlement-alert.tsx'
import { DeadlineReminderAlert } from './notices/deadline-reminder-alert.tsx'
import { PeriodInitAlert } from './notices/period-init-alert.tsx'
import { TaxComplianceAlerts } from './notices/tax-compliance-alerts.tsx'
import { TaxpayerThresholdAlert } from './notices/taxpayer-threshold-alert.tsx'
import { DashboardSectionGate } from './section-gate.tsx'
import { Together, useTogether } from './together.tsx'
import { OnboardingChecklist } from './work/onboarding-checklist.tsx'
import { SmartRecommendations } from './work/smart-recommendations.tsx'
import { TodayTodos } from './work/today-todos.tsx'

/**
 * Both parts are imported on demand, so their code is fetched when one is first rendered, not with
 * the page. The mapping to a named export is needed because these modules have no default export.
 */
const CustomLedgerTile = lazyPart(async () => (await import('./layout/custom-ledger-tile.tsx')).CustomLedgerTile)
const LayoutEditor = lazyPart(async () => (await import('./layout/layout-editor.tsx')).LayoutEditor)

/** Who may see a section. */
const readers: Readonly<Record<DashboardSectionId, PermissionCode>> = {
  'taxpayer-threshold-alert': 'workspace:editsettings',
  'tax-compliance-alert': 'reports:view',
  'onboarding-checklist': 'workspace:editsettings',
  todos: 'entries:edit',
  'financial-health': 'reports:view',
  'smart-recommendations': 'reports:view',
  'period-init-alert': 'workspace:editsettings',
  'tax-reminders': 'reports:view',
  'annual-settlement': 'reports:view',
  'kpi-cards': 'reports:view',
  'main-chart': 'reports:view',
}

/** What has to be done today, how much money there is and how the month is going. */
export default function HomePage() {
  // Three states rather than a boolean, because 'done' differs from 'not yet': both show the
  // customizer button, but only after 'done' does it take the focus. On a first visit the focus is
  // left alone.
  const [editing, setEditing] = useState<'not yet' | 'now' | 'done'>('not yet')
  // Undefined until the layout has been read. The editor below is rendered only with a layout in
  // hand, since it copies its starting state from it once, on mounting.
  const layout = useSavedDashboardLayout().data
  return (
    <PageContainer className="grid grid-cols-1 gap-2">
      <WorkspaceLine />
      <SetupQuestion />
      {editing === 'now' && layout && <LayoutEditor saved={layout} onClose={() => setEditing('done')} />}
      <Together placeholder={<LoadingPage />}>
        <Sections
          isEditing={editing === 'now'}
          customizer={
            editing !== 'now' && <DashboardCustomizer autoFocus={editing === 'done'} onOpen={() => setEditing('now')} />
          }
        />
      </Together>
    </PageContainer>
  )
}

/** Its first week is that of the set-up: hardly anything waits to be done. */
function useIsNewCompany(): boolean {
  // Stays undefined while no workspace is selected, and the answer is then false, so the ordinary
  // placeholder is drawn.
  const founded = useWorkspace().currentWorkspace?.created_at
  const today = useToday()
  // Counts calendar days, not hours, by turning the moment of founding into an accounting day
  // first. Founded on the 1st, a company is 6 days old on the 7th and still new; on the 8th it is
  // 7 days old and no longer new.
  return founded !== undefined && daysBetween(accountingDay(new Date(founded)), today) < 7
}

/**
 * Names the company, its jurisdiction and its currency in one line, and draws nothing until there
 * is a current workspace.
 */
function WorkspaceLine() {
  const company = useWorkspace().currentWorkspace
  if (!company) return null
  const { label, functionalCurrency } = JurisdictionConfig[jurisdictionOf(company)]
  // The currency in the company's own profile wins; the one configured for its jurisdiction fills
  // in when the profile or its currency is null or undefined.
  const currency = company.jurisdiction_profile?.functional_currency ?? functionalCurrency
  return (
    <section aria-label="当前工作区" className="text-muted-foreground text-xs">
      {company.name} · {label} · {currency}
    </section>
  )
}

interface SectionsProps {
  isEditing: boolean
  /**
   * Handed through to the smart recommendations, which carry the button. It is false while the
   * editor is open, so no second way in is offered.
   */
  customizer: ReactNode
}

/**
 * Pairs the saved order with what each id draws. The data comes from the same hook as in HomePage,
 * so both follow one layout.
 */
function Sections({ isEditing, customizer }: SectionsProps) {
  const { data: layout, isPending } = useSavedDashboardLayout()
  // Passes the pending state to the surrounding Together, so that the layout counts among the
  // things the page waits for.
  useTogether(isPending)
  // Creating these elements mounts nothing: a section runs its hooks and requests only once the
  // grid asks for its id. The Record type makes a new section id a compile error until it has an
  // entry here and in the readers table.
  const sections: Readonly<Record<DashboardSectionId, ReactNode>> = {
    'taxpayer-threshold-alert': <TaxpayerThresholdAlert />,
    'tax-compliance-alert': <TaxComplianceAlerts />,
    'onboarding-checklist': <OnboardingChecklist />,
    todos: <TodayTodos />,
    'financial-health': <FinancialHealthCard />,
    'smart-recommendations': <SmartRecommendations customizer={customizer} />,
    'period-init-alert': <PeriodInitAlert />,
    'tax-reminders': <DeadlineReminderAlert />,
    'annual-settlement': <AnnualSettlementAlert />,
    'kpi-cards': !isEditing && <KpiCards layout={layout} />,
    'main-chart': <RevenueExpenseTrendChart />,
  }
  // Ledger tiles are told apart first, because their ids carry a view id and have no entry in
  // either table. They skip the permission gate for that reason; the remaining ids are looked up
  // in both tables.
  return (
    <SectionGrid ids={resolveDashboardSections(layout)}>
      {(id) =>
        isCustomLedgerTileId(id) ? (
          <div className="grid min-h-74 content-start">
            <CustomLedgerTile viewId={customLedgerViewIdOf(id)} />
          </div>
        ) : (
          <DashboardSectionGate requiredPermission={readers[id]}>{sections[id]}</DashboardSectionGate>
        )
      }
    </SectionGrid>
  )
}

/** Grey cards where the sections of an ordinary day or a first one will stand. */
function LoadingPage() {
  // Decides the shape of the placeholder: a new company gets an extra card on top and two lower
  // ones (h-36), any other gets two tall ones (h-74), the height a ledger tile has too.
  const isNew = useIsNewCompany()
  return (
    <div role="status" aria-label="正在加载经营概览" className="@container">
      <div className="grid gap-3">
        {isNew && <GreyCard className="h-29" />}
        <div className="grid gap-3 @min-4xl:grid-cols-2">
          <GreyCard className={isNew ? 'h-36' : 'h-74'} />
          <GreyCard className={isNew ? 'h-36' : 'h-74'} />
        </div>
        <KpiSkeletons ids={resolveDashboardCards()} />
        <TrendSkeleton />
      </div>
    </div>
  )
}
