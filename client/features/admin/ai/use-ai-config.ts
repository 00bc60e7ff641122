import { useQuery } from '@tanstack/react-query'
import { CachePolicies, forgetPrevious, queryClient } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import {
  type AuthMode,
  aiConfigurationsAdminApi,
  aiProvidersApi,
  allowedModelsApi,
  type FailoverChainEntry,
  failoverChainApi,
} from '#domain/admin/ai/configurations.ts'
import type { AITaskType } from '#domain/ai/api.ts'

const globalFamily = 'admin-ai-global-configs'
const chainFamily = 'admin-failover-chain'
const allowedFamily = 'admin-allowed-models'
export const choicesFamily = 'admin-ai-configs'
const modelsFamily = 'admin-ai-models'
const balanceFamily = 'admin-ai-balance'
/** All of these tell who answers a task, or of the account by which the platform itself is answered. */
const refreshes = [globalFamily, chainFamily, choicesFamily, modelsFamily, balanceFamily]

type Rows = FailoverChainEntry[]

/** The screen shows a change at once; the lists are read anew after that. */
const changeCached = (family: string, change: (rows: Rows) => Rows, isMeant = (_: unknown) => true) =>
  queryClient.setQueriesData<Rows>(
    { queryKey: [family], predicate: ({ queryKey }) => isMeant(queryKey[2]) },
    (rows) => rows && change(rows),
  )
const replace = (record: FailoverChainEntry) => (rows: Rows) => rows.map((row) => (row.id === record.id ? record : row))

const changeChain = (task: AITaskType, change: (rows: Rows) => Rows) =>
  changeCached(chainFamily, change, (query) => (query as { task_type?: string }).task_type === task)

export const useAdminGlobalAIConfigs = () => useRead(globalFamily, aiConfigurationsAdminApi.global)

export const useFailoverChain = (task_type: AITaskType) =>
  useRead(chainFamily, failoverChainApi.list, { query: { task_type } }, { ...CachePolicies.SHORT, ...forgetPrevious })

export const useSaveGlobalAIConfig = () =>
  useWrite(aiConfigurationsAdminApi.save, {
    action: '保存主配置',
    done: '主配置已保存',
    refreshes,
    onDone: (saved) =>
      changeCached(globalFamily, (rows) => [saved, ...rows.filter(({ task_type }) => task_type !== saved.task_type)]),
  })

export const useUpdateAIConfig = (onDone: () => void) =>
  useWrite(aiConfigurationsAdminApi.update, {
    action: '更新条目',
    done: '条目已更新',
    refreshes,
    onDone: (entry) => {
      changeCached(chainFamily, replace(entry))
      onDone()
    },
  })

export const useToggleFailoverEntry = () =>
  useWrite(aiConfigurationsAdminApi.update, {
    action: '切换条目',
    done: ({ is_active: isActive }) => (isActive ? '已启用' : '已禁用'),
    refreshes,
    onDone: (entry) => changeCached(chainFamily, replace(entry)),
  })

export const useAddFailoverEntry = () =>
  useWrite(failoverChainApi.add, {
    action: '添加到故障转移链',
    done: '已添加到故障转移链',
    refreshes,
    onDone: (entry) =>
      changeChain(entry.task_type, (rows) => (rows.some(({ id }) => id === entry.id) ? rows : [...rows, entry])),
  })

export const useReorderFailoverChain = () =>
  useWrite(failoverChainApi.reorder, {
    action: '调整顺序',
    refreshes,
    onDone: (rows, { body }) => changeChain(body.task_type, () => rows),
  })

export const useRemoveFailoverEntry = () =>
  useWrite(failoverChainApi.remove, {
    action: '移除条目',
    done: '已从故障转移链中移除',
    refreshes,
    onDone: (removed) => changeCached(chainFamily, (rows) => rows.filter(({ id }) => id !== removed.id)),
  })

/** The service gives a provider 12 seconds, so it has answered by then. */
export const useTestAIConnection = () => useWrite(aiProvidersApi.test, { action: '连通性测试' })

export interface TypedAccount {
  base_url: string
  api_key: string
  auth_mode?: AuthMode
}

/**
 * The models at an address, with a key that was just typed, or the one that is stored for it. A key never stands in the
 * name of what is kept, so with one the models are read anew each time.
 */
export const useProviderModels = (address: string, typed?: TypedAccount, isAsked = true) =>
  useQuery({
    queryKey: [modelsFamily, address, typed ? 'has-key' : ''],
    queryFn: ({ signal }) =>
      typed
        ? call(aiProvidersApi.modelsFor, { body: typed, signal })
        : call(aiProvidersApi.models, { query: address ? { base_url: address } : {}, signal }),
    enabled: isAsked,
    ...(typed && { staleTime: 0, gcTime: 0 }),
  })

/** Of the platform's own account, in yuan. */
export const useAIBalance = () =>
  useRead(balanceFamily, aiProvidersApi.balance, {}, { ...CachePolicies.SHORT, retry: false })

/** Of an account that stands in the form, which says by itself why it isn't told. */
export const useTypedBalance = () =>
  useWrite(aiProvidersApi.balanceFor, { action: '查询余额', tellFailure: () => true })

export const useAllowedModels = () => useRead(allowedFamily, allowedModelsApi.read)

export const useSaveAllowedModels = (done: string) =>
  useWrite(allowedModelsApi.save, {
    action: '保存模型选择',
    done,
    refreshes: [allowedFamily, choicesFamily, 'allowed-models'],
  })
