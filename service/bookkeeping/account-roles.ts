import { and, asc, desc, eq, like, or, sql } from 'drizzle-orm'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import { accounts, isLeaf } from './tables.ts'

/** What the service posts to by itself, by its code in the default chart. */
const codes = {
  cash: '1001',
  bank: '1002',
  receivables: '1122',
  otherReceivables: '1221',
  goods: '1405',
  equityInvestments: '1511',
  fixedAssets: '1601',
  payables: '2202',
  advancesReceived: '2203',
  wages: '2211',
  taxes: '2221',
  withheldTax: '2221',
  otherPayables: '2241',
  capital: '3001',
  yearProfit: '3103',
  retainedProfit: '3104',
  revenue: '5001',
  otherRevenue: '5051',
  costOfSales: '5401',
  sellingExpenses: '5601',
  administrativeExpenses: '5602',
  staffCosts: '5602',
  financialExpenses: '5603',
} as const
export type AccountRole = keyof typeof codes

export const incomeTaxOfPeople = '个人所得税'
/** How the one that is meant is called, where there are several below it. No other role takes it if there is another. */
const names: Partial<Record<AccountRole, string>> = {
  retainedProfit: '未分配利润$',
  withheldTax: `${incomeTaxOfPeople}$`,
  staffCosts: '薪酬|工资',
}
const namedForOthers = (role: AccountRole): string[] =>
  Object.entries(names).flatMap(([other, name]) =>
    other !== role && codes[other as AccountRole] === codes[role] ? name : [],
  )

export const ServiceAccounts: ReadonlySet<string> = new Set(Object.values(codes))

/**
 * The account of this company that plays the role: itself, or an active one below it that takes postings, the first
 * unless one has the role's name. Where a `part` of it is wanted, such as travel, that one's account comes before the
 * one for the rest.
 */
export async function accountFor(
  db: Db,
  role: AccountRole,
  part?: string,
): Promise<{ id: string; code: string; name: string }> {
  const code = codes[role]
  const [account] = await db
    .select({ id: accounts.id, code: accounts.code, name: accounts.name })
    .from(accounts)
    .where(and(or(eq(accounts.code, code), like(accounts.code, `${code}.%`)), eq(accounts.isActive, true), isLeaf))
    .orderBy(
      desc(sql`${accounts.name} ~ ${part ?? names[role] ?? ''}`),
      ...(part ? [desc(like(accounts.name, '%其他%'))] : []),
      asc(sql`${accounts.name} ~ any(${sql.param(namedForOthers(role))}::text[])`),
      asc(accounts.code),
    )
    .limit(1)
  if (!account) throw refuse(409, 'ACCOUNT_MISSING', `缺少科目 ${code}，请先在科目管理中创建或启用`)
  return account
}
