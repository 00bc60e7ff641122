/*
 * Takes a company through verification by the same requests that its owner and an operator make:
 * upload, hand in, look up, decide. `approve` stands apart so that a test can send a decision by
 * itself.
 */
import type { VerificationToDecide } from '#domain/admin/companies/verifications.ts'
import type { Caller, House } from './house.ts'

/** Hands in a business licence, which an operator then finds right. */
export async function verify(house: House, owner: Required<Caller>): Promise<void> {
  const { url } = await house.upload(owner, '营业执照.pdf', '%PDF-1.7 licence')
  await house.request('POST /api/workspace-verifications', owner, { license_file_url: url })
  const operator = await house.operator()
  const { body } = await house.request('GET /api/admin/workspace-verifications', operator)
  // The operator's list can hold requests of other companies, so the one wanted is found by its
  // workspace.
  const found = body.requests.find((one: VerificationToDecide) => one.workspace_id === owner.workspaceId)
  const { status } = await approve(house, operator, found)
  if (status !== 200) throw new Error('the company was not verified')
}

/** Names what stood on the operator's screen. */
export const approve = (house: House, operator: Caller, { id, ...shown }: VerificationToDecide) => {
  const { workspace_name, legal_name, unified_social_credit_code } = shown
  // Three fields go back as examined; whatever else the list showed is left out.
  const examined = { workspace_name, legal_name, unified_social_credit_code }
  return house.request(`POST /api/admin/workspace-verifications/${id}/decision`, operator, {
    decision: 'approve',
    examined,
  })
}
