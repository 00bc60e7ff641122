import { asc, sql } from 'drizzle-orm'
import type { ExpenseCategory } from '#domain/expenses/api.ts'
import type { AccountRole } from '../bookkeeping/index.ts'
import { logAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { newId } from '../core/ids.ts'
import { expenseCategories } from './tables.ts'

const usual: readonly [name: string, displayName: string, account: AccountRole][] = [
  ['travel', '差旅费', 'administrativeExpenses'],
  ['local_transport', '交通费', 'administrativeExpenses'],
  ['entertainment', '业务招待费', 'administrativeExpenses'],
  ['office', '办公费', 'administrativeExpenses'],
  ['communication', '通讯费', 'administrativeExpenses'],
  ['meeting', '会议费', 'administrativeExpenses'],
  ['training', '培训费', 'administrativeExpenses'],
  ['vehicle', '车辆费', 'administrativeExpenses'],
  ['welfare', '职工福利费', 'administrativeExpenses'],
  ['delivery', '快递运输费', 'sellingExpenses'],
  ['promotion', '广告宣传费', 'sellingExpenses'],
  ['bank_charges', '手续费', 'financialExpenses'],
  ['other', '其他费用', 'administrativeExpenses'],
]

export const usualNames: readonly string[] = usual.map(([, displayName]) => displayName)

/** Gives the company the usual categories that it lacks. */
export async function addCategories(db: Db, workspaceId: string): Promise<number> {
  const rows = usual.map(([name, displayName, account], position) => ({
    workspaceId,
    id: newId(),
    name,
    displayName,
    account,
    position,
  }))
  const added = (await db.insert(expenseCategories).values(rows).onConflictDoNothing()).rowCount ?? 0
  if (added > 0) await logAct(db, { action: 'create', entityType: 'expense_category', affectedRows: added })
  return added
}

export const listCategories = (db: Db): Promise<ExpenseCategory[]> =>
  db
    .select({ id: expenseCategories.id, name: expenseCategories.name, display_name: expenseCategories.displayName })
    .from(expenseCategories)
    .orderBy(asc(expenseCategories.position), asc(expenseCategories.name))

/** Finds categories by name. People and models leave out the last sign: 差旅 is 差旅费. */
export async function categoryFinder(db: Db): Promise<(name: string | undefined) => ExpenseCategory | undefined> {
  const all = await listCategories(db)
  return (name) => {
    const wanted = name?.trim()
    return (
      all.find(({ display_name }) => display_name === wanted) ??
      all.find(({ display_name }) => display_name === `${wanted}费`)
    )
  }
}

export const categoryName = sql<string>`(select category.display_name from expense_categories category
  where category.workspace_id = expense_items.workspace_id and category.id = expense_items.category_id)`
