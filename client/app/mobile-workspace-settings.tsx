/*
 * Shows the workspace settings on phones, where one component serves both the menu and the tab
 * behind a row. The tab in the address decides: none gives the menu, some lead on to a page
 * elsewhere, and the rest are drawn in place from the tabs shared through workspace-settings-tabs.
 */
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { ChatCircleTextIcon } from '@phosphor-icons/react/ChatCircleText'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { TreeViewIcon } from '@phosphor-icons/react/TreeView'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { Suspense } from 'react'
import { useParams } from 'react-router'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { type MenuGroup, MenuGroups } from '#client/shell/phone/menu-groups.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { TabRedirect } from '#client/shell/tabs/tab-redirect.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { preferences, tabs } from './workspace-settings-tabs.ts'

const to = (tab: string) => `/settings/workspace/${tab}`

/**
 * The last part of a row's address comes back as the tab parameter, so it has to match the id of a
 * tab or a key of the map below.
 */
const WorkspaceSettingsCatalogue: readonly MenuGroup[] = [
  {
    title: '工作区',
    rows: [
      { label: '基本信息', to: to('general'), icon: BuildingsIcon },
      { label: '会计设置', to: to('accounting'), icon: TreeViewIcon },
      { label: '团队成员', line: '邀请与管理团队成员', to: to('members'), icon: UsersThreeIcon },
      { label: '税务日历', line: '申报截止日期配置', to: to('tax-calendar'), icon: CalendarCheckIcon },
      { label: 'AI 配置', line: 'AI 记账与合规引擎设置', to: to('ai'), icon: SparkleIcon },
      { label: '操作日志', line: '查看工作区操作记录', to: to('audit-logs'), icon: ClockCounterClockwiseIcon },
    ],
  },
  {
    title: '偏好设置',
    rows: [
      {
        label: 'AI 对话',
        line: '对话体验、记忆和安全确认',
        to: to('agent-conversation'),
        icon: ChatCircleTextIcon,
      },
    ],
  },
]

/** Tabs that are pages of their own on phones. */
const pagesOfTheirOwn = new Map([
  ['language', '/settings?tab=appearance'],
  ['tax-calendar', '/settings/tax-calendar'],
  ['audit-logs', '/audit-logs'],
])

const tabOf = (wanted: string) => [...tabs, ...preferences].find(({ id }) => id === wanted)?.Tab

export default function MobileWorkspaceSettings() {
  const { tab } = useParams()
  const workspaceId = useWorkspaceId()
  if (!tab) {
    return (
      <PhonePage>
        <MenuGroups groups={WorkspaceSettingsCatalogue} />
      </PhonePage>
    )
  }
  // Asked before the tabs are searched, so an entry here wins over a tab with the same id:
  // “audit-logs” goes to “/audit-logs”.
  const page = pagesOfTheirOwn.get(tab)
  if (page) return <TabRedirect to={page} />
  // An unknown tab in the address falls back to the general one instead of leaving the page empty.
  const Tab = tabOf(tab) ?? tabOf('general')
  // The workspace id as key mounts the tab anew when the workspace changes, so nothing typed for
  // one company carries over to the next.
  return (
    <PhonePage>
      <Suspense fallback={<LoadingIndicator size="large" tone="muted" className="py-16" />}>
        {Tab && <Tab key={workspaceId} />}
      </Suspense>
    </PhonePage>
  )
}
