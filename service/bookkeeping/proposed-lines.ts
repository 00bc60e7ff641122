import { and, eq, inArray, or, sql } from 'drizzle-orm'
import { z } from 'zod'
import { ExpenseRoles, plays } from '#domain/bookkeeping/chart-roles.ts'
import { Amount, ChosenId } from '#domain/bookkeeping/inputs.ts'
import { parseAmount, toDecimal } from '#domain/money.ts'
import { oneLine } from '#domain/text.ts'
import type { Db } from '../core/database/database.ts'
import { announce } from '../core/events.ts'
import { refuse } from '../core/refusal.ts'
import type { Draft } from './drafts.ts'
import { moneyNamed } from './events.ts'
import { accounts, isLeaf } from './tables.ts'

/** Models write amounts as text or as numbers; only the text is exact. */
const Money = z.preprocess((value) => (typeof value === 'number' ? String(value) : (value ?? '')), Amount)

/** Within a plan it stands between what else is confirmed. */
export const Summary = z.string().overwrite(oneLine).max(500).nullish()

export const ProposedLine = z.object({
  accountId: z.string().nullish().describe('科目 id；没有时给 accountCode'),
  accountCode: z.string().nullish(),
  accountName: z.string().nullish(),
  debitAmount: Money,
  creditAmount: Money,
  description: Summary,
})

interface Known {
  id: string
  code: string
  name: string
  /** Postings go only there. */
  isLeaf: boolean
  /** It holds money in another currency than that of the books, in which the amounts are. */
  isForeign: boolean
}

/** Of an account that is divided and whose part nobody has named, those that it could be. */
interface Chosen extends Known {
  choices?: string[]
}

/** `business` is what the voucher is about. */
export function lineOf(
  line: z.output<typeof ProposedLine>,
  known: readonly Known[],
  business: string,
): Draft['lines'][number] {
  const { accountId, accountCode, accountName, description } = line
  const account =
    known.find(({ id }) => id === accountId) ?? known.find(({ code }) => code === (accountCode ?? accountId))
  if (!account) {
    const name = accountCode ?? accountName ?? accountId ?? ''
    throw refuse(422, 'ACCOUNT_NOT_FOUND', `没有科目 ${name}，请先在科目管理中创建或改用其他科目`)
  }
  const said = [description, business].join(' ')
  const found: Chosen = account.isLeaf ? account : leafOf(account, known, accountName ?? '', said)
  const { id, code, name, choices } = found.isForeign
    ? unlessNamed(found, known, `${accountName ?? ''} ${said}`)
    : found
  return {
    account_id: id,
    account_code: code,
    account_name: name,
    debit: plain(line.debitAmount),
    credit: plain(line.creditAmount),
    ...(description && { description }),
    ...(choices && { choices }),
  }
}

/** No money of the books goes to such an account before somebody has said that it is meant. */
function unlessNamed(account: Chosen, known: readonly Known[], words: string): Chosen {
  if (isNamed(account, words) || words.includes(account.name) || likeness(bankOf(account), words) >= aWord)
    return account
  const others = known.filter(({ code, isLeaf }) => isLeaf && plays({ code }, 'bank') && code !== account.code)
  return { ...account, choices: [...others, account].slice(0, mostNamed).map(inFull) }
}

const inFull = ({ code, name }: Known): string => `${code} ${name}`

const plain = (amount: string) => toDecimal(parseAmount(amount) ?? 0n)

const mostNamed = 8

/** Of an account that is divided, the part that is meant by its name or by the business; else the person chooses. */
function leafOf(parent: Known, known: readonly Known[], name: string, business: string): Chosen {
  const leaves = known.filter(({ code, isLeaf }) => isLeaf && code.startsWith(`${parent.code}.`))
  const isMoney = plays(parent, 'cash', 'bank')
  const found = isMoney ? tillOf(leaves, `${name} ${business}`) : partOf(leaves, name, business)
  return found ?? { ...parent, choices: leaves.slice(0, mostNamed).map(inFull) }
}

/**
 * A single sign in common says nothing: 员工 travel on no 工资. A name that was given comes before the business: an
 * office's rent is no 办公费. What several names share, such as 所得税, doesn't tell which tax was paid; of expenses the
 * first will do, and the one for the rest where none fits.
 */
function partOf(leaves: readonly Known[], name: string, business: string): Known | undefined {
  const coded = leaves.find(({ code }) => name.includes(code))
  if (coded) return coded
  const isForStaff = socialInsurance.test(`${name} ${business}`)
  const scores = leaves
    .filter((leaf) => isForStaff || !socialInsurance.test(leaf.name))
    .map((leaf) => {
      const [named, own] = [name, business].map((text) => likeness(leaf.name, text)) as [number, number]
      const fit = likeness(leaf.name, `${name} ${business}`)
      return { leaf, fit, named: named < aWord ? 0 : named, both: fit + own }
    })
    .filter(({ fit }) => fit >= aWord)
    .sort((one, other) => other.named - one.named || other.both - one.both)
  const [best, next] = scores
  const isExpense = leaves.some((leaf) => plays(leaf, ...ExpenseRoles))
  if (isExpense) return best?.leaf ?? leaves.find((leaf) => leaf.name.includes('其他'))
  return best && (!next || best.named > next.named || best.both > next.both) ? best.leaf : undefined
}

/** A car's insurance is none of these. */
const socialInsurance = /社会?保|公积金/

const bankOf = ({ name }: Known) => name.replace(/^中国(?=工商|农业|建设)|银行|存款|账户/g, '')

/** By its code, or as people shorten it: "工行". */
const isNamed = (till: Known, words: string): boolean =>
  words.includes(till.code) || (/银行/.test(till.name) && words.includes(`${bankOf(till)[0]}行`))

/** Or by what tells its name from the others. */
function tillOf(leaves: readonly Known[], business: string): Known | undefined {
  if (leaves.length === 1) return leaves[0]
  const scores = leaves.map((leaf) => ({
    leaf,
    score: isNamed(leaf, business) ? Number.POSITIVE_INFINITY : likeness(bankOf(leaf), business),
  }))
  const [best, next] = scores.sort((one, other) => other.score - one.score)
  return best && best.score >= aWord && best.score !== next?.score ? best.leaf : undefined
}

const aWord = 10
/** "支付房租" is nearer to 租赁费 than to 办公费: two signs in a row count more than one. */
function likeness(name: string, business: string): number {
  const signs = [...name.replace(/费用|[费款的和（）()]/g, '')]
  const pairs = signs.slice(1).map((sign, place) => `${signs[place]}${sign}`)
  const shared = (parts: string[]) => parts.filter((part) => business.includes(part)).length
  return aWord * shared(pairs) + shared(signs)
}

export async function accountsNamed(db: Db, lines: z.output<typeof ProposedLine>[]): Promise<Known[]> {
  const names = [...new Set(lines.flatMap(({ accountId, accountCode }) => [accountId ?? [], accountCode ?? []].flat()))]
  const ids = names.filter((name) => ChosenId.safeParse(name).success)
  const found = await db
    .select({ id: accounts.id, code: accounts.code, name: accounts.name, isLeaf })
    .from(accounts)
    .where(
      or(
        inArray(accounts.id, ids),
        inArray(accounts.code, names),
        and(
          eq(accounts.isActive, true),
          sql`${accounts.code} like any(${sql.param(names.map((name) => `${name}.%`))}::text[])`,
        ),
      ),
    )
    .orderBy(accounts.code)
  const accountIds = found.filter((account) => plays(account, 'bank')).map(({ id }) => id)
  const foreign = new Set<string>()
  await announce(db, moneyNamed, { accountIds, foreign })
  return found.map((account) => ({ ...account, isForeign: foreign.has(account.id) }))
}
