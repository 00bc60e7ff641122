/*
 * Keeps the usual expense categories and finds a company's own ones. The list at the top serves
 * twice: `addCategories` writes it into the company's table, and `usualNameFor` guesses a
 * category's name from the words for what was bought. Lookups by name go by the rows in the table,
 * not by that list.
 */
import { asc, sql } from 'drizzle-orm'
import type { ExpenseCategory } from '#domain/expenses/api.ts'
import type { AccountRole } from '../bookkeeping/index.ts'
import { logAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { newId } from '../core/ids.ts'
import { expenseCategories } from './tables.ts'

/** With the words by which people tell what they have bought. The first that fits counts. */
const usual: readonly [name: string, displayName: string, account: AccountRole, words: RegExp][] = [
  ['travel', '差旅费', 'administrativeExpenses', /差旅|出差|高铁|火车|动车|机票|航班|酒店|住宿/],
  ['local_transport', '交通费', 'administrativeExpenses', /交通|打车|出租车|网约车|地铁|公交/],
  ['entertainment', '业务招待费', 'administrativeExpenses', /招待|请客|宴请/],
  ['office', '办公费', 'administrativeExpenses', /办公|文具|打印|复印/],
  ['communication', '通讯费', 'administrativeExpenses', /通讯|话费|宽带|流量费/],
  ['meeting', '会议费', 'administrativeExpenses', /会议|会务/],
  ['training', '培训费', 'administrativeExpenses', /培训/],
  ['vehicle', '车辆费', 'administrativeExpenses', /车辆|加油|停车|过路|高速|洗车/],
  ['welfare', '职工福利费', 'administrativeExpenses', /福利|体检|团建/],
  ['delivery', '快递运输费', 'sellingExpenses', /快递|运费|物流|运输/],
  ['promotion', '广告宣传费', 'sellingExpenses', /广告|宣传|推广/],
  ['bank_charges', '手续费', 'financialExpenses', /手续费/],
  ['other', '其他费用', 'administrativeExpenses', /其他/],
]

export const usualNames: readonly string[] = usual.map(([, displayName]) => displayName)
/**
 * The order of the list decides between several fits: 高铁站停车 holds words of both travel and
 * vehicle, and becomes 差旅费 because travel stands first. Undefined if no words fit.
 */
export const usualNameFor = (bought: string): string | undefined =>
  usual.find(([, , , words]) => words.test(bought))?.[1]

/** Gives the company the usual categories that it lacks. */
export async function addCategories(db: Db, workspaceId: string): Promise<number> {
  // The place in the list becomes the position by which categories are sorted, from 0 for travel
  // to 12 for other.
  const rows = usual.map(([name, displayName, account], position) => ({
    workspaceId,
    id: newId(),
    name,
    displayName,
    account,
    position,
  }))
  // Rows that clash with existing ones are passed over and not counted, so this can be run again
  // for a company that has some of them already.
  const added = (await db.insert(expenseCategories).values(rows).onConflictDoNothing()).rowCount ?? 0
  // A run that adds nothing leaves no entry in the log.
  if (added > 0) await logAct(db, { action: 'create', entityType: 'expense_category', affectedRows: added })
  return added
}

/**
 * The name settles the order where positions are equal.
 */
export const listCategories = (db: Db): Promise<ExpenseCategory[]> =>
  db
    .select({ id: expenseCategories.id, name: expenseCategories.name, display_name: expenseCategories.displayName })
    .from(expenseCategories)
    .orderBy(asc(expenseCategories.position), asc(expenseCategories.name))

/** Finds categories by name. People and models leave out the last sign: 差旅 is 差旅费. */
export async function categoryFinder(db: Db): Promise<(name: string | undefined) => ExpenseCategory | undefined> {
  // Read once for all the names that the finder is asked for. Categories added later are seen only
  // by a new finder.
  const all = await listCategories(db)
  return (name) => {
    // The exact name goes first, so that a category called 差旅 would win over 差旅费. Only then is 费
    // added; if that finds nothing either, the answer is undefined.
    const wanted = name?.trim()
    return (
      all.find(({ display_name }) => display_name === wanted) ??
      all.find(({ display_name }) => display_name === `${wanted}费`)
    )
  }
}

/**
 * Refers to `expense_items` by name, so it works only within a query that reads that table. It
 * gives null for an item without a category.
 */
export const categoryName = sql<string>`(select category.display_name from expense_categories category
  where category.workspace_id = expense_items.workspace_id and category.id = expense_items.category_id)`
