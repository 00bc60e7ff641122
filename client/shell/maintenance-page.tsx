import { WrenchIcon } from '@phosphor-icons/react/Wrench'
import { useEffect, useEffectEvent } from 'react'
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
import LeaveWorkDialog, { confirmSigningOut } from './tabs/leave-work.tsx'

const aMinute = 60_000

/** Stands before the pages while the service is under maintenance; what was typed in them stays. */
export default function MaintenancePage() {
  const { user, signOut } = useAuth()
  const { loadError } = useWorkspace()
  const navigate = useNavigate()

  const goOn = () => {
    setMaintenance(false)
    if (loadError) void restoreWorkspaces(user?.id ?? null)
    void queryClient.invalidateQueries()
    void appSyncManager.syncAll()
  }
  const look = useWork(() => call(workspacesApi.list, { retry: false }), {
    action: '检查服务状态',
    onDone: goOn,
    tellFailure: () => true,
  })
  const lookAgain = useEffectEvent(() => look.mutate())
  useEffect(() => {
    const timer = setInterval(lookAgain, aMinute)
    return () => clearInterval(timer)
  }, [])

  const leave = async () => {
    if (!(await confirmSigningOut())) return
    await signOut()
    setMaintenance(false)
    void navigate('/auth', { replace: true })
  }
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-3 bg-background p-6 text-center">
      <WrenchIcon aria-hidden weight="duotone" className="size-12 text-primary" />
      <h1 className="font-semibold text-xl">{siteText('系统维护中', 'Down for maintenance')}</h1>
      <p className="max-w-md text-muted-foreground">
        {siteText(
          '系统正在维护，暂时无法使用。您填写的内容仍在本页，请不要关闭窗口，维护结束后会自动恢复。',
          'The service is under maintenance. What you have typed is still here: keep this window open, and it will go on by itself.',
        )}
      </p>
      <div className="flex flex-wrap justify-center gap-2 pt-2">
        <Button type="button" disabled={look.isPending} onClick={() => look.mutate()}>
          {siteText('立即检查', 'Check now')}
        </Button>
        <Button type="button" variant="ghost" onClick={() => void leave()}>
          {siteText('退出登录', 'Sign out')}
        </Button>
      </div>
      {/* The pages' own one is hidden with them. */}
      <LeaveWorkDialog />
    </main>
  )
}
