/*
 * Puts the parts of the help administration behind tabs. A single table drives both the row of
 * triggers and the panels, so the two cannot drift apart.
 */
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsBar, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { FaqVotesTab } from './faq-votes-tab.tsx'
import { FaqsTab } from './faqs-tab.tsx'
import { GuidesTab } from './guides-tab.tsx'
import { SearchAnalyticsTab } from './search-analytics-tab.tsx'
import { TicketsTab } from './tickets-tab.tsx'

/**
 * The order here is the order on the page. Each value ties a trigger to its panel and has to be
 * unique; 'faqs' is also the defaultValue below. Panel is capitalised because JSX takes lowercase
 * names for HTML elements.
 */
const tabs = [
  { value: 'faqs', label: '常见问题', Panel: FaqsTab },
  { value: 'guides', label: '使用指南', Panel: GuidesTab },
  { value: 'tickets', label: '用户反馈工单', Panel: TicketsTab },
  { value: 'feedback', label: 'FAQ 点赞记录', Panel: FaqVotesTab },
  { value: 'search', label: '搜索分析', Panel: SearchAnalyticsTab },
]

export default function AdminHelpPage() {
  return (
    <PageContainer>
      <Tabs defaultValue="faqs">
        <TabsBar>
          <TabsList aria-label="帮助中心">
            {tabs.map(({ value, label }) => (
              <TabsTrigger key={value} value={value}>
                {label}
              </TabsTrigger>
            ))}
          </TabsList>
        </TabsBar>
        {tabs.map(({ value, Panel }) => (
          <TabsContent key={value} value={value}>
            <Panel />
          </TabsContent>
        ))}
      </Tabs>
    </PageContainer>
  )
}
