/*
 * Offers two ways out of maintenance. `ClosedPage` runs `look` each minute or on a click, and once
 * the workspace list can be fetched, `goOn` lifts the flag and refreshes what went stale. Signing
 * out is the other way, and asks first.
 */
import { WrenchIcon } from '@phosphor-icons/react/Wrench'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { queryClient } from '#client/core/cache/client.ts'
import { appSyncManager } from '#client/core/offline/sync-manager.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { setMaintenance } from '#client/core/request/maintenance.ts'
import { siteText } from '#client/core/site-text.ts'
import { restoreWorkspaces } from '#client/core/workspace/store.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { workspacesApi } from '#domain/workspaces/api.ts'
import { ClosedPage } from './closed-page.tsx'
import LeaveWorkDialog, { confirmSigningOut } from './tabs/leave-work.tsx'

/** Stands before the pages while the service is under maintenance; what was typed in them stays. */
export default function MaintenancePage() {
  const { user, signOut } = useAuth()
  const { loadError } = useWorkspace()
  const navigate = useNavigate()

  // Workspaces are restored only if loading them had failed; cached queries are invalidated and
  // the sync started in any case. None of the three is awaited, so a slow one doesn't hold up the
  // others.
  const goOn = () => {
    setMaintenance(false)
    if (loadError) void restoreWorkspaces(user?.id ?? null)
    void queryClient.invalidateQueries()
    void appSyncManager.syncAll()
  }
  // One request per look is enough, since the timer in `ClosedPage` brings the next attempt within
  // a minute.
  const look = useWork(() => call(workspacesApi.list, { retry: false }), {
    action: '检查服务状态',
    onDone: goOn,
    tellFailure: () => true,
  })
  const leave = async () => {
    // Declining leaves everything as it was, the flag included.
    if (!(await confirmSigningOut())) return
    await signOut()
    // Lifted only after `signOut` has resolved; if that throws, this page stays. Replacing the
    // history entry keeps the back button from returning to the address just left.
    setMaintenance(false)
    void navigate('/auth', { replace: true })
  }
  return (
    <>
      <ClosedPage
        icon={WrenchIcon}
        title={siteText('系统维护中', 'Down for maintenance')}
        look={look}
        ways={
          <Button type="button" variant="ghost" onClick={() => void leave()}>
            {siteText('退出登录', 'Sign out')}
          </Button>
        }
      >
        {siteText(
          '系统正在维护，暂时无法使用。您填写的内容仍在本页，请不要关闭窗口，维护结束后会自动恢复。',
          'The service is under maintenance. What you have typed is still here: keep this window open, and it will go on by itself.',
        )}
      </ClosedPage>
      {/* The pages' own one is hidden with them. */}
      <LeaveWorkDialog />
    </>
  )
}
