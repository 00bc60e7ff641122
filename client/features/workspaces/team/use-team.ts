import { queryOptions, useMutation, useQuery } from '@tanstack/react-query'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { reportError, showSuccess } from '#client/core/errors/report.ts'
import { queryClient } from '#client/core/query/client.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { accessDenialMessage } from '#domain/access-denials.ts'
import { workspaces } from '#domain/workspaces/api.ts'
import {
  assignableRoles,
  type BulkInvitationResult,
  invitations,
  members,
  noRoleCapabilities,
  roles,
  type WorkspaceRole,
} from '#domain/workspaces/members.ts'

type Family = 'workspace-members' | 'workspace-invitations' | 'workspace-roles'

const refresh = (workspaceId: string, ...families: Family[]) =>
  Promise.all(families.map((family) => queryClient.invalidateQueries({ queryKey: [family, workspaceId] })))

const membersQuery = (workspace_id: string) =>
  queryOptions({
    queryKey: ['workspace-members', workspace_id],
    queryFn: ({ signal }) => call(members.list, { query: { workspace_id }, signal }),
    enabled: workspace_id !== '',
  })

export const useMembers = () => useQuery(membersQuery(useWorkspaceId()))

/** Who may not see invitations simply sees none. */
export function usePendingInvitations() {
  const workspace_id = useWorkspaceId()
  return useQuery({
    queryKey: ['workspace-invitations', workspace_id],
    queryFn: ({ signal }) => call(invitations.pending, { query: { workspace_id }, signal }),
    enabled: workspace_id !== '',
  })
}

/** Without a catalogue nobody may do anything with roles, and the panel stays away. */
export function useWorkspaceRoles() {
  const workspace_id = useWorkspaceId()
  const { data } = useQuery({
    queryKey: ['workspace-roles', workspace_id],
    queryFn: ({ signal }) => call(roles.catalogue, { query: { workspace_id }, signal }),
    enabled: workspace_id !== '',
  })
  return {
    roles: data?.roles ?? [],
    assignableRoles: data ? assignableRoles(data) : [],
    delegablePermissions: data?.delegable_permissions ?? [],
    capabilities: data?.capabilities ?? noRoleCapabilities,
    canViewRoles: data !== undefined,
  }
}

function tellOutcome(results: readonly BulkInvitationResult[]): void {
  const sent = results.filter(({ ok }) => ok).length
  const failed = results.filter(({ ok }) => !ok)
  if (sent > 0) showSuccess(`已成功发送 ${sent} 封邀请邮件`)
  if (failed.length > 0) {
    const reasons = failed.map(({ email, error }) => `${email}: ${error}`).join('；')
    toast(`${failed.length} 个邮箱未能邀请：${reasons}`, { variant: 'error', duration: 8000 })
  }
}

export function useInvitationActions() {
  const workspace_id = useWorkspaceId()
  const reload = () => refresh(workspace_id, 'workspace-invitations')
  return {
    invite: useMutation({
      mutationFn: (body: { email: string; role_id: string }) =>
        call(invitations.send, { body: { workspace_id, ...body } }),
      onSuccess: (_, { email }) => {
        void reload()
        showSuccess(`邀请邮件已发送至 ${email}`)
      },
      onError: (error) => reportError(error, { action: '邀请成员' }),
    }),
    inviteMany: useMutation({
      mutationFn: (body: { emails: string[]; role_id: string }) =>
        call(invitations.sendBulk, { body: { workspace_id, ...body } }),
      onSuccess: ({ results }) => {
        void reload()
        tellOutcome(results)
      },
      onError: (error) => reportError(error, { action: '批量邀请成员' }),
    }),
    cancel: useMutation({
      mutationFn: (id: string) => call(invitations.cancel, { params: { id }, query: { workspace_id } }),
      onSuccess: () => {
        void reload()
        showSuccess('邀请已取消')
      },
      onError: (error) => reportError(error, { action: '取消成员邀请' }),
    }),
  }
}

/** A denial names its reason in words that the user knows. */
function withDenialReason(error: Error): Error {
  const reason = error instanceof ApiError && error.code === 'AUTHORIZATION_DENIED' && error.data?.reason_code
  if (typeof reason === 'string') error.message = accessDenialMessage(reason)
  return error
}

export function useMemberActions() {
  const workspace_id = useWorkspaceId()
  const { user } = useAuth()
  const { refreshMember } = useWorkspace()
  const key = membersQuery(workspace_id).queryKey
  return {
    updateRole: useMutation({
      mutationFn: ({ userId, roleId }: { userId: string; roleId: string }) =>
        call(members.assignRole, { params: { user_id: userId }, query: { workspace_id }, body: { role_id: roleId } }),
      onSuccess: (saved, { userId }) => {
        queryClient.setQueryData(key, (list) => list?.map((one) => (one.user_id === userId ? saved : one)))
        void refresh(workspace_id, 'workspace-members')
        if (userId === user?.id) void refreshMember()
        showSuccess('角色已更新')
      },
      onError: (error) => reportError(error, { action: '更新成员角色' }),
    }),
    remove: useMutation({
      mutationFn: (userId: string) => call(members.remove, { params: { user_id: userId }, query: { workspace_id } }),
      onSuccess: (_, userId) => {
        queryClient.setQueryData(key, (list) => list?.filter((one) => one.user_id !== userId))
        void refresh(workspace_id, 'workspace-members')
        showSuccess('成员已移除')
      },
      onError: (error) => reportError(error, { action: '移除成员' }),
    }),
    transfer: useMutation({
      mutationFn: (target_user_id: string) =>
        call(workspaces.transferOwner, { params: { workspace_id }, body: { target_user_id } }),
      onSuccess: () => {
        void refresh(workspace_id, 'workspace-members', 'workspace-invitations', 'workspace-roles')
        void refreshMember()
        showSuccess('工作区所有权已转让')
      },
      onError: (error) => reportError(withDenialReason(error), { action: '转让工作区所有权' }),
    }),
  }
}

export interface RoleDraft {
  /** Absent for a new role. */
  role: WorkspaceRole | null
  name: string
  displayName: string
  description: string
  codes: string[]
}

const sameCodes = (one: readonly string[], other: readonly string[]): boolean =>
  [...one].sort().join() === [...other].sort().join()

export function useRoleActions() {
  const workspace_id = useWorkspaceId()
  const { refreshMember } = useWorkspace()
  const query = { workspace_id }
  const done = (message: string) => () => {
    void refresh(workspace_id, 'workspace-roles', 'workspace-members')
    void refreshMember()
    showSuccess(message)
  }
  const create = useMutation({
    mutationFn: ({ name, displayName, description, codes }: RoleDraft) =>
      call(roles.create, {
        query,
        body: { name, display_name: displayName, description: description || null, permission_codes: codes },
      }),
    onSuccess: done('角色已创建'),
    onError: (error) => reportError(error, { action: '创建工作区角色' }),
  })
  const update = useMutation({
    mutationFn: ({ role, displayName, description, codes }: RoleDraft & { role: WorkspaceRole }) =>
      call(roles.update, {
        params: { id: role.id },
        query,
        body: {
          expected_version: role.version,
          display_name: displayName,
          description: description || null,
          ...(!sameCodes(codes, role.permissions) && { permission_codes: codes }),
        },
      }),
    onSuccess: done('角色已更新'),
    onError: (error) => reportError(error, { action: '更新工作区角色' }),
  })
  const deactivate = useMutation({
    mutationFn: ({ id, version }: WorkspaceRole) =>
      call(roles.deactivate, { params: { id }, query: { workspace_id, expected_version: version } }),
    onSuccess: done('角色已停用'),
    onError: (error) => reportError(error, { action: '停用工作区角色' }),
  })
  return {
    isSaving: create.isPending || update.isPending || deactivate.isPending,
    deactivate: (role: WorkspaceRole) => deactivate.mutate(role),
    save: ({ role, ...draft }: RoleDraft, onSuccess: () => void) =>
      role ? update.mutate({ ...draft, role }, { onSuccess }) : create.mutate({ ...draft, role }, { onSuccess }),
  }
}
