/*
 * Shows the settings tab that the route names, inside a layout whose sections list the tabs this
 * visitor may open.
 */
import { Suspense } from 'react'
import { useParams } from 'react-router'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { SettingsLayout } from '#client/features/account/index.ts'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { TabRedirect } from '#client/shell/tabs/tab-redirect.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { preferences, tabs } from './workspace-settings-tabs.ts'

const groups = [
  { title: '工作区', tabs },
  { title: '偏好设置', tabs: preferences },
]
const basePath = '/settings/workspace'

export default function WorkspaceSettings() {
  const { tab } = useParams()
  // Used as the key of the tab below: another workspace mounts it afresh, so no state of the
  // former one stays.
  const workspaceId = useWorkspaceId()
  const visitor = useNavContext()
  const Tab = [...tabs, ...preferences].find(({ id }) => id === tab)?.Tab
  // A missing or unknown id such as `foo` leads to /settings/workspace/general, while `language`
  // leads to the appearance tab of the general settings.
  if (!Tab) {
    return <TabRedirect to={tab === 'language' ? '/settings?tab=appearance' : `${basePath}/general`} />
  }
  // A group whose tabs are all filtered out is dropped too, so no title stands over an empty list.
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
