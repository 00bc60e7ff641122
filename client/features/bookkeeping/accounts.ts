/*
 * Reads and changes the chart of accounts through TanStack Query. Reads are cached by workspace
 * and filters. A successful change marks the cached lists as stale and shows a toast, and a failed
 * one goes to reportError with the name of the action.
 */
import { queryOptions, useMutation, useQuery } from '@tanstack/react-query'
import { reportError } from '#client/core/errors/report.ts'
import { keepPrevious, queryClient } from '#client/core/query/client.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { accounts, type NewAccount } from '#domain/bookkeeping/api.ts'

export type AccountFilters = NonNullable<CallInput<typeof accounts.list>['query']>

/**
 * The workspace is part of the key, so companies do not share a cached list. With an empty id the
 * query does not run.
 */
export const accountsQuery = (workspaceId: string, filters: AccountFilters = {}) =>
  queryOptions({
    queryKey: ['accounts', workspaceId, filters],
    // The signal lets the query abort a request whose result is no longer wanted.
    queryFn: ({ signal }) => call(accounts.list, { query: filters, signal }),
    enabled: workspaceId !== '',
    placeholderData: keepPrevious,
  })

export const useAccounts = (filters?: AccountFilters) => useQuery(accountsQuery(useWorkspaceId(), filters))

/**
 * Matches by the start of the key, so lists of all filters and workspaces become stale at once.
 */
const refresh = () => queryClient.invalidateQueries({ queryKey: ['accounts'] })

export const useCreateAccount = () =>
  useMutation({
    mutationFn: (account: NewAccount) => call(accounts.create, { body: account }),
    onSuccess: ({ name }) => {
      // Not awaited, so the toast need not wait for the list to load again.
      void refresh()
      toast(`科目"${name}"创建成功`, { variant: 'success' })
    },
    onError: (error) => reportError(error, { action: '创建会计科目' }),
  })

export interface AccountUpdate {
  accountId: string
  updates: { name: string; description: string; is_active: boolean }
}

export const useUpdateAccount = () =>
  useMutation({
    mutationFn: ({ accountId, updates }: AccountUpdate) =>
      call(accounts.update, { params: { id: accountId }, body: updates }),
    // The name comes from the answer and not from the form.
    onSuccess: ({ name }) => {
      void refresh()
      toast(`科目"${name}"更新成功`, { variant: 'success' })
    },
    onError: (error) => reportError(error, { action: '更新会计科目' }),
  })

export const useDeleteAccount = () =>
  useMutation({
    mutationFn: (id: string) => call(accounts.remove, { params: { id } }),
    onSuccess: () => {
      void refresh()
      toast('科目删除成功', { variant: 'success' })
    },
    onError: (error) => reportError(error, { action: '删除会计科目' }),
  })

export const useInitializeDefaultAccounts = () =>
  useMutation({
    mutationFn: () => call(accounts.initialize),
    onSuccess: () => {
      void refresh()
      toast('会计科目初始化成功', { variant: 'success' })
    },
    onError: (error) => reportError(error, { action: '初始化会计科目' }),
  })
