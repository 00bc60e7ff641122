import type { Icon } from '@phosphor-icons/react'
import { CalculatorIcon } from '@phosphor-icons/react/Calculator'
import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { TrendDownIcon } from '@phosphor-icons/react/TrendDown'
import { Suspense } from 'react'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import { useSection } from '#client/shell/tabs/use-section.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { SectionsList, SectionTrigger, Tabs, TabsContent } from '#client/ui/tabs.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { pageNameFor } from '#domain/pages.ts'

interface Section {
  id: string
  label: string
  icon: Icon
  page: LoadablePage
}

const calendar: Section = {
  id: 'calendar',
  label: '日历待办',
  icon: CalendarDotsIcon,
  page: lazyPage(() => import('../calendar/calendar-todos.tsx')),
}
const calculator: Section = {
  id: 'calculator',
  label: pageNameFor('/tax-calculator'),
  icon: CalculatorIcon,
  page: lazyPage(() => import('../calculator/tax-calculator-page.tsx')),
}
const mainlandSections: readonly Section[] = [
  calculator,
  {
    id: 'advanced',
    label: pageNameFor('/tax-advanced'),
    icon: TrendDownIcon,
    page: lazyPage(() => import('../deductions/tax-advanced-page.tsx')),
  },
  {
    id: 'filing',
    label: pageNameFor('/tax-filing-forms'),
    icon: FileTextIcon,
    page: lazyPage(() => import('../returns/tax-filing-forms-page.tsx')),
  },
  {
    id: 'annual',
    label: '企业所得税年报',
    icon: ChartBarIcon,
    page: lazyPage(() => import('../annual/cit-annual-report-panel.tsx')),
  },
  calendar,
]

/** All of a mainland company's tax work in one place; a company from elsewhere finds its calendar here. */
export default function TaxCenterPage() {
  const isMainland = jurisdictionOf(useWorkspace().currentWorkspace ?? {}) === 'CN'
  const sections = isMainland ? mainlandSections : [calendar]
  const { section, open } = useSection(sections.map(({ id }) => id))
  const { Page } = (sections.find(({ id }) => id === section) ?? calendar).page
  if (!isMainland) return <Page />
  return (
    <PageContainer>
      <Tabs value={section} onValueChange={open}>
        <SectionsList aria-label="税务中心">
          {mainlandSections.map(({ id, label, icon: SectionIcon }) => (
            <SectionTrigger key={id} value={id}>
              <SectionIcon aria-hidden className="size-icon" />
              {label}
            </SectionTrigger>
          ))}
        </SectionsList>
        <TabsContent value={section} className="*:data-[ui=page-container]:p-0">
          <Suspense fallback={<LoadingIndicator size="large" tone="muted" className="py-16" />}>
            <Page />
          </Suspense>
        </TabsContent>
      </Tabs>
    </PageContainer>
  )
}
