/*
 * Shows the legal tools a member may use as tabs, with the open one kept in the address.
 * useLegalTools supplies the list, useSection picks the section from it, and both the tab headers
 * and their contents are drawn from that same list. A tool that closes itself leads to the
 * contracts tab.
 */
import { useSection } from '#client/shell/tabs/use-section.ts'
import { Badge } from '#client/ui/badge.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsBar, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { AI_GENERATED_LABEL, TEMPLATE_DISCLAIMER } from '#domain/ai/labels.ts'
import { type LegalTool, useLegalTools } from './legal-tools.ts'

export default function LegalPage() {
  const offered = useLegalTools()
  // Naming a tab ignores the former query and returns the tab alone: from tab=contracts with a
  // contractId, choosing the review leaves just tab=review. An unknown tab in the address is not
  // rewritten.
  const { section, open } = useSection(
    offered.map(({ value }) => value),
    // What the address says beside the tab belongs to the tab that is left.
    { naming: (tab) => () => ({ tab }), isMended: false },
  )
  // May be undefined, in which case no notice is shown.
  const current = offered.find(({ value }) => value === section)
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

const Notice = ({ about }: { about: LegalTool['notice'] }) => {
  if (about === 'ai')
    return (
      <Badge variant="outline" className="font-normal text-muted-foreground max-sm:hidden">
        {AI_GENERATED_LABEL}
      </Badge>
    )
  // A tool without a notice gives undefined here, which renders nothing; what remains is
  // 'template'.
  return about && <p className="text-muted-foreground text-xs max-sm:hidden">{TEMPLATE_DISCLAIMER}</p>
}
