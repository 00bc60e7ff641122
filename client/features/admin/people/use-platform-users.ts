/*
 * Write hooks for the operator's acts on a user account. They wrap platformUsersApi endpoints in
 * useWrite, with the messages to show and the families to refresh. The ban, unban and
 * super-administrator hooks also patch the cached user lists in onDone, so that the row shows its
 * new state before fresh lists arrive.
 */
import { queryClient } from '#client/core/cache/client.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { type PlatformUser, type PlatformUserList, platformUsersApi } from '#domain/admin/people/users.ts'
import { failedAs } from '../failed-as.ts'
import { accountsAndCompanies, usersFamily } from '../families.ts'

/** The row changes at once; the lists are read anew after that. */
function patchCachedAdminUser(id: string, change: Partial<PlatformUser>): void {
  // The key is matched by its first part, so the cached lists of this family are patched whatever
  // follows it in their keys. An entry without users is handed back as it is.
  queryClient.setQueriesData<PlatformUserList>({ queryKey: [usersFamily] }, (list) =>
    list?.users ? { ...list, users: list.users.map((user) => (user.id === id ? { ...user, ...change } : user)) } : list,
  )
}

const done = '操作成功'
const tellFailure = failedAs('操作失败')

export const useBanAdminUser = () =>
  useWrite(platformUsersApi.ban, {
    action: '封禁用户',
    done,
    tellFailure,
    refreshes: accountsAndCompanies,
    onDone: ({ id }) => patchCachedAdminUser(id, { is_banned: true }),
  })

export const useUnbanAdminUser = () =>
  useWrite(platformUsersApi.unban, {
    action: '解封用户',
    done,
    tellFailure,
    refreshes: accountsAndCompanies,
    onDone: ({ id }) => patchCachedAdminUser(id, { is_banned: false }),
  })

export const useToggleSuperAdmin = () =>
  useWrite(platformUsersApi.setSuperAdmin, {
    action: '切换管理员权限',
    done,
    tellFailure,
    refreshes: accountsAndCompanies,
    // The body sent is itself the change: { is_super_admin: true } is merged into the row.
    onDone: ({ id }, { body }) => patchCachedAdminUser(id, body),
  })

export const useResetAdminUserPassword = () =>
  useWrite(platformUsersApi.resetPassword, {
    action: '重置密码',
    done: '密码已重置',
    tellFailure: failedAs('重置失败'),
    refreshes: accountsAndCompanies,
  })

export const useDeleteAdminUser = () =>
  useWrite(platformUsersApi.erase, {
    action: '注销用户',
    // The answer picks the message: 'erased' tells that everything was deleted, and any other
    // status that the books are kept.
    done: ({ erasure_status: status }) =>
      status === 'erased'
        ? '用户已注销：账号及其记账记录已全部删除，未保留任何数据'
        : '用户已注销：身份信息已清除，账簿按保存规定保留',
    tellFailure: failedAs('删除失败'),
    refreshes: accountsAndCompanies,
  })
