import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { PageSize } from '../../inputs.ts'
import type { CompanyIdentity } from '../../workspaces/verification.ts'

const statuses = ['pending', 'approved', 'rejected', 'withdrawn', 'all'] as const
export type VerificationFilter = (typeof statuses)[number]

/** A company's business licence as operators examine it: its name and code must be those of the company. */
export interface VerificationToDecide extends CompanyIdentity {
  id: string
  workspace_id: string
  status: string
  created_at: string
  license_file_url: string
  license_original_file_name: string
  license_mime_type: string
  license_size_bytes: number
  note: string | null
  decided_at: string | null
  decision_note: string | null
  /** When the company took another name or code, which an approval doesn't cover. */
  ended_at: string | null
  /** Other companies that were verified with the same code. */
  verified_with_code: string[]
}

export const REJECT_NOTE_MAX_LENGTH = 500
export const IDENTITY_CHANGED = 'WORKSPACE_IDENTITY_CHANGED'
export const ALREADY_DECIDED = 'WORKSPACE_VERIFICATION_REQUEST_ALREADY_DECIDED'

const Note = z.string().trim().max(REJECT_NOTE_MAX_LENGTH, `驳回理由最多${REJECT_NOTE_MAX_LENGTH}个字符`)

/** What the operator has compared with the licence. */
const Examined: z.ZodType<CompanyIdentity> = z.object(
  { workspace_name: z.string(), legal_name: z.string().nullable(), unified_social_credit_code: z.string().nullable() },
  '请刷新后重新核对名称与代码',
)

export const verificationQueueApi = {
  list: endpoint('GET /api/admin/workspace-verifications', 'super', {
    query: z.object({ status: z.enum(statuses).default('pending'), limit: PageSize(200, 50) }),
    reply: reply<{ requests: VerificationToDecide[]; count: number; status: VerificationFilter }>(),
  }),
  /** An address that opens the licence for five minutes. */
  licence: endpoint('GET /api/admin/workspace-verifications/:id/access-url', 'super', {
    reply: reply<{ url: string }>(),
  }),
  decide: endpoint('POST /api/admin/workspace-verifications/:id/decision', 'super', {
    act: ['approve', 'workspace_verification'],
    body: z.discriminatedUnion('decision', [
      z.object({ decision: z.literal('approve'), examined: Examined }),
      z.object({ decision: z.literal('reject'), note: Note.min(1, '驳回必须写明理由') }),
    ]),
    reply: reply<{ id: string; status: 'approved' | 'rejected' }>(),
  }),
}
