import { delegablePermissions } from '#domain/permissions.ts'
import { memberships, workspaces } from '#domain/workspaces/api.ts'
import { serve } from '../core/serve.ts'
import { foundWorkspace } from './found.ts'
import { listWorkspaces } from './read.ts'

export const workspaceRoutes = serve(workspaces, {
  list: ({ db, user }) => listWorkspaces(db, user.id),
  create: async ({ db, user, body, now, record }) => {
    const workspace = await foundWorkspace(db, user.id, body, now)
    record({ action: 'create', entityType: 'workspace', entityId: workspace.id, entityDescription: workspace.name })
    return { workspace: { ...workspace, _accountsInitialized: true } }
  },
})

export const membershipRoutes = serve(memberships, {
  own: ({ member }) => ({
    workspace_id: member.workspaceId,
    role: member.role,
    permissions: [...member.permissions],
    role_id: member.roleId,
    role_display_name: member.roleDisplayName,
    policy_version: member.roleVersion,
    delegable_permissions: delegablePermissions([...member.permissions]),
  }),
})
