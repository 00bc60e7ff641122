import type { Icon } from '@phosphor-icons/react'
import { CalculatorIcon } from '@phosphor-icons/react/Calculator'
import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { TrendDownIcon } from '@phosphor-icons/react/TrendDown'
import { Suspense, useEffect, useEffectEvent } from 'react'
import { useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import { useIsActiveTab } from '#client/shell/tabs/tab-context.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { SectionsList, SectionTrigger, Tabs, TabsContent } from '#client/ui/tabs.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'

interface Section {
  id: string
  label: string
  icon: Icon
  page: LoadablePage
}

const calendar: Section = {
  id: 'calendar',
  label: '合规日历',
  icon: CalendarDotsIcon,
  page: lazyPage(() => import('../calendar/calendar-todos.tsx')),
}
const calculator: Section = {
  id: 'calculator',
  label: '税务计算',
  icon: CalculatorIcon,
  page: lazyPage(() => import('../calculator/tax-calculator-page.tsx')),
}
const mainlandSections: readonly Section[] = [
  calculator,
  {
    id: 'advanced',
    label: '所得税优化',
    icon: TrendDownIcon,
    page: lazyPage(() => import('../deductions/tax-advanced-page.tsx')),
  },
  {
    id: 'filing',
    label: '税务申报',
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
  const { section, open } = useSection(isMainland ? mainlandSections : [calendar])
  const { Page } = section.page
  if (!isMainland) return <Page />
  return (
    <PageContainer>
      <Tabs value={section.id} onValueChange={open}>
        <SectionsList aria-label="税务中心">
          {mainlandSections.map(({ id, label, icon: SectionIcon }) => (
            <SectionTrigger key={id} value={id}>
              <SectionIcon aria-hidden className="size-icon" />
              {label}
            </SectionTrigger>
          ))}
        </SectionsList>
        <TabsContent value={section.id} className="*:data-[ui=page-container]:p-0">
          <Suspense fallback={<LoadingIndicator size="large" tone="muted" className="py-16" />}>
            <Page />
          </Suspense>
        </TabsContent>
      </Tabs>
    </PageContainer>
  )
}

/** The address names the section, so that links and reloads find it. */
function useSection(sections: readonly Section[]) {
  const [parameters, setParameters] = useSearchParams()
  const isActive = useIsActiveTab()
  const asked = parameters.get('tab')
  const section = sections.find(({ id }) => id === asked) ?? sections[0] ?? calendar
  const name = useEffectEvent(() => setParameters(withParameters({ tab: section.id }), { replace: true }))
  useEffect(() => {
    if (isActive && asked !== section.id) name()
  }, [isActive, asked, section.id])
  return { section, open: (tab: string) => setParameters(withParameters({ tab })) }
}
