import { queryOptions, useMutation, useQuery } from '@tanstack/react-query'
import { reportError } from '#client/core/errors/report.ts'
import { keepPrevious, queryClient } from '#client/core/query/client.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { accounts, type NewAccount } from '#domain/bookkeeping/api.ts'

type AccountFilters = NonNullable<CallInput<typeof accounts.list>['query']>

const accountsQuery = (workspaceId: string, filters: AccountFilters = {}) =>
  queryOptions({
    queryKey: ['accounts', workspaceId, filters],
    queryFn: ({ signal }) => call(accounts.list, { query: filters, signal }),
    enabled: workspaceId !== '',
    placeholderData: keepPrevious,
  })

export const useAccounts = (filters?: AccountFilters) => useQuery(accountsQuery(useWorkspaceId(), filters))

const refresh = () => queryClient.invalidateQueries({ queryKey: ['accounts'] })

const useChange = <Answer, Asked = void>(
  action: string,
  work: (asked: Asked) => Promise<Answer>,
  done: (answer: Answer) => string,
) =>
  useMutation({
    mutationFn: work,
    onSuccess: (answer) => {
      void refresh()
      toast(done(answer), { variant: 'success' })
    },
    onError: (error) => reportError(error, { action }),
  })

export const useCreateAccount = () =>
  useChange(
    '创建会计科目',
    (account: NewAccount) => call(accounts.create, { body: account }),
    ({ name }) => `科目"${name}"创建成功`,
  )

interface AccountUpdate {
  accountId: string
  updates: { name: string; description: string; is_active: boolean }
}

export const useUpdateAccount = () =>
  useChange(
    '更新会计科目',
    ({ accountId, updates }: AccountUpdate) => call(accounts.update, { params: { id: accountId }, body: updates }),
    ({ name }) => `科目"${name}"更新成功`,
  )

export const useDeleteAccount = () =>
  useChange(
    '删除会计科目',
    (id: string) => call(accounts.remove, { params: { id } }),
    () => '科目删除成功',
  )

export const useInitializeDefaultAccounts = () =>
  useChange(
    '初始化会计科目',
    () => call(accounts.initialize),
    () => '会计科目初始化成功',
  )
