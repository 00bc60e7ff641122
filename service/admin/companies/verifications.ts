import { and, eq, sql } from 'drizzle-orm'
import {
  ALREADY_DECIDED,
  IDENTITY_CHANGED,
  type VerificationFilter,
  type VerificationToDecide,
  verificationQueueApi,
} from '#domain/admin/companies/verifications.ts'
import { isSame } from '#domain/seen.ts'
import { logAct } from '../../core/audit/audit.ts'
import { acrossWorkspaces, type Db, within } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { findFile } from '../../core/files/files.ts'
import { signedPath } from '../../core/files/signed-path.ts'
import { serve } from '../../core/http/serve.ts'
import { notify } from '../../core/news/notify.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { apiOrigin } from '../../core/settings.ts'
import { workspaces } from '../../core/tables.ts'
import { identityOf, lockWorkspace } from '../../workspaces/index.ts'
import { workspaceVerifications } from '../../workspaces/tables.ts'

const ofStatus = (status: VerificationFilter) =>
  status === 'all' ? undefined : eq(workspaceVerifications.status, status)

const theNewestFirst = sql`${workspaceVerifications.createdAt} desc, ${workspaceVerifications.id} desc`

const requestFields = fields(
  'id status created_at license_file_url license_original_file_name license_mime_type license_size_bytes note',
  'decided_at decision_note ended_at',
)

/** Other companies that hold this one's code by an approval of theirs. */
const verifiedWithCode = sql<string[]>`array(
  select holder.name from workspaces holder
  where holder.unified_social_credit_code = workspaces.unified_social_credit_code and holder.id <> workspaces.id
    and exists (select from workspace_verifications given
      where given.workspace_id = holder.id and given.status = 'approved' and given.ended_at is null)
  order by holder.name limit 5)`

async function readQueue(db: Db, status: VerificationFilter, limit: number): Promise<VerificationToDecide[]> {
  const rows = await db
    .select({ request: workspaceVerifications, company: workspaces, verifiedWithCode })
    .from(workspaceVerifications)
    .innerJoin(workspaces, eq(workspaces.id, workspaceVerifications.workspaceId))
    .where(ofStatus(status))
    .orderBy(theNewestFirst)
    .limit(limit)
  return rows.map(({ request, company, verifiedWithCode }) => ({
    workspace_id: company.id,
    ...(request.examined ?? identityOf(company)),
    ...requestFields.toPayload(request),
    verified_with_code: verifiedWithCode,
  }))
}

async function findRequest(db: Db, id: string) {
  const [found] = await acrossWorkspaces(db, () =>
    db
      .select()
      .from(workspaceVerifications)
      .where(eq(workspaceVerifications.id, existingId(id, '认证申请'))),
  )
  if (!found) throw notFound('认证申请')
  return found
}

export const verificationQueueRoutes = serve(verificationQueueApi, {
  list: ({ db, query: { status, limit } }) =>
    acrossWorkspaces(db, async () => ({
      requests: await readQueue(db, status, limit),
      count: await db.$count(workspaceVerifications, ofStatus(status)),
      status,
    })),

  licence: async ({ db, params, service, http, now, record }) => {
    const { id, workspaceId, licenseFileUrl } = await findRequest(db, params.id)
    const file = await within(db, workspaceId, () => findFile(db, licenseFileUrl))
    if (!file) throw notFound('营业执照文件')
    record({ action: 'view', entityType: 'workspace_verification', entityId: id })
    return { url: apiOrigin(service.settings, http.req.url) + signedPath(service.settings, file, now) }
  },

  /** Of two operators, and of an operator and whoever withdraws, the first decides. */
  decide: async ({ db, params, body, user, now }) => {
    const { id, workspaceId, requestedBy } = await findRequest(db, params.id)
    const isApproved = body.decision === 'approve'
    const status = isApproved ? 'approved' : 'rejected'
    const decisionNote = isApproved ? null : body.note
    const isOpen = and(eq(workspaceVerifications.id, id), eq(workspaceVerifications.status, 'pending'))
    const examined = body.decision === 'approve' ? body.examined : null
    const decided = await within(db, workspaceId, async () => {
      if (examined && !isSame(examined, identityOf(await lockWorkspace(db, workspaceId)))) {
        throw refuse(409, IDENTITY_CHANGED, '公司名称或统一社会信用代码刚被修改，请按最新内容重新核对')
      }
      return db
        .update(workspaceVerifications)
        .set({ status, examined, decisionNote, decidedBy: user.id, decidedAt: now })
        .where(isOpen)
    })
    if (decided.rowCount === 0) throw refuse(409, ALREADY_DECIDED, '这条申请已被处理或撤回，请刷新后查看')
    const notice = {
      type: 'verification_decided',
      workspaceId,
      title: isApproved ? '企业认证已通过' : '企业认证未通过',
      content: decisionNote ?? '您提交的营业执照已通过审核，该工作区认证生效。',
    } as const
    if (requestedBy) await notify(db, [requestedBy], notice, now)
    const action = isApproved ? 'approve' : 'reject'
    await logAct(db, { action, entityType: 'workspace_verification', entityId: id, newValues: { status, ...examined } })
    return { id, status }
  },
})
