/*
 * Answers for the page behind an invitation link: `validate` tells what the link offers, and
 * `accept` makes the signed-in person a member. The rules for the token are kept in the workspaces
 * area.
 */
import { invitationLinksApi } from '#domain/account/api.ts'
import { roleLabel } from '#domain/role-label.ts'
import { serve } from '../core/http/serve.ts'
import { Refusal } from '../core/refusal.ts'
import { acceptInvitation, openInvitation } from '../workspaces/index.ts'

/**
 * These go out as they are; other roles are sent as a label.
 */
const plainRoles = ['admin', 'member', 'viewer']

export const invitationLinkRoutes = serve(invitationLinksApi, {
  /** The page words a link that leads nowhere with what stands in the answer, so it is no failure here. */
  validate: async ({ db, query, now }) => {
    try {
      const { workspaceName, email, role, roleDisplayName, expiresAt } = await openInvitation(db, query.token, now)
      return {
        valid: true,
        workspace_name: workspaceName,
        invited_email: email,
        role: plainRoles.includes(role) ? role : roleLabel(role, roleDisplayName),
        expires_at: expiresAt.toISOString(),
      }
    } catch (error) {
      // Only a refusal becomes an answer. Other errors are thrown on, or a broken database would
      // look like a bad link.
      if (error instanceof Refusal) return { valid: false, error: error.message }
      throw error
    }
  },
  accept: async ({ db, user, body, now, record }) => {
    const { workspaceId } = await acceptInvitation(db, user, body.token, now)
    record({ action: 'accept_invitation', entityType: 'workspace', entityId: workspaceId, workspaceId })
    return { workspace_id: workspaceId }
  },
})
