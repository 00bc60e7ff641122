/*
 * Founds a workspace in the caller's transaction. `openingValues` and `mainlandValues` turn the
 * request into a row without touching the database; `foundWorkspace` then claims the credit code,
 * enters the new workspace and inserts the row, the roles, the owner's membership, the accounts
 * and the periods. The id is made before the row exists, because both the claim and `within` need
 * it. The row goes in ahead of all that refers to it.
 */
import type { z } from 'zod'
import { accountingDay } from '#domain/dates.ts'
import {
  defaultJurisdictionProfile,
  emptyOperatingProfile,
  JurisdictionConfig,
  type JurisdictionProfile,
} from '#domain/jurisdictions/index.ts'
import { SystemRoles } from '#domain/permissions.ts'
import { normalizeUscc } from '#domain/registration/index.ts'
import type { NewWorkspace } from '#domain/workspaces/new-workspace.ts'
import { EntityTypeDefaults, taxpayerTypeOf } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { addDefaultAccounts } from '../bookkeeping/index.ts'
import { sessionEnded } from '../core/access/access.ts'
import { holdAccount } from '../core/access/living-account.ts'
import { workspaceMembers, workspaceRoles } from '../core/access/tables.ts'
import { type Db, within } from '../core/database/database.ts'
import { newId } from '../core/ids.ts'
import { workspaces } from '../core/tables.ts'
import { openYear } from '../period/index.ts'
import { checkCreditCode, claimCreditCode } from './credit-code.ts'
import { toWorkspace } from './read.ts'
import { relocate } from './tax-location.ts'

type Wanted = z.output<typeof NewWorkspace>

/** A workspace that can keep books at once: with its owner, its roles, its accounts and this year's periods. */
export async function foundWorkspace(db: Db, userId: string, wanted: Wanted, now: Date): Promise<Workspace> {
  // Asked first, so that no workspace is founded for an account that can't be held.
  if (!(await holdAccount(db, userId))) throw sessionEnded()
  const id = newId(now.getTime())
  const values = { ...openingValues(wanted), id, createdAt: now, updatedAt: now }
  // The code is missing outside the mainland and null if none was given; neither claims anything.
  // The claim compares with other companies, so it comes before entering the new one.
  if (values.unifiedSocialCreditCode) await claimCreditCode(db, values.unifiedSocialCreditCode, id)
  return within(db, id, async () => {
    const [workspace] = await db.insert(workspaces).values(values).returning()
    if (!workspace) throw new Error('the new workspace is not visible')
    // The owner's role must stay first: the membership below takes the id of the first role. As
    // the list is never empty, the null default there serves the types alone.
    const roles = ['owner', ...SystemRoles].map((name) => ({ workspaceId: id, id: newId(), name, createdAt: now }))
    await db.insert(workspaceRoles).values(roles)
    const [{ id: roleId } = { id: null }] = roles
    await db.insert(workspaceMembers).values({ workspaceId: id, userId, role: 'owner', roleId, joinedAt: now })
    await addDefaultAccounts(db, id)
    // The day is asked for by jurisdiction, because one instant can fall in two years: 20:00 UTC
    // on 31 December is already 1 January in Shanghai.
    await openYear(db, id, workspace.taxpayerType, accountingDay(now, workspace.jurisdictionProfile.jurisdiction), now)
    return toWorkspace(workspace)
  })
}

/** The currency follows from the jurisdiction, whatever was sent. */
function openingValues(wanted: Wanted) {
  // The fields in `sent` are picked one by one below, so a currency among them goes no further and
  // the default stands.
  const { jurisdiction, ...sent } = wanted.jurisdiction_profile
  const defaults = defaultJurisdictionProfile(jurisdiction)
  const entityType = wanted.entity_type ?? null
  const profile: JurisdictionProfile = {
    ...defaults,
    legal_identifier: sent.legal_identifier ?? null,
    tax_identifier: sent.tax_identifier ?? null,
    fiscal_year_end_month: sent.fiscal_year_end_month ?? defaults.fiscal_year_end_month,
    accounting_framework: sent.accounting_framework ?? null,
  }
  const isMainland = JurisdictionConfig[jurisdiction].usesMainlandTaxSettings
  // `||` turns empty texts into null as well. A company type is kept for an enterprise alone.
  // Outside the mainland the last spread is of `false`, which adds no keys, so those columns are
  // left out of the insert.
  return {
    name: wanted.name,
    entityType,
    legalName: wanted.legal_name || null,
    companyType: entityType === 'enterprise' ? wanted.company_type || null : null,
    industry: wanted.industry || null,
    jurisdictionProfile: profile,
    operatingProfile: wanted.operating_profile ?? emptyOperatingProfile(),
    capabilityProfile: {
      cross_border_enabled: isMainland && wanted.capability_profile?.cross_border_enabled === true,
      inventory_enabled: true,
    },
    ...(isMainland && mainlandValues(wanted, profile)),
  }
}

function mainlandValues(wanted: Wanted, profile: JurisdictionProfile) {
  const creditCode = normalizeUscc(profile.legal_identifier) || null
  // A workspace may be founded without a code; one that was given must have the right form before
  // `foundWorkspace` claims it.
  if (creditCode) checkCreditCode(creditCode)
  const defaults = wanted.entity_type ? EntityTypeDefaults[wanted.entity_type] : undefined
  const nowhere = { creditCode: null, address: null }
  // A standard that was sent wins over the entity type's default, and without either it is null.
  // The address is null on both sides, so the code is all that `relocate` has to go by.
  return {
    unifiedSocialCreditCode: creditCode,
    taxRegistrationNumber: profile.tax_identifier,
    taxpayerType: taxpayerTypeOf(wanted.entity_type, wanted.taxpayer_type),
    accountingStandard: wanted.accounting_standard ?? defaults?.accounting_standard ?? null,
    taxLocation: relocate({
      stored: null,
      before: nowhere,
      after: { creditCode, address: null },
      chosenPolicy: undefined,
    }),
  }
}
