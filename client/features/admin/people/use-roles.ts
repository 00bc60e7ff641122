/*
 * Reads and writes for console roles, each a thin binding of a consoleRolesApi endpoint to its
 * cache family or messages. The writes name the families to refresh, and that choice keeps the
 * role list and the holders in step.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { consoleRolesApi } from '#domain/admin/people/roles.ts'
import { roleHoldersFamily, usersFamily } from '../families.ts'

const rolesFamily = 'admin-roles'
/**
 * Holders are refreshed along with the roles because their rows show the roles' display names,
 * which an edit can change.
 */
const allOfRoles = [rolesFamily, roleHoldersFamily]
/** Who is a super-administrator stands in the list of users too. */
const ofHolders = [roleHoldersFamily, usersFamily]

export const useAdminRoles = () => useRead(rolesFamily, consoleRolesApi.list)
/**
 * Its family is in neither refresh list, so the writes below don't cause it to be read again.
 */
export const useAdminRolePermissions = () => useRead('admin-role-permissions', consoleRolesApi.permissions)
export const useAdminRoleUsers = () => useRead(roleHoldersFamily, consoleRolesApi.holders)

export const useCreateAdminRole = () =>
  useWrite(consoleRolesApi.create, { action: '创建角色', done: '角色创建成功', refreshes: allOfRoles })
export const useUpdateAdminRole = () =>
  useWrite(consoleRolesApi.update, { action: '更新角色', done: '角色更新成功', refreshes: allOfRoles })
export const useDeleteAdminRole = () =>
  useWrite(consoleRolesApi.remove, { action: '删除角色', done: '角色已删除', refreshes: allOfRoles })
export const useAssignAdminRole = () =>
  useWrite(consoleRolesApi.assign, { action: '分配角色', done: '角色分配成功', refreshes: ofHolders })
export const useRevokeAdminRole = () =>
  useWrite(consoleRolesApi.revoke, { action: '撤销角色', done: '角色已撤销', refreshes: ofHolders })
