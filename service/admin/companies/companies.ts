/*
 * Serves two sets of operator routes over the same companies, once as tenants and once as
 * workspaces. Both lists come from one query and differ only in the row they make of each company.
 * Suspending and activating share one function that works on the request's db, while both removals
 * share another that opens its own transaction in the company's scope. Of the two removals, the
 * tenant route alone passes a check that refuses a company with vouchers.
 */
import { eq } from 'drizzle-orm'
import { adminWorkspacesApi, type RemovedCompany, tenantsApi } from '#domain/admin/companies/companies.ts'
import { vouchers } from '../../bookkeeping/tables.ts'
import { recordAct } from '../../core/audit/audit.ts'
import { type Db, within } from '../../core/database/database.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import type { Origin, Service } from '../../core/service.ts'
import { noWorkspace, workspaces } from '../../core/tables.ts'
import { removeWorkspace } from '../../workspaces/index.ts'
import { findCompanies, readTenant, toTenant, toWorkspaceRow } from './find-companies.ts'
import { tellOwner } from './tell-owner.ts'

/** Works in the company's own scope, since its members are told. */
async function setSuspended(db: Db, id: string, isSuspended: boolean, now: Date): Promise<{ id: string }> {
  const companyId = existingId(id, '租户')
  await within(db, companyId, async () => {
    // The row stays locked until the transaction ends, so of two operators who switch one company
    // at once, the second sees what the first wrote. This weaker lock still lets rows that refer
    // to the company by foreign key be inserted meanwhile.
    const [before] = await db.select().from(workspaces).where(eq(workspaces.id, companyId)).for('no key update')
    if (!before) throw notFound('租户')
    // Asking for the state it already has keeps the first suspendedAt and sends no second mail;
    // the caller gets the id back all the same.
    if (isSuspended === (before.suspendedAt !== null)) return
    await db
      .update(workspaces)
      .set({ suspendedAt: isSuspended ? now : null })
      .where(eq(workspaces.id, companyId))
    await tellOwner(db, companyId, isSuspended ? 'suspended' : 'activated', now)
  })
  return { id: companyId }
}

/** While a company's row is held, a new voucher waits, and then has no company to belong to. */
async function refuseWithVouchers(db: Db, workspaceId: string): Promise<void> {
  // It takes the full update lock, since the one in setSuspended would not hold up a foreign key
  // check.
  await db.select({ id: workspaces.id }).from(workspaces).where(eq(workspaces.id, workspaceId)).for('update')
  // The query names no company: it relies on the scope that removeCompany has opened.
  const [voucher] = await db.select({ id: vouchers.id }).from(vouchers).limit(1)
  if (voucher) throw refuse(409, 'HAS_VOUCHERS', '该工作区已有凭证，不能删除。如需停止使用，请停用该租户')
}

interface Removal {
  params: { id: string }
  user: { id: string }
  now: Date
  origin: Origin
  service: Service
}

/** In the company's own scope: elsewhere nothing of it is to be seen. Its name goes with it, so only its id is noted. */
async function removeCompany(
  { params, user, now, origin, service }: Removal,
  check?: (db: Db, workspaceId: string) => Promise<void>,
): Promise<RemovedCompany> {
  const workspaceId = existingId(params.id, '工作区')
  return service.database.transact({ workspaceId, userId: user.id, now }, async (db) => {
    // The check goes first, so that a refusal comes before any mail is written.
    await check?.(db, workspaceId)
    await tellOwner(db, workspaceId, 'deleted', now)
    const name = await removeWorkspace(db, workspaceId, now)
    const { address, requestId } = origin
    // The act is filed under noWorkspace, as the company itself is gone by now.
    const act = { action: 'delete', entityType: 'workspace', entityId: workspaceId, workspaceId: noWorkspace } as const
    await recordAct(db, { userId: user.id, workspaceId, address, requestId }, act, now)
    return { id: workspaceId, name }
  })
}

export const tenantRoutes = serve(tenantsApi, {
  list: async ({ db, query }) => {
    const { companies, ...place } = await findCompanies(db, query)
    return { tenants: companies.map(toTenant), ...place }
  },
  one: async ({ db, params }) => ({ tenant: await readTenant(db, existingId(params.id, '租户')) }),
  suspend: ({ db, params, now }) => setSuspended(db, params.id, true, now),
  activate: ({ db, params, now }) => setSuspended(db, params.id, false, now),
  remove: apart((call) => removeCompany(call, refuseWithVouchers)),
})

export const adminWorkspaceRoutes = serve(adminWorkspacesApi, {
  list: async ({ db, query }) => {
    const { companies, ...place } = await findCompanies(db, query)
    return { workspaces: companies.map(toWorkspaceRow), ...place }
  },
  remove: apart((call) => removeCompany(call)),
})
