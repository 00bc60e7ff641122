import { eq, like, or } from 'drizzle-orm'
import { AccountCodes, type ChartRole, isExpense, type PartRole, PartRoles } from '#domain/bookkeeping/chart-roles.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import { partsNamed } from './spoken/spoken-accounts.ts'
import { accounts, isLeaf } from './tables.ts'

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

/** 差旅费 is about 差旅, and so is 差旅交通费. */
const subjectOf = (name: string): string => name.replace(/费用?$/, '')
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

/** Any other part would be wrong: who reads 社会保险费, or a customer's name, must find nothing else there. */
const isByName = (role: ChartRole): boolean => isExpense(role) || role === 'receivables' || role === 'payables'

/**
 * The account of this company that plays the role: itself or, where it is divided, the one below it that has the role's
 * name, else one that fits what the document is `about`. Where only the name tells, the one for the rest comes next, and
 * after it none. Of others any will do that isn't kept for another role.
 */
async function findAccount(
  db: Db,
  role: AccountRole,
  about: string,
  { usual = { names: [], end: 0 }, last }: { usual?: ReturnType<typeof partsNamed>; last?: string | undefined } = {},
): Promise<{ top: Found; found?: Found }> {
  const { of, name } = isPart(role) ? PartRoles[role] : { of: role, name: undefined }
  const { top, leaves } = await branchOf(db, AccountCodes[of])
  const others = postedParts.filter((part) => part !== role && PartRoles[part].of === of)
  const free = leaves.filter((leaf) => !others.some((part) => PartRoles[part].name.test(leaf.name)))
  const found =
    leaves.find((leaf) => leaf.id === top.id || name?.test(leaf.name)) ??
    bestFor(about, free, usual) ??
    free.find((leaf) => leaf.id === last) ??
    (isByName(of) ? free.find((leaf) => leaf.name.includes('其他')) : (free[0] ?? leaves[0]))
  return { top, ...(found && { found }) }
}

/** For what is posted at once. */
export async function accountFor(db: Db, role: AccountRole, about = ''): Promise<Found> {
  const { top, found } = await findAccount(db, role, about)
  if (found) return found
  const wanted = isPart(role) ? '职工薪酬' : about
  const names = [...(wanted ? [`“${wanted}”`] : []), '“其他”'].join('或')
  throw refuse(409, 'ACCOUNT_UNDECIDED', `“${top.code} ${top.name}”下没有合适的明细科目，请先在科目管理中新增${names}`)
}

/**
 * For a draft: where no part fits, not even the one that was chosen `last`, it is the divided account itself, in whose
 * place somebody chooses before the draft is submitted.
 */
export async function draftAccountFor(db: Db, role: AccountRole, about: string, last?: string): Promise<Found> {
  const { top, found } = await findAccount(db, role, about, { usual: partsNamed(about), last })
  return found ?? top
}
