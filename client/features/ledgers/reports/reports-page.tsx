/*
 * Shows the financial statements of the current workspace, one tab and one period at a time. The
 * periods are loaded first; the address and the user's choice then settle the tab and the period,
 * and the period's id drives the requests for the statements. Their results are handed down
 * together, and the open tab picks the one it needs. A company without periods gets the setup
 * prompt in the balance sheet tab, and importing there loads the list again.
 */
import { lazy, Suspense } from 'react'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useAccountingPeriods } from '#client/features/period/index.ts'
import { BusinessViewNotice, WorkspaceSetupBanner } from '#client/features/workspaces/index.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { visibleReportPeriods } from '#domain/ledgers/report-periods.ts'
import { toCents } from '#domain/money.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { resolveBusinessViewContext } from '#domain/workspaces/business-view.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { BalanceSheet, CashFlow, EquityChanges, IncomeStatement } from './each-statement.tsx'
import { FinanceOverview } from './finance-overview.tsx'
import { PeriodChooser } from './period-chooser.tsx'
import { PeriodSetupPrompt } from './period-setup.tsx'
import { useReportsAddress } from './reports-address.ts'
import { StatementLoading, StatementPanel } from './statement-panel.tsx'
import { type Statements, useStatements } from './statements.ts'

/**
 * Loaded on demand, so the charts don't weigh on users who only read statements. The wrapper is
 * needed because lazy expects a default export and the module has a named one.
 */
const FinancialAnalysis = lazy(async () => ({ default: (await import('./financial-analysis.tsx')).FinancialAnalysis }))

/**
 * The keys are the tab ids that appear in the address, so changing one breaks existing links. The
 * values also name the panels and their loading states.
 */
const labels = {
  'balance-sheet': '资产负债表',
  'income-statement': '利润表',
  'cash-flow': '现金流量表',
  'equity-changes': '权益变动表',
  'financial-analysis': '财务分析',
} as const
type Tab = keyof typeof labels

/** The statements of one period at a time. */
export default function ReportsPage() {
  const company = useWorkspace().currentWorkspace
  // The key mounts everything anew for another company; otherwise the period chosen for the
  // previous one would linger in the state. Without a current workspace nothing is rendered.
  return company && <Reports key={company.id} company={company} />
}

/**
 * The return type promises at least one tab. Equity changes are listed only under the enterprise
 * standard, and this list also decides whether that statement is asked for.
 */
const tabsOf = ({ accounting_standard }: Workspace): [Tab, ...Tab[]] => [
  'balance-sheet',
  'income-statement',
  'cash-flow',
  ...(accounting_standard === 'enterprise' ? (['equity-changes'] as const) : []),
  'financial-analysis',
]

function Reports({ company }: { company: Workspace }) {
  const isMobile = useIsMobile()
  const list = useAccountingPeriods(company.id)
  // Stays undefined until the list has loaded, which tells the address hook to wait before it
  // mends anything.
  const periods = list.data && visibleReportPeriods(list.data, company.taxpayer_type)
  const tabs = tabsOf(company)
  const { tab, openTab, period, choosePeriod, parameters } = useReportsAddress(tabs, periods)
  // Looks at the unfiltered list: a company whose periods are merely hidden for its taxpayer type
  // isn't offered the setup. While loading or after a failure without data it is false.
  const hasNoPeriods = list.data?.length === 0
  // An empty id stands for no period yet, as hooks can't be skipped until one is known.
  const statements = useStatements(period?.id ?? '', { hasEquityChanges: tabs.includes('equity-changes') })
  const { jurisdiction, functional_currency } = company.jurisdiction_profile
  // Reads the view from the address parameters and resolves it against the company's jurisdiction,
  // currency and capabilities.
  const context = resolveBusinessViewContext(parameters.get('context'), {
    jurisdiction,
    functionalCurrency: functional_currency,
    capabilityProfile: company.capability_profile,
  })
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <WorkspaceSetupBanner />
      <BusinessViewNotice context={context} />
      {isMobile && !hasNoPeriods && <FinanceOverview period={period} {...statements} />}
      <Tabs value={tab} onValueChange={openTab}>
        <div className="flex flex-wrap items-center justify-between gap-2">
          <TabsList aria-label="报表">
            {tabs.map((id) => (
              <TabsTrigger key={id} value={id}>
                {labels[id]}
              </TabsTrigger>
            ))}
          </TabsList>
          <PeriodChooser
            periods={periods ?? []}
            value={period?.id ?? ''}
            onChange={choosePeriod}
            isSmallScale={company.taxpayer_type === 'small_scale'}
          />
        </div>
        <TabsContent value={tab}>
          <ListState
            list={list}
            what="会计期间"
            failure="会计期间加载失败"
            loading={<StatementLoading name={labels[tab]} />}
          >
            {() =>
              hasNoPeriods && tab === 'balance-sheet' ? (
                <PeriodSetupPrompt company={company} onImported={() => void list.refetch()} />
              ) : (
                <Shown tab={tab} period={period} periods={periods ?? []} hasNoPeriods={hasNoPeriods} {...statements} />
              )
            }
          </ListState>
        </TabsContent>
      </Tabs>
    </PageContainer>
  )
}

/**
 * Extends the statements so that the page can spread all of them in and the tab picks its own.
 */
interface ShownProps extends Statements {
  tab: Tab
  period: AccountingPeriod | undefined
  periods: readonly AccountingPeriod[]
  hasNoPeriods: boolean
}

/**
 * Each case passes its own request to the panel, which calls the function inside with the result;
 * that is why the statements can take it as given.
 */
function Shown({ tab, period, periods, hasNoPeriods, ...statements }: ShownProps) {
  const periodId = period?.id ?? ''
  const panel = { periodId, hasNoPeriods, name: labels[tab] }
  switch (tab) {
    case 'balance-sheet':
      // The notice on opening balances needs all visible periods, not just the one shown, to see
      // whether an earlier year exists.
      return (
        <StatementPanel {...panel} asked={statements.balanceSheet}>
          {(result) => (
            <BalanceSheet
              result={result}
              periodId={periodId}
              isOpeningMissing={isOpeningMissing(result.assets.total_assets.previous_amount, period, periods)}
            />
          )}
        </StatementPanel>
      )
    case 'income-statement':
      return (
        <StatementPanel {...panel} asked={statements.incomeStatement}>
          {(result) => <IncomeStatement result={result} periodId={periodId} />}
        </StatementPanel>
      )
    case 'cash-flow':
      return (
        <StatementPanel {...panel} asked={statements.cashFlow}>
          {(result) => <CashFlow result={result} periodId={periodId} />}
        </StatementPanel>
      )
    // Reached only where the list of tabs contains it.
    case 'equity-changes':
      return (
        <StatementPanel {...panel} asked={statements.equityChanges}>
          {(result) => <EquityChanges result={result} periodId={periodId} />}
        </StatementPanel>
      )
    case 'financial-analysis':
      // The suspense boundary sits inside the panel, so the code for the charts is fetched only
      // once there are ratios to draw. All visible periods go along, because the trend compares
      // periods of its own choosing.
      return (
        <StatementPanel {...panel} asked={statements.ratios}>
          {(ratios) => (
            <Suspense fallback={<StatementLoading name={labels[tab]} />}>
              <FinancialAnalysis ratios={ratios} periods={periods} />
            </Suspense>
          )}
        </StatementPanel>
      )
  }
}

/** In the first year of the books there is nothing that could have been entered. */
const isOpeningMissing = (
  yearStart: string | null,
  period: AccountingPeriod | undefined,
  periods: readonly AccountingPeriod[],
): boolean =>
  yearStart !== null && toCents(yearStart) === 0n && periods.some(({ year }) => period && year < period.year)
