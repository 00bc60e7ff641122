import type { z } from 'zod'
import { defaultJurisdictionProfile, emptyOperatingProfile, JurisdictionConfig } from '#domain/jurisdictions/index.ts'
import { SystemRoles } from '#domain/permissions.ts'
import type { NewWorkspace, Workspace } from '#domain/workspaces/api.ts'
import { addDefaultAccounts } from '../bookkeeping/index.ts'
import { type Db, within } from '../core/database.ts'
import { newId } from '../core/ids.ts'
import { workspaceMembers, workspaceRoles, workspaces } from '../core/tables.ts'
import { toWorkspace } from './read.ts'

/** A workspace that can keep books at once: with its owner, its roles and its chart of accounts. */
export function foundWorkspace(
  db: Db,
  userId: string,
  wanted: z.output<typeof NewWorkspace>,
  now: Date,
): Promise<Workspace> {
  const { jurisdiction } = wanted.jurisdiction_profile
  const isMainland = JurisdictionConfig[jurisdiction].usesMainlandTaxSettings
  const id = newId(now.getTime())
  return within(db, id, async () => {
    const [workspace] = await db
      .insert(workspaces)
      .values({
        id,
        name: wanted.name,
        entityType: wanted.entity_type,
        taxpayerType: isMainland ? 'small_scale' : null,
        accountingStandard: isMainland ? 'small_business' : null,
        jurisdictionProfile: defaultJurisdictionProfile(jurisdiction),
        operatingProfile: emptyOperatingProfile(),
        capabilityProfile: { cross_border_enabled: false, inventory_enabled: true },
        createdAt: now,
        updatedAt: now,
      })
      .returning()
    if (!workspace) throw new Error('the new workspace is not visible')
    await db
      .insert(workspaceRoles)
      .values(SystemRoles.map((name) => ({ workspaceId: id, id: newId(), name, createdAt: now })))
    await db.insert(workspaceMembers).values({ workspaceId: id, userId, role: 'owner', joinedAt: now })
    await addDefaultAccounts(db, id)
    return toWorkspace(workspace)
  })
}
