/*
 * Shows one workspace section as a full phone page, found by the tab in the path. Tabs whose
 * section lives at another address, or has no panel, are redirected there.
 */
import { Suspense } from 'react'
import { useParams } from 'react-router'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { TabRedirect } from '#client/shell/tabs/tab-redirect.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { settingCalled } from './sections.ts'

/** Phones have a page of their own for the log. */
const pageOf = (tab: string) => (tab === 'audit-logs' ? '/audit-logs' : settingCalled(tab)?.path)

export default function MobileWorkspaceSettings() {
  const { tab } = useParams()
  const workspaceId = useWorkspaceId()
  const path = tab && pageOf(tab)
  // The panel alone isn't enough: profile has one too, but its path is under /settings/account, so
  // the comparison below sends it there. A missing tab finds nothing and ends at /settings.
  const Panel = settingCalled(tab)?.Panel
  if (!Panel || path !== `/settings/workspace/${tab}`) return <TabRedirect to={path || '/settings'} />
  return (
    <PhonePage>
      <Suspense fallback={<LoadingIndicator size="large" tone="muted" className="py-16" />}>
        <Panel key={workspaceId} />
      </Suspense>
    </PhonePage>
  )
}
