import type { Icon } from '@phosphor-icons/react'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { EnvelopeIcon } from '@phosphor-icons/react/Envelope'
import { FilesIcon } from '@phosphor-icons/react/Files'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { SignatureIcon } from '@phosphor-icons/react/Signature'
import type { ComponentType } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useTabTitle } from '#client/shell/tabs/tab-context.ts'
import { useSection } from '#client/shell/tabs/use-section.ts'
import { Badge } from '#client/ui/badge.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsBar, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { AI_GENERATED_LABEL, TEMPLATE_DISCLAIMER } from '#domain/ai/labels.ts'
import { contractReaders } from '#domain/legal/readers.ts'
import type { PermissionCode } from '#domain/permissions.ts'

interface LegalTab {
  value: string
  label: string
  icon: Icon
  /** One of these is enough; without any it is for whoever gets here. */
  readers?: readonly PermissionCode[]
  /** What a reader should know of the texts in it. */
  notice?: 'template' | 'ai'
  /** Knows nothing of this page, so that phones can show it elsewhere. */
  Body: ComponentType<{ onClose: () => void }>
}

const tabs: readonly LegalTab[] = [
  {
    value: 'generator',
    label: '合同生成',
    icon: SignatureIcon,
    readers: ['contracts:view'],
    notice: 'template',
    Body: lazyPart(async () => (await import('./templates/contract-wizard.tsx')).ContractWizard),
  },
  {
    value: 'review',
    label: '合同审查',
    icon: ShieldCheckIcon,
    readers: contractReaders,
    notice: 'ai',
    Body: lazyPart(async () => (await import('./review/contract-review-tab.tsx')).ContractReviewTab),
  },
  {
    value: 'contracts',
    label: '合同台账',
    icon: FilesIcon,
    readers: contractReaders,
    Body: lazyPart(async () => (await import('./ledger/contract-ledger-tab.tsx')).ContractLedgerTab),
  },
  {
    value: 'demand',
    label: '催款函',
    icon: EnvelopeIcon,
    readers: ['demand_letter:manage'],
    notice: 'template',
    Body: lazyPart(async () => (await import('./letters/demand-letter-wizard.tsx')).DemandLetterWizard),
  },
  {
    value: 'compliance',
    label: '经营合规',
    icon: BookOpenIcon,
    notice: 'ai',
    Body: lazyPart(async () => (await import('./questions/business-compliance-tab.tsx')).BusinessComplianceTab),
  },
]

export default function LegalPage() {
  const { hasPermission } = usePermissions()
  const offered = tabs.filter(({ readers }) => !readers || readers.some(hasPermission))
  const { section, open } = useSection(
    offered.map(({ value }) => value),
    // What the address says beside the tab belongs to the tab that is left.
    { naming: (tab) => () => ({ tab }), isMended: false },
  )
  const current = offered.find(({ value }) => value === section)
  useTabTitle(current?.label)
  return (
    <PageContainer>
      <Tabs value={section} onValueChange={open}>
        <TabsBar>
          <TabsList aria-label="法律事务">
            {offered.map(({ value, label, icon: TabIcon }) => (
              <TabsTrigger key={value} value={value}>
                <TabIcon aria-hidden className="size-icon @max-5xl:hidden" />
                {label}
              </TabsTrigger>
            ))}
          </TabsList>
          <Notice about={current?.notice} />
        </TabsBar>
        {offered.map(({ value, Body }) => (
          <TabsContent key={value} value={value}>
            <Body onClose={() => open('contracts')} />
          </TabsContent>
        ))}
      </Tabs>
    </PageContainer>
  )
}

const Notice = ({ about }: { about: LegalTab['notice'] }) => {
  if (about === 'ai')
    return (
      <Badge variant="outline" className="font-normal text-muted-foreground max-sm:hidden">
        {AI_GENERATED_LABEL}
      </Badge>
    )
  return about && <p className="text-muted-foreground text-xs max-sm:hidden">{TEMPLATE_DISCLAIMER}</p>
}
