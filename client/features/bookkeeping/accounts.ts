import { queryOptions, useQuery } from '@tanstack/react-query'
import { call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { accounts } from '#domain/bookkeeping/api.ts'

export const accountsQuery = (workspaceId: string) =>
  queryOptions({
    queryKey: ['accounts', workspaceId],
    queryFn: ({ signal }) => call(accounts.list, { signal }),
    enabled: workspaceId !== '',
  })

export const useAccounts = () => useQuery(accountsQuery(useWorkspaceId()))
