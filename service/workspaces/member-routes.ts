/*
 * Connects the API definitions for members, invitations and roles to the functions that do the
 * work, and adds an audit record to each change. A handler takes what it needs from the request
 * context, awaits the domain function and only then calls record, so a refusal thrown on the way
 * skips the record. The plain reads (list, pending, catalogue) record nothing. The three groups
 * end up in one flat array for export.
 */
import { invitationsApi, membersApi, rolesApi } from '#domain/workspaces/members.ts'
import { changedValues } from '../core/audit/audit.ts'
import { serve } from '../core/http/serve.ts'
import { existingId } from '../core/refusal.ts'
import { cancelInvitation, invite, inviteMany, pendingInvitations } from './invitations.ts'
import { assignRole, listMembers, removeMember } from './members.ts'
import { createRole, deactivateRole, roleCatalogue, updateRole } from './roles.ts'

const memberRoutes = serve(membersApi, {
  list: ({ db, member }) => listMembers(db, member.workspaceId),
  assignRole: async ({ db, member, user, params, body, record }) => {
    const { before, after } = await assignRole(db, { member, user }, existingId(params.user_id, '成员'), body.role_id)
    // Only the role is compared, since assignRole changes nothing else. The description falls back
    // from name to email, and || also passes over an empty string, so a member with neither gets
    // undefined.
    record({
      action: 'update',
      entityType: 'workspace_member',
      entityId: after.user_id,
      entityDescription: after.display_name || after.email || undefined,
      oldValues: { role: before.role },
      newValues: { role: after.role },
    })
    return after
  },
  remove: async ({ db, member, user, params, record }) => {
    const gone = await removeMember(db, { member, user }, existingId(params.user_id, '成员'))
    record({
      action: 'delete',
      entityType: 'workspace_member',
      entityId: gone.user_id,
      entityDescription: gone.display_name || gone.email || undefined,
    })
    return { success: true as const }
  },
})

const invitationRoutes = serve(invitationsApi, {
  pending: ({ db, now }) => pendingInvitations(db, now),
  send: async ({ db, member, user, body, service, now, record }) => {
    const sent = await invite(db, { member, user, settings: service.settings, now }, body.email, body.role_id)
    record({ action: 'create', entityType: 'invitation', entityId: sent.id, entityDescription: sent.invited_email })
    return sent
  },
  sendBulk: async ({ db, member, user, body, service, now, record }) => {
    const sender = { member, user, settings: service.settings, now }
    const results = await inviteMany(db, sender, body.emails, body.role_id)
    // Failed addresses stay in the answer but not in the record: three addresses with one refused
    // give affectedRows 2 and two joined emails. If none succeeds, record still runs, with 0 rows.
    const sent = results.filter(({ ok }) => ok).map(({ email }) => email)
    record({
      action: 'create',
      entityType: 'invitation',
      entityDescription: sent.join('、'),
      affectedRows: sent.length,
    })
    return { results }
  },
  cancel: async ({ db, params, record }) => {
    // The request carries only the id, so the address for the audit line has to come back from
    // cancelInvitation.
    const email = await cancelInvitation(db, existingId(params.id, '邀请'))
    record({ action: 'delete', entityType: 'invitation', entityId: params.id, entityDescription: email })
    return { success: true as const }
  },
})

const roleRoutes = serve(rolesApi, {
  catalogue: ({ db, member }) => roleCatalogue(db, member),
  create: async ({ db, member, body, now, record }) => {
    const role = await createRole(db, member, body, now)
    record({
      action: 'create',
      entityType: 'workspace_role',
      entityId: role.id,
      entityDescription: role.display_name,
      newValues: { permissions: role.permissions },
    })
    return role
  },
  update: async ({ db, member, params, body, record }) => {
    // Both states come from the same call, so the recorded difference belongs to this very update
    // and not to a separate read.
    const { before, after } = await updateRole(db, member, existingId(params.id, '角色'), body)
    record({
      action: 'update',
      entityType: 'workspace_role',
      entityId: after.id,
      entityDescription: after.display_name,
      ...changedValues(before, after),
    })
    return after
  },
  deactivate: async ({ db, member, params, query, record }) => {
    // The version the caller expects arrives in the query string and is passed on for
    // deactivateRole to judge.
    const role = await deactivateRole(db, member, existingId(params.id, '角色'), query.expected_version)
    record({ action: 'delete', entityType: 'workspace_role', entityId: role.id, entityDescription: role.display_name })
    return role
  },
})

export const teamRoutes = [...memberRoutes, ...invitationRoutes, ...roleRoutes]
