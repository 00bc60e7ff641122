/*
 * Holds the writes that suspend, activate and delete tenants or workspaces, and corrects the
 * cached tenant answers when such a tenant write is done. Lists and single tenants are cached
 * under one family but have different shapes, so the helpers go by the fields they find. The
 * writes also name the families to refresh; the patch lets the screen follow without waiting for
 * that.
 */
import { queryClient } from '#client/core/cache/client.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import {
  type AdminTenant,
  type AdminTenantRow,
  adminWorkspacesApi,
  tenantsApi,
} from '#domain/admin/companies/companies.ts'
import { failedAs } from '../failed-as.ts'
import { accountsAndCompanies, tenantsFamily } from '../families.ts'

/** A company with large books takes a while to go. */
export const deletionTime = 10 * 60_000

/**
 * The shapes found under the tenants family taken together: a list brings tenants and total, the
 * detail sheet's answer brings tenant. Hence they are optional.
 */
interface Answers {
  tenants?: AdminTenantRow[]
  tenant?: AdminTenant
  total?: number
}

/**
 * The key matches by its beginning, so lists of other pages and filters are changed too. A query
 * that has no answer yet stays without one.
 */
const changeCached = (change: (answer: Answers) => Answers) =>
  queryClient.setQueriesData<Answers>({ queryKey: [tenantsFamily] }, (answer) => answer && change(answer))

const patchCachedTenant = (id: string, patch: Partial<AdminTenantRow>) =>
  changeCached(({ tenants, tenant, ...answer }) => ({
    ...answer,
    ...(tenants && { tenants: tenants.map((row) => (row.id === id ? { ...row, ...patch } : row)) }),
    ...(tenant && { tenant: tenant.id === id ? { ...tenant, ...patch } : tenant }),
  }))

/**
 * The total goes down with the row, from 21 to 20, and stops at zero. An answer without a list is
 * left as it is.
 */
const dropCachedTenant = (id: string) =>
  changeCached((answer) =>
    answer.tenants
      ? {
          ...answer,
          tenants: answer.tenants.filter((row) => row.id !== id),
          total: Math.max(0, (answer.total ?? 0) - 1),
        }
      : answer,
  )

export const TenantActionLabels = { suspend: '停用', activate: '启用', delete: '删除' } as const
export type TenantAction = keyof typeof TenantActionLabels

/** What can be done with a tenant. Of many at once only their sum is told. */
export function useTenantActions({ isTold }: { isTold: boolean }) {
  const telling = isTold ? { done: '操作成功', tellFailure: failedAs('操作失败') } : {}
  const suspend = useWrite(tenantsApi.suspend, {
    ...telling,
    action: '停用租户',
    refreshes: accountsAndCompanies,
    onDone: ({ id }) => patchCachedTenant(id, { is_suspended: true }),
  })
  const activate = useWrite(tenantsApi.activate, {
    ...telling,
    action: '启用租户',
    refreshes: accountsAndCompanies,
    onDone: ({ id }) => patchCachedTenant(id, { is_suspended: false }),
  })
  const remove = useWrite(tenantsApi.remove, {
    ...telling,
    action: '删除租户',
    refreshes: accountsAndCompanies,
    onDone: ({ id }) => dropCachedTenant(id),
  })
  // What is neither suspend nor activate ends in the deletion, so a new action needs a branch of
  // its own above the last line.
  return (type: TenantAction, id: string) => {
    const params = { id }
    if (type === 'suspend') return suspend.mutateAsync({ params })
    if (type === 'activate') return activate.mutateAsync({ params })
    return remove.mutateAsync({ params, timeoutMs: deletionTime })
  }
}

export const useDeleteAdminWorkspace = () =>
  useWrite(adminWorkspacesApi.remove, {
    action: '删除工作区',
    done: ({ name }) => `工作区「${name}」已删除，所有数据已清除。`,
    tellFailure: failedAs('删除失败'),
    refreshes: accountsAndCompanies,
  })
