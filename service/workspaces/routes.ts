/*
 * Binds the workspace, preview and membership APIs to the functions that do the work, and joins
 * them with the team and verification routes into one list. The workspace handlers run the change
 * and hand an entry for the audit log to record; founding is also limited per user, and an update
 * tells colleagues and may open a bank account. Both tax confirmations share one path, which reads
 * the row, works out the new location and writes only if it differs. The previews are served apart
 * from the rest and get no member.
 */
import { eq } from 'drizzle-orm'
import { displayNameOf } from '#domain/account/display-name.ts'
import { delegablePermissions } from '#domain/permissions.ts'
import { membershipsApi, previewsApi, workspacesApi } from '#domain/workspaces/api.ts'
import type { StoredTaxLocation } from '#domain/workspaces/record.ts'
import { openBasicAccount } from '../banking/index.ts'
import { countUse } from '../core/access/attempts.ts'
import { changedValues } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { apart, serve } from '../core/http/serve.ts'
import { laterThan } from '../core/later-than.ts'
import { logError } from '../core/log.ts'
import { refuse } from '../core/refusal.ts'
import type { Settings } from '../core/settings.ts'
import { workspaces } from '../core/tables.ts'
import { previewBankCard } from './bank-cards.ts'
import { changeWorkspace, lockWorkspace } from './change.ts'
import { foundWorkspace } from './found.ts'
import { teamRoutes } from './member-routes.ts'
import { transferOwnership } from './members.ts'
import { listWorkspaces } from './read.ts'
import { removeWorkspace } from './remove.ts'
import { smartFill } from './smart-fill.ts'
import { confirmationOf, confirmCityMaintenanceType, confirmPlace, previewLocation } from './tax-location.ts'
import { tellColleagues } from './tell-colleagues.ts'
import { verificationRoutes } from './verification.ts'

const entityType = 'workspace'

/** A repeated confirmation changes nothing, not even the record's time. */
async function moveLocation(
  db: Db,
  workspaceId: string,
  now: Date,
  move: (stored: StoredTaxLocation | null) => StoredTaxLocation,
) {
  const row = await lockWorkspace(db, workspaceId)
  const taxLocation = move(row.taxLocation)
  // Compares by identity: the confirm functions return the stored object itself when there is
  // nothing to change. Returning an equal copy from them would cause a write and a new time on
  // each repeat.
  if (taxLocation !== row.taxLocation) {
    const values = { taxLocation, updatedAt: laterThan(row.updatedAt, now) }
    await db.update(workspaces).set(values).where(eq(workspaces.id, workspaceId))
  }
  return confirmationOf(taxLocation)
}

/** Each company comes with accounts, roles and periods of its own. */
async function countFounding(
  db: Db,
  { COMPANIES_PER_HOUR, COMPANIES_PER_DAY }: Settings,
  userId: string,
  now: Date,
): Promise<void> {
  // Two separate counts per user, told apart by the minutes in their key: one over a day (1440
  // minutes), one over an hour. The loop stops at the first that is used up, so the hourly one
  // isn't touched once the daily one refuses.
  const limits = [
    { most: COMPANIES_PER_DAY, minutes: 1440 },
    { most: COMPANIES_PER_HOUR, minutes: 60 },
  ]
  for (const limit of limits) {
    const wait = await countUse(db, `company ${limit.minutes} ${userId}`, limit, now)
    if (wait) throw refuse(429, 'TOO_MANY_COMPANIES', `您短时间内创建的公司过多，请在 ${wait}后继续创建`)
  }
}

const workspaceRoutes = serve(workspacesApi, {
  list: ({ db, user }) => listWorkspaces(db, user.id),
  create: async ({ db, user, body, service, now, record }) => {
    // Comes before anything is created, so a refused request leaves no company behind.
    await countFounding(db, service.settings, user.id, now)
    const workspace = await foundWorkspace(db, user.id, body, now)
    const { id, name } = workspace
    // The entry names the new workspace itself, which the other handlers here leave out.
    record({ action: 'create', entityType, entityId: id, entityDescription: name, workspaceId: id })
    return { workspace: { ...workspace, _accountsInitialized: true } }
  },
  update: async ({ db, user, member, body, origin, now, record }) => {
    const { before, after, hasEndedVerification } = await changeWorkspace(db, {
      member,
      change: body,
      address: origin.address,
      now,
    })
    // Takes updated_at out of what is handed on for comparison, so that the save's own time isn't
    // logged as a change.
    const { updated_at: _, ...changed } = after
    record({
      action: 'update',
      entityType,
      entityId: after.id,
      entityDescription: after.name,
      ...changedValues(before, changed),
    })
    await tellColleagues(db, { userId: user.id, before, after }, now)
    const saved = { ...after, ...(hasEndedVerification && { verification_ended: true }) }
    // Only a new or altered invoice account leads on to the opening of a bank account; other saves
    // end here.
    if (after.invoice_bank_account === before.invoice_bank_account) return saved
    // The inner transaction keeps a failure to itself: what openBasicAccount wrote is undone, the
    // error is logged, and the answer carries created: false. Without it a failed statement would
    // spoil the transaction that holds the saved profile.
    const account = await db
      .transaction((inner) => openBasicAccount(inner, after, now))
      .catch((error: unknown) => {
        // The profile is saved all the same.
        logError(error, { requestId: origin.requestId })
        return { created: false }
      })
    // When openBasicAccount returns nothing, the key is left out altogether, which differs from
    // the created: false of a failure.
    return account ? { ...saved, auto_bank_account: account } : saved
  },
  remove: async ({ db, member, now, record }) => {
    // The name comes from the deleted row, since it can't be looked up afterwards for the log.
    const name = await removeWorkspace(db, member.workspaceId, now)
    record({ action: 'delete', entityType, entityId: member.workspaceId, entityDescription: name })
    return { success: true as const }
  },
  transferOwner: async ({ db, member, user, body, record }) => {
    const { display_name: name, email } = await transferOwnership(db, { member, user }, body.target_user_id)
    // The new owner may have no email, while displayNameOf is given a string in either case.
    const owner = displayNameOf({ name, email: email ?? '' })
    record({
      action: 'update',
      entityType,
      entityId: member.workspaceId,
      entityDescription: `转让所有权给 ${owner}`,
      oldValues: { owner: displayNameOf(user) },
      newValues: { owner },
    })
    return { success: true as const }
  },
  confirmTaxLocation: ({ db, member, user, now, record }) => {
    // Handed over before the location is worked out, so a repeated confirmation is recorded too,
    // though it leaves the row as it was.
    record({ action: 'approve', entityType: 'tax_location', entityId: member.workspaceId })
    return moveLocation(db, member.workspaceId, now, (stored) => confirmPlace(stored, user.id, now))
  },
  confirmCityMaintenanceTax: ({ db, member, user, body, now, record }) => {
    // Evidence is optional; an empty object is stored when none is sent.
    const { location_type: type, evidence = {} } = body
    record({
      action: 'approve',
      entityType: 'tax_location',
      entityId: member.workspaceId,
      newValues: { city_maintenance_tax_location_type: type },
    })
    return moveLocation(db, member.workspaceId, now, (stored) =>
      confirmCityMaintenanceType(stored, type, { by: user.id, now, evidence }),
    )
  },
})

/**
 * The smart fill gets transact instead of an open db, so it decides itself when a transaction
 * begins. The workspace id comes straight from the header and may be missing or malformed;
 * smartFill then goes on without a company.
 */
const previewRoutes = serve(previewsApi, {
  location: apart(({ body }) => previewLocation(body.unified_social_credit_code, body.registered_address ?? null)),
  bankCard: apart(({ body }) => previewBankCard(body.bank_account)),
  smartFill: apart(({ body, service, transact, http }) =>
    smartFill({ service, transact, workspaceId: http.req.header('x-workspace-id'), form: body }),
  ),
})

const membershipRoutes = serve(membershipsApi, {
  // Worked out from the member that the request already carries, without a query. The delegable
  // permissions derive from the same set as those listed, so the two can't disagree.
  own: ({ member }) => ({
    workspace_id: member.workspaceId,
    role: member.role,
    permissions: [...member.permissions],
    role_id: member.roleId,
    role_display_name: member.roleDisplayName,
    policy_version: member.roleVersion,
    delegable_permissions: delegablePermissions([...member.permissions]),
  }),
})

export const companyRoutes = [
  ...workspaceRoutes,
  ...previewRoutes,
  ...membershipRoutes,
  ...teamRoutes,
  ...verificationRoutes,
]
