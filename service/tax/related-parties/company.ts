import { hasBusinessAbroad } from '#domain/tax/related-parties/labels.ts'
import type { Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { notFound, refuse } from '../../core/refusal.ts'
import { workspaces } from '../../core/tables.ts'

/** Who writes, by a screen or through the assistant. */
export interface Writer {
  db: Db
  member: Member
  user: { id: string }
  now: Date
}

/** The company of the transaction, where it has switched on what these records are about. */
export async function companyAbroad(db: Db) {
  const [company] = await db.select().from(workspaces)
  if (!company) throw notFound('工作区')
  if (hasBusinessAbroad(company.jurisdictionProfile.jurisdiction, company.capabilityProfile)) return company
  throw refuse(409, 'WORKSPACE_CAPABILITY_DISABLED', '当前工作区未启用跨境业务，请先在视图设置中启用')
}
