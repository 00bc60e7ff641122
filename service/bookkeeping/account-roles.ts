import { and, eq, like, or } from 'drizzle-orm'
import type { AccountQuestion, accountsApi } from '#domain/bookkeeping/api.ts'
import {
  AccountCodes,
  type ChartRole,
  isExpense,
  MoneyRoles,
  type PartRole,
  PartRoles,
} from '#domain/bookkeeping/chart-roles.ts'
import { subjectOf } from '#domain/bookkeeping/find-accounts.ts'
import { logAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import type { CallOf } from '../core/http/serve.ts'
import { refuse } from '../core/refusal.ts'
import { expenseRoleIn, partsNamed } from './spoken/booking.ts'
import { accountChoices, accounts, isLeaf } from './tables.ts'

/** What the service posts to by itself. */
const posted = [
  'cash',
  'bank',
  'receivables',
  'otherReceivables',
  'goods',
  'equityInvestments',
  'fixedAssets',
  'payables',
  'advancesReceived',
  'wages',
  'taxes',
  'otherPayables',
  'capital',
  'yearProfit',
  'retainedProfit',
  'revenue',
  'otherRevenue',
  'costOfSales',
  'sellingExpenses',
  'administrativeExpenses',
  'financialExpenses',
] as const satisfies ChartRole[]
const postedParts = [
  'outputTax',
  'inputTax',
  'withheldTax',
  'staffCosts',
  'salesStaffCosts',
  'staffWages',
  'staffInsurance',
  'staffHousingFund',
  'undistributedProfit',
] as const satisfies PartRole[]
export type AccountRole = (typeof posted)[number] | (typeof postedParts)[number]

export const ServiceAccounts: ReadonlySet<string> = new Set(posted.map((role) => AccountCodes[role]))

const isPart = (role: AccountRole): role is (typeof postedParts)[number] => role in PartRoles

interface Found {
  id: string
  code: string
  name: string
}

/** How far into the text the word reaches by which an account fits; 0 where none does. */
function fitOf(name: string, about: string): number {
  const [offered, wanted] = [subjectOf(name), subjectOf(about)]
  if (offered.length < 2 || wanted.length < 2) return 0
  if (name.includes(wanted)) return about.length
  return about.includes(offered) ? about.lastIndexOf(offered) + offered.length : 0
}

/** The last word says what a document is about: 办公室房租 is a rent. What it is called itself comes before usual names. */
function bestFor(about: string, free: readonly Found[], usual: ReturnType<typeof partsNamed>): Found | undefined {
  const byName = free.map((leaf) => ({ leaf, end: fitOf(leaf.name, about) }))
  const byUsualName = usual.names.flatMap((name) =>
    free.map((leaf) => ({ leaf, end: fitOf(leaf.name, name) && usual.end })),
  )
  return [...byName, ...byUsualName].filter(({ end }) => end > 0).sort((one, other) => other.end - one.end)[0]?.leaf
}

/** The account itself, with those that take postings below it where it is divided. */
async function branchOf(db: Db, code: string): Promise<{ top: Found; leaves: Found[] }> {
  const branch = await db
    .select({ id: accounts.id, code: accounts.code, name: accounts.name, isActive: accounts.isActive, isLeaf })
    .from(accounts)
    .where(or(eq(accounts.code, code), like(accounts.code, `${code}.%`)))
    .orderBy(accounts.code)
  const leaves = branch.filter((account) => account.isActive && account.isLeaf)
  const top = branch.find((account) => account.code === code)
  if (!top || leaves.length === 0) throw refuse(409, 'ACCOUNT_MISSING', `缺少科目 ${code}，请先在科目管理中创建或启用`)
  return { top, leaves }
}

/** Whose parts a company names after what they hold, so that one for the rest may stand among them. */
const hasRest = (role: ChartRole): boolean =>
  isExpense(role) || ['receivables', 'payables', 'otherReceivables', 'otherPayables'].includes(role)

/** Money lies where it lies, whatever that is called. */
const isMoney = (role: ChartRole): boolean => MoneyRoles.some((money) => money === role)

interface Answer {
  top: Found
  found?: Found
  /** Where it is divided, those that aren't kept for another role. */
  free: readonly Found[]
}

/**
 * The account of this company that plays the role: itself or, where it is divided, the one below it that has the role's
 * name, else one that fits what the document is `about`, else the one that was chosen `last`, else the one for the rest.
 * Any other would be a guess.
 */
export async function findAccount(
  db: Db,
  role: AccountRole,
  about: string,
  { usual = { names: [], end: 0 }, last }: { usual?: ReturnType<typeof partsNamed>; last?: string | undefined } = {},
): Promise<Answer> {
  const { of, name } = isPart(role) ? PartRoles[role] : { of: role, name: undefined }
  const { top, leaves } = await branchOf(db, AccountCodes[of])
  const others = postedParts.filter((part) => part !== role && PartRoles[part].of === of)
  const free = leaves.filter((leaf) => !others.some((part) => PartRoles[part].name.test(leaf.name)))
  const found =
    leaves.find((leaf) => leaf.id === top.id || name?.test(leaf.name)) ??
    bestFor(about, free, usual) ??
    free.find((leaf) => leaf.id === last) ??
    (hasRest(of) ? free.find((leaf) => leaf.name.includes('其他')) : undefined) ??
    (isMoney(of) && free.length === 1 ? free[0] : undefined)
  return { top, free, ...(found && { found }) }
}

/** The account of an expense, where a text names a usual one. */
export async function expenseNamed(db: Db, about: string): Promise<Found | undefined> {
  const role = expenseRoleIn(about)
  if (!role || !isExpense(role)) return undefined
  return (await findAccount(db, role, about, { usual: partsNamed(about) })).found
}

/** What people are asked for, where the name of the part alone doesn't say it. */
const partNames: Partial<Record<AccountRole, string>> = {
  staffCosts: '职工薪酬',
  salesStaffCosts: '职工薪酬',
  staffWages: '工资',
  staffInsurance: '代扣社保',
  staffHousingFund: '代扣公积金',
  outputTax: '销项税额',
  inputTax: '进项税额',
  undistributedProfit: '未分配利润',
}

/** For what is posted at once: where nothing tells the account, somebody is asked before, and their answer kept. */
export async function accountFor(db: Db, role: AccountRole, about = ''): Promise<Found> {
  const of = and(eq(accountChoices.role, role), eq(accountChoices.about, about))
  const [chosen] = await db.select().from(accountChoices).where(of)
  const { top, found, free } = await findAccount(db, role, about, { last: chosen?.accountId })
  if (found) return found
  const wanted = partNames[role] ?? about
  const question: AccountQuestion = { role, about, accounts: free.map(({ id, code, name }) => ({ id, code, name })) }
  const what = wanted ? `“${wanted}”记入` : '请选择'
  throw refuse(409, 'ACCOUNT_UNDECIDED', `${what}“${top.code} ${top.name}”下的哪个明细科目？请选择，或先新增相应科目`, {
    question,
  })
}

/** Keeps the answer, for all that is posted of the same kind. */
export async function chooseAccount(
  db: Db,
  workspaceId: string,
  { role, about, account_id: accountId }: CallOf<typeof accountsApi.choose>['body'],
): Promise<void> {
  const isAsked = [...posted, ...postedParts].some((known) => known === role)
  const { free } = isAsked ? await findAccount(db, role as AccountRole, about) : { free: [] }
  const account = free.find(({ id }) => id === accountId)
  if (!account) throw refuse(422, 'VALIDATION_ERROR', '所选科目已变动，请刷新后重新选择')
  await db
    .insert(accountChoices)
    .values({ workspaceId, role, about, accountId })
    .onConflictDoUpdate({
      target: [accountChoices.workspaceId, accountChoices.role, accountChoices.about],
      set: { accountId },
    })
  await logAct(db, {
    action: 'update',
    entityType: 'account',
    entityId: accountId,
    entityDescription: `${account.code} ${account.name}：用于${partNames[role as AccountRole] ?? (about || '自动记账')}`,
  })
}

/**
 * For a draft: where no part fits, not even the one that was chosen `last`, it is the divided account itself, in whose
 * place somebody chooses before the draft is submitted.
 */
export async function draftAccountFor(db: Db, role: AccountRole, about: string, last?: string): Promise<Found> {
  const { top, found } = await findAccount(db, role, about, { usual: partsNamed(about), last })
  return found ?? top
}
