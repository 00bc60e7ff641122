/*
 * Takes in a company's requests to have its licence checked and tells whether the company is
 * verified. A submission goes from the stored file to a pending row, then links the file, records
 * the act and tells the operators; a withdrawal closes the caller's own pending row. An approval
 * ends through endVerification, which needs the company's row from before and after a change. The
 * queries here name no workspace, except in the inserted row, so they rely on a db that shows the
 * rows of one workspace.
 */
import { and, desc, eq } from 'drizzle-orm'
import { isSame } from '#domain/seen.ts'
import {
  type CompanyIdentity,
  verificationsApi,
  type WorkspaceVerificationRequest,
  type WorkspaceVerificationStatus,
} from '#domain/workspaces/verification.ts'
import { can } from '../core/access/access.ts'
import { countAttempt } from '../core/access/attempts.ts'
import { logAct } from '../core/audit/audit.ts'
import { clashesWith, type Db } from '../core/database/database.ts'
import { fields } from '../core/fields.ts'
import { addressOf, fileHolder, findFile, linkFiles } from '../core/files/files.ts'
import { serve } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import { type Queue, tellOperators } from '../core/news/tell-operators.ts'
import { existingId, refuse } from '../core/refusal.ts'
import { toWorkspace, type WorkspaceRow } from './read.ts'
import { isInForce, workspaceVerifications } from './tables.ts'

const licenceOf = fileHolder('workspace_verification', ({ member }) => can(member, 'workspace:editsettings'))

/** Operators are told of each. */
const perCompany = { most: 10, minutes: 24 * 60 }

const queue: Queue = {
  access: 'super',
  type: 'verification_received',
  what: '新的企业认证申请',
  act: '请核对营业执照',
}

const requestFields = fields(
  'id status requested_by license_file_url license_original_file_name license_mime_type license_size_bytes',
  'license_sha256 note created_at decided_at decision_note examined',
)

const toRequest = (row: typeof workspaceVerifications.$inferSelect): WorkspaceVerificationRequest =>
  requestFields.toPayload(row)

/**
 * What an approval vouches for. endVerification compares two of these, so a field added here makes
 * a change of that field end approvals.
 */
export function identityOf(row: WorkspaceRow): CompanyIdentity {
  const { name, legal_name, jurisdiction_profile } = toWorkspace(row)
  return { workspace_name: name, legal_name, unified_social_credit_code: jurisdiction_profile.legal_identifier }
}

/** An approval holds for the name and code that were examined; whoever takes another one is examined anew. */
export async function endVerification(db: Db, before: WorkspaceRow, after: WorkspaceRow, now: Date): Promise<boolean> {
  if (isSame(identityOf(before), identityOf(after))) return false
  // Sets endedAt and leaves the status as it was decided; statusOf counts an approval only while
  // endedAt is empty.
  const ended = await db.update(workspaceVerifications).set({ endedAt: now }).where(isInForce).returning()
  for (const { id } of ended) {
    await logAct(db, {
      action: 'update',
      entityType: 'workspace_verification',
      entityId: id,
      newValues: { status: 'ended' },
    })
  }
  // False also when the identity changed but no approval was in force.
  return ended.length > 0
}

/** Once approved a company stays verified, whatever is asked for later. */
async function statusOf(db: Db): Promise<WorkspaceVerificationStatus> {
  // Newest first, with the id settling equal times. All rows are read because an older approval
  // outranks later requests: one that was approved and then followed by a withdrawn request is
  // still the one shown.
  const rows = await db
    .select()
    .from(workspaceVerifications)
    .orderBy(desc(workspaceVerifications.createdAt), desc(workspaceVerifications.id))
  const approved = rows.find(({ status, endedAt }) => status === 'approved' && !endedAt)
  // Without an approval in force the newest request is shown, even if it was withdrawn or its
  // approval has ended.
  const shown = approved ?? rows[0]
  return { verified: approved !== undefined, request: shown ? toRequest(shown) : null }
}

export const verificationRoutes = serve(verificationsApi, {
  status: ({ db }) => statusOf(db),
  submit: async ({ db, user, member, body, now, record }) => {
    const file = await findFile(db, body.license_file_url)
    if (!file) throw refuse(422, 'ATTACHMENT_NOT_FOUND', '营业执照文件不存在，请重新上传')
    // Lets in images other than SVG, and exactly PDF: image/png passes, image/svg+xml doesn't.
    if (!/^image\/(?!svg)|^application\/pdf$/.test(file.type)) {
      throw refuse(422, 'LICENCE_TYPE', '营业执照应为照片或 PDF，请重新上传')
    }
    if ((await statusOf(db)).verified) throw refuse(409, 'WORKSPACE_ALREADY_VERIFIED', '本工作区已认证，无需重复提交')
    // Counted after the checks above, so a wrong file or a verified company is refused before it
    // costs an attempt.
    await countAttempt(db, `verification:${member.workspaceId}`, perCompany, now)
    const id = newId(now.getTime())
    // Type, size and hash come from the stored file, not from the body. An empty file name falls
    // back to the file's title, and an empty note becomes null.
    const values = {
      workspaceId: member.workspaceId,
      id,
      status: 'pending' as const,
      requestedBy: user.id,
      licenseFileUrl: addressOf(file),
      licenseOriginalFileName: body.license_original_file_name || file.title,
      licenseMimeType: file.type,
      licenseSizeBytes: file.size,
      licenseSha256: file.sha256,
      note: body.note || null,
      createdAt: now,
    }
    // The database's own rule keeps requests to one pending, since two submissions at once could
    // both pass a check made beforehand. The insert has an inner transaction, so that a clash
    // undoes only that part; errors other than this clash are passed on.
    const row = await db
      .transaction(async (part) => (await part.insert(workspaceVerifications).values(values).returning())[0])
      .catch((error: unknown) => {
        if (!clashesWith(error, 'workspace_verifications_pending')) throw error
        throw refuse(409, 'WORKSPACE_VERIFICATION_ALREADY_PENDING', '已有一条待审核的申请，请等待处理结果')
      })
    if (!row) throw new Error('the new request is not visible')
    // Follows the insert, so that a refused request links no file.
    await linkFiles(db, { user, member }, licenceOf, id, [values.licenseFileUrl])
    record({ action: 'create', entityType: 'workspace_verification', entityId: id })
    await tellOperators(db, queue, now)
    return { request: toRequest(row) }
  },
  withdraw: async ({ db, user, params, now, record }) => {
    const id = existingId(params.id, '认证申请')
    // The conditions are part of the update, so nothing can change between check and write. An
    // unknown id, somebody else's request and one already decided all match no row and get the
    // same refusal.
    const [row] = await db
      .update(workspaceVerifications)
      .set({ status: 'withdrawn', decidedAt: now })
      .where(
        and(
          eq(workspaceVerifications.id, id),
          eq(workspaceVerifications.status, 'pending'),
          eq(workspaceVerifications.requestedBy, user.id),
        ),
      )
      .returning()
    if (!row) {
      throw refuse(409, 'WORKSPACE_VERIFICATION_REQUEST_NOT_FOUND', '这条申请已被处理或不是由您提交，请刷新后查看')
    }
    record({ action: 'update', entityType: 'workspace_verification', entityId: id, newValues: { status: 'withdrawn' } })
    return { request: toRequest(row) }
  },
})
