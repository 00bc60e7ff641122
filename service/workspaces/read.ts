import { and, asc, eq } from 'drizzle-orm'
import type { Workspace } from '#domain/workspaces/api.ts'
import type { Db } from '../core/database.ts'
import { workspaceMembers, workspaces } from '../core/tables.ts'

/** The first to be joined comes first: the client takes it when nothing else decides. */
export async function listWorkspaces(db: Db, userId: string): Promise<Workspace[]> {
  const rows = await db
    .select({ workspace: workspaces })
    .from(workspaceMembers)
    .innerJoin(workspaces, eq(workspaces.id, workspaceMembers.workspaceId))
    .where(and(eq(workspaceMembers.userId, userId), eq(workspaceMembers.isActive, true)))
    .orderBy(asc(workspaceMembers.joinedAt), asc(workspaces.id))
  return rows.map(({ workspace }) => toWorkspace(workspace))
}

export const toWorkspace = (row: typeof workspaces.$inferSelect): Workspace => ({
  id: row.id,
  name: row.name,
  legal_name: row.legalName,
  entity_type: row.entityType,
  company_type: row.companyType,
  industry: row.industry,
  taxpayer_type: row.taxpayerType,
  accounting_standard: row.accountingStandard,
  unified_social_credit_code: row.unifiedSocialCreditCode,
  jurisdiction_profile: row.jurisdictionProfile,
  operating_profile: row.operatingProfile,
  capability_profile: row.capabilityProfile,
  settings: row.settings,
  created_at: row.createdAt.toISOString(),
  updated_at: row.updatedAt.toISOString(),
})
