/*
 * Shows the AI settings as tabs and holds a switch back while the open section has unsaved edits.
 * `choose` either opens a tab at once or parks its id in `wanted`, which brings up the question.
 * Leaving opens the parked tab, staying forgets it.
 */
import { useState } from 'react'
import { LeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { useTabContext } from '#client/shell/tabs/tab-context.ts'
import { isSectionUnsaved } from '#client/shell/tabs/unsaved-changes.ts'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { GlobalConfigTab } from './global/global-config-tab.tsx'
import { ModelManagementTab } from './model-management-tab.tsx'
import { AIMonitoringTab } from './monitoring-tab.tsx'
import { PromptTemplatesTab } from './prompt-templates-tab.tsx'
import { WorkspaceOverridesTab } from './workspace-overrides-tab.tsx'

const parts = [
  { id: 'global', label: '全局配置', Part: GlobalConfigTab },
  { id: 'models', label: '模型管理', Part: ModelManagementTab },
  { id: 'workspaces', label: '工作区配置', Part: WorkspaceOverridesTab },
  { id: 'monitoring', label: 'AI 监控', Part: AIMonitoringTab },
  { id: 'prompts', label: 'Prompt 模板', Part: PromptTemplatesTab },
]

export default function AIConfigPage() {
  const [open, setOpen] = useState('global')
  const [wanted, setWanted] = useState<string | null>(null)
  const place = useTabContext()?.tabId ?? ''
  // `Tabs` shows what `open` says, so parking an id leaves the old tab in view. With 'global'
  // edited, choosing 'models' sets only `wanted`.
  const choose = (id: string) => (isSectionUnsaved(place) ? setWanted(id) : setOpen(id))
  return (
    <PageContainer>
      <Tabs value={open} onValueChange={choose}>
        <TabsList aria-label="AI 配置">
          {parts.map(({ id, label }) => (
            <TabsTrigger key={id} value={id}>
              {label}
            </TabsTrigger>
          ))}
        </TabsList>
        {parts.map(({ id, Part }) => (
          <TabsContent key={id} value={id}>
            <Part />
          </TabsContent>
        ))}
      </Tabs>
      {wanted && (
        <LeaveQuestion
          onStay={() => setWanted(null)}
          onLeave={() => {
            // This closure keeps the old `wanted`, so clearing the state first doesn't lose the id
            // for `setOpen`.
            setWanted(null)
            setOpen(wanted)
          }}
        />
      )}
    </PageContainer>
  )
}
