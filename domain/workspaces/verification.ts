/*
 * Declares the calls by which a company hands in its business licence, learns how its verification
 * stands and withdraws a request. Reading asks for 'member', while both changes ask for
 * 'workspace:editsettings' and name an act on 'workspace_verification'. Submitting and withdrawing
 * answer with the request itself, in the same form in which the status carries it.
 */
import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'

export const VERIFICATION_NOTE_MAX_LENGTH = 500

/** Whom a business licence names; an approval holds for nobody else. */
export interface CompanyIdentity {
  workspace_name: string
  legal_name: string | null
  /** Abroad the registration number of the place. */
  unified_social_credit_code: string | null
}

export interface WorkspaceVerificationRequest {
  id: string
  status: string
  requested_by: string | null
  license_file_url: string
  license_original_file_name: string
  license_mime_type: string
  license_size_bytes: number
  license_sha256: string
  note: string | null
  created_at: string
  decided_at: string | null
  decision_note: string | null
  /** Only in an approval. */
  examined: CompanyIdentity | null
}

export interface WorkspaceVerificationStatus {
  verified: boolean
  /**
   * Kept apart from verified, so a reply can say verified with or without a request at hand.
   */
  request: WorkspaceVerificationRequest | null
}

/**
 * When submitting, only license_file_url is required, and a missing one gets the same message as
 * an empty one. The note is trimmed before its length is counted, so 500 characters with spaces
 * around them still pass.
 */
export const verificationsApi = {
  status: endpoint('GET /api/workspace-verifications', 'member', { reply: reply<WorkspaceVerificationStatus>() }),
  /** Size, type and digest are those of the stored file, whatever is sent. */
  submit: endpoint('POST /api/workspace-verifications', 'workspace:editsettings', {
    act: ['create', 'workspace_verification'],
    body: z.object({
      license_file_url: z.string('请先上传营业执照').min(1, '请先上传营业执照').max(2000),
      license_original_file_name: z.string().trim().max(200).optional(),
      license_mime_type: z.string().optional(),
      license_size_bytes: z.number().optional(),
      license_sha256: z.string().optional(),
      note: z.string().trim().max(VERIFICATION_NOTE_MAX_LENGTH, '备注最多500个字符').optional(),
    }),
    reply: reply<{ request: WorkspaceVerificationRequest }>(),
  }),
  withdraw: endpoint('POST /api/workspace-verifications/:id/withdraw', 'workspace:editsettings', {
    act: ['withdraw', 'workspace_verification'],
    reply: reply<{ request: WorkspaceVerificationRequest }>(),
  }),
}
