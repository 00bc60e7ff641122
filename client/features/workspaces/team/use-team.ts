import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { queryClient } from '#client/core/cache/client.ts'
import { showSuccess } from '#client/core/errors/report.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { accessDenialMessage } from '#domain/access-denials.ts'
import { workspacesApi } from '#domain/workspaces/api.ts'
import {
  assignableRoles,
  type BulkInvitationResult,
  invitationsApi,
  membersApi,
  noRoleCapabilities,
  rolesApi,
  type WorkspaceMemberListItem,
  type WorkspaceRole,
} from '#domain/workspaces/members.ts'

const families = {
  members: ['workspace-members'],
  invitations: ['workspace-invitations'],
  roles: ['workspace-roles', 'workspace-members'],
}

export const useMembers = () => useRead('workspace-members', membersApi.list)

/** Who may not see invitations simply sees none. */
export const usePendingInvitations = () => useRead('workspace-invitations', invitationsApi.pending)

/** Without a catalogue nobody may do anything with roles, and the panel stays away. */
export function useWorkspaceRoles() {
  const { data } = useRead('workspace-roles', rolesApi.catalogue)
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

export const useInvite = () =>
  useWrite(invitationsApi.send, {
    action: '邀请成员',
    done: (_, { body }) => `邀请邮件已发送至 ${body.email}`,
    refreshes: families.invitations,
  })

export const useInviteMany = () =>
  useWrite(invitationsApi.sendBulk, {
    action: '批量邀请成员',
    onDone: ({ results }) => tellOutcome(results),
    refreshes: families.invitations,
  })

export const useCancelInvitation = () =>
  useWrite(invitationsApi.cancel, { action: '取消成员邀请', done: '邀请已取消', refreshes: families.invitations })

/** The list shows a change at once, before it has been read anew. */
const changeMembers = (change: (list: WorkspaceMemberListItem[]) => WorkspaceMemberListItem[]) =>
  queryClient.setQueriesData<WorkspaceMemberListItem[]>({ queryKey: families.members }, (list) => list && change(list))

export function useAssignRole() {
  const { user } = useAuth()
  const { refreshMember } = useWorkspace()
  return useWrite(membersApi.assignRole, {
    action: '更新成员角色',
    done: '角色已更新',
    onDone: (saved) => {
      changeMembers((list) => list.map((one) => (one.user_id === saved.user_id ? saved : one)))
      if (saved.user_id === user?.id) void refreshMember()
    },
    refreshes: families.members,
  })
}

export const useRemoveMember = () =>
  useWrite(membersApi.remove, {
    action: '移除成员',
    done: '成员已移除',
    onDone: (_, { params }) => changeMembers((list) => list.filter((one) => one.user_id !== params.user_id)),
    refreshes: families.members,
  })

/** A denial names its reason in words that the user knows. */
function withDenialReason(error: unknown): unknown {
  const reason = error instanceof ApiError && error.code === 'AUTHORIZATION_DENIED' && error.data?.reason_code
  if (error instanceof Error && typeof reason === 'string') error.message = accessDenialMessage(reason)
  return error
}

export function useTransferOwnership() {
  const workspace_id = useWorkspaceId()
  const { refreshMember } = useWorkspace()
  return useWork(
    (target_user_id: string) =>
      call(workspacesApi.transferOwner, { params: { workspace_id }, body: { target_user_id } }).catch(
        (error: unknown) => {
          throw withDenialReason(error)
        },
      ),
    {
      action: '转让工作区所有权',
      done: '工作区所有权已转让',
      onDone: () => void refreshMember(),
      refreshes: [...families.roles, ...families.invitations],
    },
  )
}

export interface RoleDraft {
  /** Absent for a new role. */
  role: WorkspaceRole | null
  name: string
  display_name: string
  description: string
  codes: string[]
}

const sameCodes = (one: readonly string[], other: readonly string[]): boolean =>
  [...one].sort().join() === [...other].sort().join()

export function useSaveRole() {
  const { refreshMember } = useWorkspace()
  const after = { onDone: () => void refreshMember(), refreshes: families.roles }
  const create = useWrite(rolesApi.create, { action: '创建工作区角色', done: '角色已创建', ...after })
  const update = useWrite(rolesApi.update, { action: '更新工作区角色', done: '角色已更新', ...after })
  return ({ role, name, codes, display_name, description }: RoleDraft) => {
    const texts = { display_name, description: description || null }
    if (!role) return create.mutateAsync({ body: { ...texts, name, permission_codes: codes } })
    const { id, version, permissions } = role
    const changed = sameCodes(codes, permissions) ? {} : { permission_codes: codes }
    return update.mutateAsync({ params: { id }, body: { ...texts, ...changed, expected_version: version } })
  }
}

export function useDeactivateRole() {
  const { refreshMember } = useWorkspace()
  return useWrite(rolesApi.deactivate, {
    action: '停用工作区角色',
    done: '角色已停用',
    onDone: () => void refreshMember(),
    refreshes: families.roles,
  })
}
