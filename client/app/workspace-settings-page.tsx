import { EyeIcon } from '@phosphor-icons/react/Eye'
import { lazy, Suspense } from 'react'
import { useParams } from 'react-router'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { SettingsLayout } from '#client/features/account/index.ts'
import { AgentConversationSettings } from '#client/features/agent/index.ts'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { TabRedirect } from '#client/shell/tabs/tab-redirect.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'

const tabs = [
  {
    id: 'general',
    label: '基本信息',
    Tab: lazy(async () => ({
      default: (await import('#client/features/workspaces/profile/workspace-general-tab.tsx')).WorkspaceGeneralTab,
    })),
  },
  {
    id: 'accounting',
    label: '会计设置',
    Tab: lazy(async () => ({
      default: (await import('#client/features/workspaces/accounting/workspace-accounting-tab.tsx'))
        .WorkspaceAccountingTab,
    })),
  },
  {
    id: 'tax-calendar',
    label: '税务日历',
    Tab: lazy(async () => ({ default: (await import('#client/features/tax/index.ts')).TaxCalendarSettings })),
  },
  {
    id: 'view',
    label: '视图设置',
    icon: EyeIcon,
    Tab: lazy(async () => ({
      default: (await import('#client/features/workspaces/settings/workspace-view-settings.tsx')).WorkspaceViewSettings,
    })),
  },
  {
    id: 'ai',
    label: 'AI 配置',
    Tab: lazy(async () => ({
      default: (await import('#client/features/workspaces/settings/workspace-ai-tab.tsx')).WorkspaceAiTab,
    })),
  },
  {
    id: 'audit-logs',
    label: '操作日志',
    Tab: lazy(async () => ({ default: (await import('#client/features/audit/index.ts')).BusinessLog })),
  },
  {
    id: 'members',
    label: '团队成员',
    Tab: lazy(async () => ({ default: (await import('#client/features/workspaces/team/members-tab.tsx')).MembersTab })),
  },
]
const preferences = [{ id: 'agent-conversation', label: 'AI 对话', Tab: AgentConversationSettings }]
const groups = [
  { title: '工作区', tabs },
  { title: '偏好设置', tabs: preferences },
]
const basePath = '/settings/workspace'

export default function WorkspaceSettings() {
  const { tab } = useParams()
  const workspaceId = useWorkspaceId()
  const visitor = useNavContext()
  const Tab = [...tabs, ...preferences].find(({ id }) => id === tab)?.Tab
  if (!Tab) {
    return <TabRedirect to={tab === 'language' ? '/settings?tab=appearance' : `${basePath}/general`} />
  }
  const sections = groups
    .map(({ title, tabs }) => ({ title, tabs: tabs.filter(({ id }) => canOpen(`${basePath}/${id}`, visitor)) }))
    .filter(({ tabs }) => tabs.length > 0)
  return (
    <SettingsLayout title="工作区设置" sections={sections} defaultTab="general" basePath={basePath}>
      <Suspense fallback={<LoadingIndicator size="large" tone="muted" className="py-16" />}>
        <Tab key={workspaceId} />
      </Suspense>
    </SettingsLayout>
  )
}
