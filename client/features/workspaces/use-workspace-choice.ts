import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { reportError } from '#client/core/errors/report.ts'
import { siteText } from '#client/core/site-text.ts'
import { currentSitePolicy, siteHomePath, workspaceMatchesSite } from '#client/core/workspace/site-policy.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { confirmLeavingTabs, confirmSigningOut } from '#client/shell/tabs/leave-work.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { useWorkspaces } from './workspaces.ts'

/** The companies of this site, and what can be done with them. */
export function useWorkspaceChoice() {
  const { signOut } = useAuth()
  const { data: all = [], isPending, isError, refetch } = useWorkspaces()
  const { currentWorkspace, switchWorkspace, defaultWorkspaceId, setDefaultWorkspace } = useWorkspace()
  const navigate = useNavigate()
  const policy = currentSitePolicy()
  const landing = siteHomePath(policy)

  const enter = async (id: string) => {
    if (id !== currentWorkspace?.id) {
      if (!(await confirmLeavingTabs())) return
      switchWorkspace(id)
    }
    void navigate(landing)
  }
  const toggleDefault = async (id: string) => {
    const isDefault = id === defaultWorkspaceId
    try {
      await setDefaultWorkspace(isDefault ? null : id)
      toast(isDefault ? '已取消默认工作区' : '已设为默认工作区', { variant: 'success' })
    } catch (error) {
      reportError(error, { action: '设置默认工作区' })
    }
  }
  const leave = async () => {
    if (!(await confirmSigningOut())) return
    const { error } = await signOut()
    if (error) return toast(siteText('退出登录失败', 'Sign out failed'), { variant: 'error' })
    void navigate('/auth', { replace: true })
  }
  return {
    ...{ all, visible: all.filter((workspace) => workspaceMatchesSite(workspace, policy)), landing },
    ...{ isPending, isError, refetch, currentWorkspace, defaultWorkspaceId },
    enter: (id: string) => void enter(id),
    toggleDefault: (id: string) => void toggleDefault(id),
    leave: () => void leave(),
  }
}
