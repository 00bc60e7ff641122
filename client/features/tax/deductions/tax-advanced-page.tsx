import { FlaskIcon } from '@phosphor-icons/react/Flask'
import { TrendDownIcon } from '@phosphor-icons/react/TrendDown'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { WorkspaceSetupBanner } from '#client/features/workspaces/index.ts'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { PersonalIncomeNotice } from '../personal-income-notice.tsx'
import { LossesPanel } from './losses-panel.tsx'
import { ResearchPanel } from './research-panel.tsx'

/** What lowers the income tax of later years, and of this one: earlier losses, and research. */
export default function TaxAdvancedPage() {
  const company = useWorkspace().currentWorkspace
  if (!company) return null
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <WorkspaceSetupBanner />
      <PersonalIncomeNotice />
      <Tabs key={company.id} defaultValue="losses">
        <TabsList aria-label="所得税优化">
          <TabsTrigger value="losses">
            <TrendDownIcon aria-hidden className="size-icon" />
            亏损弥补结转
          </TabsTrigger>
          <TabsTrigger value="research">
            <FlaskIcon aria-hidden className="size-icon" />
            研发费用加计扣除
          </TabsTrigger>
        </TabsList>
        <TabsContent value="losses">
          <LossesPanel />
        </TabsContent>
        <TabsContent value="research" className="grid gap-3">
          <ResearchPanel />
        </TabsContent>
      </Tabs>
    </PageContainer>
  )
}
