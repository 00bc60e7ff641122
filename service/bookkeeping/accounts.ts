import { asc, sql } from 'drizzle-orm'
import { DefaultChart } from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import type { Db } from '../core/database.ts'
import { newId } from '../core/ids.ts'
import { accounts } from './tables.ts'

/** Gives a workspace the accounts of the default chart that it lacks; the others stay as they are. */
export async function addDefaultAccounts(db: Db, workspaceId: string): Promise<void> {
  const rows = DefaultChart.map(({ code, name, type, direction }) => ({
    workspaceId,
    id: newId(),
    code,
    name,
    accountType: type,
    balanceDirection: direction,
    isSystem: true,
  }))
  await db.insert(accounts).values(rows).onConflictDoNothing()
}

export async function listAccounts(db: Db): Promise<Account[]> {
  const rows = await db
    .select({
      account: accounts,
      isLeaf: sql<boolean>`not exists (select 1 from accounts child
        where child.workspace_id = ${accounts.workspaceId} and child.parent_id = ${accounts.id})`,
    })
    .from(accounts)
    .orderBy(asc(accounts.code))
  return rows.map(({ account, isLeaf }) => ({
    id: account.id,
    code: account.code,
    name: account.name,
    account_type: account.accountType,
    balance_direction: account.balanceDirection,
    level: account.code.split('.').length,
    parent_id: account.parentId,
    is_active: account.isActive,
    is_system: account.isSystem,
    is_leaf: isLeaf,
    description: account.description,
  }))
}
