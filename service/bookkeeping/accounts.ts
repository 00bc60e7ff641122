import { and, asc, eq, inArray, like, ne, type SQL, sql } from 'drizzle-orm'
import type { z } from 'zod'
import type { AuditAction } from '#domain/audit/labels.ts'
import { accountCodeMatchesType, codesAbove, isValidAccountCode, labelOfType } from '#domain/bookkeeping/accounts.ts'
import { type Account, type accountsApi, mostAccounts } from '#domain/bookkeeping/api.ts'
import { DefaultChart } from '#domain/bookkeeping/default-chart.ts'
import { accountFinder } from '#domain/bookkeeping/find-accounts.ts'
import type { NewAccount } from '#domain/bookkeeping/inputs.ts'
import { isDividedSince } from '#domain/bookkeeping/vouchers.ts'
import { type Act, changedValues, logAct } from '../core/audit/audit.ts'
import { clashesWith, type Db, isStillUsed } from '../core/database/database.ts'
import { fields } from '../core/fields.ts'
import { hold } from '../core/hold.ts'
import type { CallOf } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import { existingId, notFound, refuse } from '../core/refusal.ts'
import { checkSeen } from '../core/seen.ts'
import { ServiceAccounts } from './account-roles.ts'
import { accounts, isLeaf, voucherLines, vouchers } from './tables.ts'

const logAccount = (
  db: Db,
  action: AuditAction,
  { id, code, name }: Pick<Account, 'id' | 'code' | 'name'>,
  values: Pick<Act, 'oldValues' | 'newValues'> = {},
): Promise<void> =>
  logAct(db, { action, entityType: 'account', entityId: id, entityDescription: `${code} ${name}`, ...values })

/** Gives a workspace the accounts of the default chart that it lacks; the others stay as they are. */
export async function addDefaultAccounts(db: Db, workspaceId: string): Promise<number> {
  const rows = DefaultChart.map(({ code, name, type, direction }) => ({
    workspaceId,
    id: newId(),
    code,
    name,
    accountType: type,
    balanceDirection: direction,
    isSystem: true,
  }))
  const added = await db.insert(accounts).values(rows).onConflictDoNothing()
  return added.rowCount ?? 0
}

type Filter = z.output<NonNullable<typeof accountsApi.list.query>>

export async function listAccounts(db: Db, filter: Filter = {}): Promise<Account[]> {
  const rows = await db
    .select({ account: accounts, isLeaf })
    .from(accounts)
    .orderBy(asc(accounts.code))
    .limit(mostAccounts + 1)
  const fits = filter.search ? accountFinder(filter.search) : undefined
  return rows
    .map(({ account, isLeaf }) => toAccount(account, isLeaf))
    .filter(
      (account) =>
        (!filter.account_type || account.account_type === filter.account_type) &&
        (filter.is_active === undefined || account.is_active === filter.is_active) &&
        (filter.is_system === undefined || account.is_system === filter.is_system) &&
        (!filter.level || account.level === filter.level) &&
        (!filter.parent_id || account.parent_id === filter.parent_id) &&
        (!fits || fits(account) > 0),
    )
    .slice(0, filter.limit)
}

const levelOf = (code: string): number => code.split('.').length

const accountFields = fields('id code name account_type balance_direction parent_id is_active is_system description')

const toAccount = (row: typeof accounts.$inferSelect, isLeaf: boolean): Account => ({
  ...accountFields.toPayload(row),
  level: levelOf(row.code),
  is_leaf: isLeaf,
})

export async function readAccount(db: Db, id: string): Promise<Account> {
  const account = (await listAccounts(db)).find((one) => one.id === id)
  if (!account) throw notFound('科目')
  return account
}

type Wanted = z.output<typeof NewAccount>

const codeTaken = (code: string) => refuse(409, 'ACCOUNT_CODE_TAKEN', `科目编码 ${code} 已存在，请换一个编码`)

/** Refuses an account that can't be opened; answers with the one that it will stand below. */
export async function checkNewAccount(db: Db, wanted: Wanted): Promise<AccountRow | undefined> {
  const { code, account_type, balance_direction } = wanted
  if (!isValidAccountCode(code)) {
    throw refuse(422, 'ACCOUNT_CODE_INVALID', '科目编码格式错误，必须是4位数字 或 父编码.序号 (如1002.01)')
  }
  if (!accountCodeMatchesType(code, account_type)) {
    throw refuse(422, 'ACCOUNT_CODE_TYPE', `科目编码 ${code} 与科目类型“${labelOfType(account_type)}”不匹配`)
  }
  if ((await db.$count(accounts)) >= mostAccounts) {
    throw refuse(409, 'TOO_MANY_ACCOUNTS', `科目已达 ${mostAccounts} 个上限，请先删除不再使用的科目`)
  }
  if (await db.$count(accounts, eq(accounts.code, code))) throw codeTaken(code)
  const parent = await parentOf(db, wanted)
  if (parent && (parent.accountType !== account_type || parent.balanceDirection !== balance_direction)) {
    throw refuse(
      422,
      'ACCOUNT_PARENT_MISMATCH',
      `子科目的类型和余额方向必须与父科目 ${parent.code} ${parent.name} 一致`,
    )
  }
  return parent
}

export async function createAccount(db: Db, workspaceId: string, wanted: Wanted, now: Date): Promise<Account> {
  await holdChart(db)
  const parent = await checkNewAccount(db, wanted)
  const row = {
    workspaceId,
    code: wanted.code,
    name: wanted.name,
    accountType: wanted.account_type,
    balanceDirection: wanted.balance_direction,
    description: wanted.description || null,
    createdAt: now,
    updatedAt: now,
  }
  try {
    return toAccount(await insertAccount(db, row, parent), true)
  } catch (error) {
    if (clashesWith(error, 'accounts_code')) throw codeTaken(wanted.code)
    throw error
  }
}

/** Two first accounts below one parent come one after the other. */
const holdChart = (db: Db) => hold(db, 'chart of accounts')

type AccountRow = typeof accounts.$inferSelect

/**
 * Below an account that had none below it, the new one takes its place in everything that refers to it: entries in every
 * status, sums, opening balance, bank account. So nothing is left where nobody can post any more, and what is being saved
 * meanwhile arrives where it belongs. The parent goes on as a new record that adds up those below it.
 */
async function insertAccount(
  db: Db,
  row: Omit<typeof accounts.$inferInsert, 'id' | 'parentId'>,
  parent: AccountRow | undefined,
): Promise<AccountRow> {
  const [child] = parent
    ? await db.select({ id: accounts.id }).from(accounts).where(eq(accounts.parentId, parent.id)).limit(1)
    : []
  const insert = async (values: typeof accounts.$inferInsert) => {
    const [account] = await db.insert(accounts).values(values).returning()
    if (!account) throw new Error('the new account is not visible')
    return account
  }
  if (!parent || child) {
    const account = await insert({ ...row, id: newId(), parentId: parent?.id })
    await logAccount(db, 'create', account)
    return account
  }
  const place = eq(accounts.id, parent.id)
  await db
    .update(accounts)
    .set({ description: null, ...row, isSystem: false, isActive: true })
    .where(place)
  const { id: parentId } = await insert({ ...parent, id: newId() })
  const [account] = await db.update(accounts).set({ parentId }).where(place).returning()
  if (!account) throw new Error('the parent has vanished')
  await logAccount(db, 'create', account, { newValues: { takes_over: `${parent.code} ${parent.name}` } })
  return account
}

/** A dotted code stands below the account that it begins with, whether or not that was named. */
async function parentOf(db: Db, { code, parent_id }: Wanted): Promise<AccountRow | undefined> {
  const parentCode = codesAbove(code).at(-2) ?? ''
  if (!parentCode && !parent_id) return undefined
  const find = (place: SQL) => db.select().from(accounts).where(place).for('update')
  const [named] = parent_id ? await find(eq(accounts.id, parent_id)) : []
  // Whoever looks at an older list names the record that has moved below its parent since.
  const isBelow = parentCode !== '' && named?.code.startsWith(`${parentCode}.`)
  const [parent] = parent_id && !isBelow ? [named] : await find(eq(accounts.code, parentCode))
  if (!parent) {
    throw parent_id ? notFound('上级科目') : refuse(422, 'ACCOUNT_PARENT_MISSING', `请先创建上级科目 ${parentCode}`)
  }
  if (parent.code !== parentCode) {
    throw refuse(422, 'ACCOUNT_CODE_PARENT', `子科目编码必须以父科目编码开头 (${parent.code}.xx)`)
  }
  return parent
}

export async function changeAccount(
  db: Db,
  id: string,
  { name, description, is_active, seen }: CallOf<typeof accountsApi.update>['body'],
  now: Date,
): Promise<Account> {
  const place = eq(accounts.id, id)
  await db.select({ id: accounts.id }).from(accounts).where(place).for('update')
  const before = await readAccount(db, id)
  await db
    .update(accounts)
    .set({
      name,
      isActive: is_active,
      description: description === undefined ? undefined : description || null,
      updatedAt: now,
    })
    .where(place)
  const after = await readAccount(db, id)
  checkSeen(`科目 ${before.code}`, seen, before, after)
  await logAccount(db, 'update', after, changedValues(before, after))
  return after
}

/** Books that were divided before the first account below took over have their postings on the parent itself. */
async function isBooked(db: Db, id: string): Promise<boolean> {
  const lines = await db
    .select({ id: vouchers.id })
    .from(voucherLines)
    .innerJoin(vouchers, eq(vouchers.id, voucherLines.entryId))
    .where(and(eq(voucherLines.accountId, id), ne(vouchers.status, 'draft')))
    .limit(1)
  return lines.length > 0
}

/**
 * The last account below another one gives back what the first had taken over, so that a second thought leaves nothing
 * under a wrong name.
 */
async function giveBack(db: Db, { id, parent_id: parentId }: Account): Promise<boolean> {
  if (!parentId) return false
  const place = eq(accounts.id, id)
  if ((await db.$count(accounts, eq(accounts.parentId, parentId))) > 1) return false
  if (await isBooked(db, parentId)) return false
  await db.update(accounts).set({ parentId: null }).where(place)
  // Drafts that wait for somebody to choose a part need none any more.
  await db.update(voucherLines).set({ accountId: id }).where(eq(voucherLines.accountId, parentId))
  const [parent] = await db.delete(accounts).where(eq(accounts.id, parentId)).returning()
  if (!parent) throw new Error('the parent has vanished')
  const { id: _, ...record } = parent
  await db.update(accounts).set(record).where(place)
  return true
}

export async function removeAccount(db: Db, id: string): Promise<void> {
  await holdChart(db)
  const account = await readAccount(db, existingId(id, '科目'))
  if (!account.is_leaf) throw refuse(409, 'ACCOUNT_HAS_CHILDREN', '该科目有下级科目，不能删除')
  if (ServiceAccounts.has(account.code)) {
    throw refuse(409, 'ACCOUNT_NEEDED', `系统会自动使用科目 ${account.code} ${account.name}，不能删除`)
  }
  try {
    if (!(await giveBack(db, account))) await db.delete(accounts).where(eq(accounts.id, id))
  } catch (error) {
    // Vouchers, opening amounts and bank accounts all refer to it.
    if (!isStillUsed(error)) throw error
    throw refuse(409, 'ACCOUNT_IN_USE', '该科目已有凭证、期初余额或银行账户，不能删除；不再使用时可以停用')
  }
  await logAccount(db, 'delete', account)
}

/**
 * Only active accounts without children take postings; a draft may wait on another one for somebody to choose a part.
 * Answers with their codes.
 */
export async function checkAccounts(
  db: Db,
  lines: readonly { account_id: string; account_code?: string | undefined }[],
  isUnfinished = false,
): Promise<string[]> {
  const wanted = [...new Set(lines.map((line) => line.account_id))]
  const found = await db
    .select({
      id: accounts.id,
      code: accounts.code,
      title: sql<string>`${accounts.code} || ' ' || ${accounts.name}`,
      isUsable: sql<boolean>`${accounts.isActive} and (${isUnfinished} or ${isLeaf})`,
    })
    .from(accounts)
    .where(inArray(accounts.id, wanted))
  const forbidden = found.find((account) => !account.isUsable)
  if (forbidden) {
    throw refuse(422, 'JOURNAL_ENTRY_ACCOUNT_FORBIDDEN', `科目“${forbidden.title}”已停用或有下级科目，请改选末级科目`)
  }
  if (found.length < wanted.length) throw refuse(422, 'JOURNAL_ENTRY_ACCOUNT_FORBIDDEN', '所选科目不存在，请重新选择')
  const codes = new Map(found.map(({ id, code }) => [id, code]))
  const divided = lines.find((line) => isDividedSince(line.account_code, codes.get(line.account_id) ?? ''))
  if (divided) {
    const message = `科目 ${divided.account_code} 已细分，请选择明细科目`
    throw refuse(422, 'JOURNAL_ENTRY_ACCOUNT_FORBIDDEN', message, { line: lines.indexOf(divided) })
  }
  return [...codes.values()]
}

/** Undefined when all numbers are taken. */
export async function nextCodeBelow(db: Db, parentCode: string): Promise<string | undefined> {
  const siblings = await db
    .select({ code: accounts.code })
    .from(accounts)
    .where(like(accounts.code, `${parentCode}.%`))
  const taken = new Set(siblings.map(({ code }) => code))
  const codes = Array.from({ length: 99 }, (_, index) => `${parentCode}.${String(index + 1).padStart(2, '0')}`)
  return codes.find((code) => !taken.has(code))
}

/**
 * Opens the next free account below another, which gives its type and side; the first one takes over what stands there.
 * Undefined when all numbers are taken.
 */
export async function openSubAccount(
  db: Db,
  workspaceId: string,
  parentCode: string,
  name: string,
): Promise<string | undefined> {
  await holdChart(db)
  const [parent] = await db.select().from(accounts).where(eq(accounts.code, parentCode)).for('update')
  if (!parent) return undefined
  const code = await nextCodeBelow(db, parentCode)
  if (!code) return undefined
  const { accountType, balanceDirection } = parent
  return (await insertAccount(db, { workspaceId, code, name, accountType, balanceDirection }, parent)).id
}
