/*
 * Lists the tabs of the workspace settings in two groups. The page looks an entry up by the `id`
 * in its route and builds the path for its access check from the same `id`, so renaming one
 * changes both.
 */
import { EyeIcon } from '@phosphor-icons/react/Eye'
import { lazy } from 'react'
import { AgentConversationSettings } from '#client/features/agent/index.ts'

/**
 * React's lazy expects a module with a default export, so each loader wraps a named one. The code
 * is fetched when the tab is first rendered, which needs a Suspense boundary above it.
 */
export const tabs = [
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
/**
 * Imported directly, so this one is loaded together with the list.
 */
export const preferences = [{ id: 'agent-conversation', label: 'AI 对话', Tab: AgentConversationSettings }]
