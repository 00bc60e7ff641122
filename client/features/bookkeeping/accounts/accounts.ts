import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import type { CallInput } from '#client/core/request/call.ts'
import { accountsApi } from '#domain/bookkeeping/api.ts'

type AccountFilters = NonNullable<CallInput<typeof accountsApi.list>['query']>

export const useAccounts = (query?: AccountFilters) => useRead('accounts', accountsApi.list, { query })

const refreshes = ['accounts']

export const useCreateAccount = () =>
  useWrite(accountsApi.create, { action: '创建会计科目', done: ({ name }) => `科目"${name}"创建成功`, refreshes })

export const useUpdateAccount = () =>
  useWrite(accountsApi.update, { action: '更新会计科目', done: ({ name }) => `科目"${name}"更新成功`, refreshes })

export const useDeleteAccount = () =>
  useWrite(accountsApi.remove, { action: '删除会计科目', done: '科目删除成功', refreshes })

export const useInitializeDefaultAccounts = () =>
  useWrite(accountsApi.initialize, { action: '初始化会计科目', done: '会计科目初始化成功', refreshes })
