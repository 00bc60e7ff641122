import { queryOptions, useQuery } from '@tanstack/react-query'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { CachePolicies } from '#client/core/cache/client.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { siteText } from '#client/core/site-text.ts'
import { openOnes } from '#client/core/workspace/choose.ts'
import { dropWorkspace, setWorkspaces } from '#client/core/workspace/store.ts'
import { toast } from '#client/ui/toaster.tsx'
import { accessDenialMessage } from '#domain/access-denials.ts'
import { workspacesApi } from '#domain/workspaces/api.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

const halfAMinute = 30_000

const workspacesQuery = (userId: string) =>
  queryOptions({
    ...CachePolicies.SHORT,
    queryKey: ['workspaces', userId],
    queryFn: async ({ signal }) => {
      const list = await call(workspacesApi.list, { signal })
      setWorkspaces(list)
      return list
    },
    enabled: userId !== '',
    // Whoever sees why they can't enter waits for the moment when they can.
    refetchInterval: ({ state }) =>
      openOnes(state.data ?? []).length < (state.data ?? []).length ? halfAMinute : false,
  })

export const suspendedText = (): string =>
  siteText(accessDenialMessage('WORKSPACE_SUSPENDED'), 'Suspended by the platform. Please contact support.')

/** The signed-in user's companies, which the workspace context follows. */
export const useWorkspaces = () => useQuery(workspacesQuery(useAuth().user?.id ?? ''))

const refreshes = ['workspaces']

export const useCreateWorkspace = () =>
  useWrite(workspacesApi.create, {
    action: '创建工作区',
    onDone: ({ workspace: { name, _accountsInitialized: hasAccounts } }) => {
      const created = `工作区"${name}"创建成功！`
      const more = hasAccounts ? '已自动初始化会计科目，请前往期初余额页面录入数据。' : ''
      toast(siteText(created + more, `Workspace "${name}" has been created.`), {
        variant: 'success',
        duration: hasAccounts ? 5000 : 3000,
      })
    },
    refreshes,
  })

export const useDeleteWorkspace = () =>
  useWork(
    (id: string) => call(workspacesApi.remove, { params: { workspace_id: id }, headers: { 'x-workspace-id': id } }),
    {
      action: '删除工作区',
      done: '工作区已删除',
      onDone: (_, id) => dropWorkspace(id),
      refreshes,
      recordOf: (id) => id,
    },
  )

export const workspaceDisplayName = ({ legal_name, name }: Pick<Workspace, 'legal_name' | 'name'>): string =>
  legal_name?.trim() || name
