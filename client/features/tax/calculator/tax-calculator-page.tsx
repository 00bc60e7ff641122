import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { CalculatorIcon } from '@phosphor-icons/react/Calculator'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { GearIcon } from '@phosphor-icons/react/Gear'
import { LightningIcon } from '@phosphor-icons/react/Lightning'
import { useState } from 'react'
import { Link } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useVatRate, WorkspaceSetupBanner } from '#client/features/workspaces/index.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { formatPercent } from '#domain/money.ts'
import { taxCalculationsApi } from '#domain/tax/calculations/api.ts'
import { taxpayerTypeLabel } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { PersonalIncomeNotice } from '../personal-income-notice.tsx'
import { useTaxCalculationHistory } from './calculations.ts'
import { IncomeTaxCalculatorPanel } from './income-tax-calculator-panel.tsx'
import { QuickTaxCalculator } from './quick-tax-calculator.tsx'
import { TaxCalculationHistoryList } from './tax-calculation-history-list.tsx'
import { VatCalculatorPanel } from './vat-calculator-panel.tsx'

export default function TaxCalculatorPage() {
  const company = useWorkspace().currentWorkspace
  if (!company) return null
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <TaxCalculator key={company.id} company={company} />
    </PageContainer>
  )
}

const tabs = [
  { id: 'vat', label: '增值税计算', icon: CalculatorIcon, needs: taxCalculationsApi.vat },
  { id: 'income-tax', label: '企业所得税', icon: BuildingsIcon, needs: taxCalculationsApi.incomeTax },
  { id: 'quick-tax', label: '个税速算', icon: LightningIcon, needs: undefined },
  { id: 'history', label: '计算历史', icon: ClockCounterClockwiseIcon, needs: taxCalculationsApi.list },
] as const

/** What the company owes for a month, a quarter or a year, and by which rule. */
function TaxCalculator({ company }: { company: Workspace }) {
  const { may } = usePermissions()
  const vatRate = useVatRate(company)
  const offered = tabs.filter(({ needs }) => !needs || may(needs))
  const [chosen, choose] = useState<string>()
  const tab = chosen ?? offered[0]?.id
  const has = (id: string) => offered.some((one) => one.id === id)
  return (
    <>
      <WorkspaceSetupBanner />
      <Tabs value={tab} onValueChange={choose}>
        <div className="flex flex-wrap items-center justify-between gap-2">
          <TabsList aria-label="税务计算">
            {offered.map(({ id, label, icon: TabIcon }) => (
              <TabsTrigger key={id} value={id}>
                <TabIcon aria-hidden className="size-icon max-sm:hidden" />
                {label}
              </TabsTrigger>
            ))}
          </TabsList>
          <CompanyStrip company={company} vatRate={vatRate} />
        </div>
        {has('vat') && (
          <TabsContent value="vat" forceMount hidden={tab !== 'vat'}>
            <VatCalculatorPanel
              key={company.taxpayer_type}
              workspaceId={company.id}
              taxpayerType={company.taxpayer_type === 'general' ? 'general' : 'small_scale'}
              vatRate={vatRate}
            />
          </TabsContent>
        )}
        {has('income-tax') && (
          <TabsContent value="income-tax" forceMount hidden={tab !== 'income-tax'} className="grid gap-3">
            <PersonalIncomeNotice />
            <IncomeTaxCalculatorPanel workspaceId={company.id} />
          </TabsContent>
        )}
        <TabsContent value="quick-tax" forceMount hidden={tab !== 'quick-tax'}>
          <QuickTaxCalculator />
        </TabsContent>
        <TabsContent value="history">
          <History onStart={() => choose(offered[0]?.id)} />
        </TabsContent>
      </Tabs>
    </>
  )
}

const History = ({ onStart }: { onStart: () => void }) => (
  <TaxCalculationHistoryList calculations={useTaxCalculationHistory()} onStart={onStart} />
)

const CompanyStrip = ({ company, vatRate }: { company: Workspace; vatRate: number }) => (
  <div className="flex min-w-0 flex-wrap items-center gap-x-3 gap-y-1 text-sm">
    <span className="sr-only">{company.name}</span>
    <ToneBadge>{taxpayerTypeLabel(company.taxpayer_type) || '未设置'}</ToneBadge>
    <span className="text-muted-foreground">增值税率&nbsp;{formatPercent(vatRate)}</span>
    <Button asChild variant="ghost" size="sm">
      <Link to="/settings/workspace/general">
        <GearIcon aria-hidden />
        设置
      </Link>
    </Button>
  </div>
)
