import { asc, eq, like, sql } from 'drizzle-orm'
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

/** Opens the next free account below another, which gives its type and side. Undefined when all numbers are taken. */
export async function openSubAccount(
  db: Db,
  workspaceId: string,
  parentCode: string,
  name: string,
): Promise<string | undefined> {
  const [parent] = await db.select().from(accounts).where(eq(accounts.code, parentCode)).for('update')
  if (!parent) return undefined
  const siblings = await db
    .select({ code: accounts.code })
    .from(accounts)
    .where(like(accounts.code, `${parentCode}.%`))
  const taken = new Set(siblings.map(({ code }) => code))
  const code = Array.from({ length: 99 }, (_, index) => `${parentCode}.${String(index + 1).padStart(2, '0')}`).find(
    (candidate) => !taken.has(candidate),
  )
  if (!code) return undefined
  const id = newId()
  const { accountType, balanceDirection } = parent
  await db.insert(accounts).values({ workspaceId, id, code, name, accountType, balanceDirection, parentId: parent.id })
  return id
}
