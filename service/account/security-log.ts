/*
 * Answers a user's own security-related audit entries, newest first and at most as many as the
 * query's limit. It reads the entries filed under noWorkspace, which belong to the person and not
 * to a company.
 */
import { and, desc, eq, inArray } from 'drizzle-orm'
import { securityLogApi } from '#domain/account/api.ts'
import { auditLogs } from '../core/audit/tables.ts'
import { within } from '../core/database/database.ts'
import { serve } from '../core/http/serve.ts'
import { noWorkspace } from '../core/tables.ts'

/** Whoever looks here wants to see strangers, not their own changes of theme. */
const securityActions = [
  'login',
  'end_session',
  'change_password',
  'reset_password',
  'password_set_by_support',
  'bind_email',
  'enable_mfa',
  'disable_mfa',
  'confirm_qr_login',
  'authorize_tool',
]

export const securityLogRoutes = serve(securityLogApi, {
  own: ({ db, user, query }) =>
    within(db, noWorkspace, async () => {
      const own = and(
        eq(auditLogs.workspaceId, noWorkspace),
        eq(auditLogs.userId, user.id),
        inArray(auditLogs.action, securityActions),
      )
      // The id breaks ties between entries of the same moment, so their order stays the same from
      // one request to the next.
      const rows = await db
        .select()
        .from(auditLogs)
        .where(own)
        .orderBy(desc(auditLogs.createdAt), desc(auditLogs.id))
        .limit(query.limit)
      // Only a status of failed counts as refused, and an empty address goes out as null.
      return rows.map(({ id, createdAt, action, status, address }) => ({
        id,
        created_at: createdAt.toISOString(),
        action,
        is_refused: status === 'failed',
        ip_address: address || null,
      }))
    }),
})
