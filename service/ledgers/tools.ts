/*
 * Gives the assistant its tools for account balances and account details, and gathers them with
 * the debt, report and custom ledger tools in one list. In the two defined here, asked turns a
 * sentence into input or declines it, and read fetches the amounts and returns them both as data
 * and as Chinese text. Before reading amounts, each compares the requested days with the beginning
 * of the books, so that unknown times are not reported as zero. Account names go through inFull on
 * both paths, so that short bank names are found too.
 */
import { eq } from 'drizzle-orm'
import { z } from 'zod'
import { AccountCodes, isExpense, plays } from '#domain/bookkeeping/chart-roles.ts'
import { DefaultChart } from '#domain/bookkeeping/default-chart.ts'
import { accountFinder } from '#domain/bookkeeping/find-accounts.ts'
import { tokensIn } from '#domain/bookkeeping/spoken/tokens.ts'
import { presetDateRange } from '#domain/date-presets.ts'
import { addDays } from '#domain/dates.ts'
import { Day, days } from '#domain/inputs.ts'
import { formatAmount, formatFigure } from '#domain/money.ts'
import { mayReadBooks } from '#domain/permissions.ts'
import { type AgentTool, type Said, tool } from '../agent/index.ts'
import { accounts } from '../bookkeeping/tables.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import { accountLedger } from './account-ledger.ts'
import { accountBalances } from './balances.ts'
import { beginOfBooks } from './begin.ts'
import { proposeCustomLedger } from './custom/tool.ts'
import { queryDebts } from './debt-tool.ts'
import { reportTools } from './report-tools.ts'

/**
 * Limits the lines of a balance answer and is the page size of account details.
 */
const shown = 30

/** As sentences name them; the longest first. */
const accountNames = new RegExp(
  DefaultChart.map(({ name }) => name)
    .sort((one, other) => other.length - one.length)
    .join('|'),
)

const usualNames = /[工农中建交招]行|银行|存款|现金|应收|应付|税|工资|库存/
/**
 * Built from the source above so that the two stay in step. The group is needed: without it ^ and
 * $ would bind only to the first and last alternatives.
 */
const onlyUsualName = new RegExp(`^(?:${usualNames.source})$`)
const shortBanks = { 工: '工商', 农: '农业', 中: '中国', 建: '建设', 交: '交通', 招: '招商' }
/**
 * Turns 招行一般户 into 招商银行一般户. Only a short name at the very start is replaced.
 */
const inFull = (name: string): string =>
  name.replace(/^([工农中建交招])行/, (_, sign: keyof typeof shortBanks) => `${shortBanks[sign]}银行`)

/**
 * Takes 1002 or 1002.01 whole. The checks on both sides keep it from cutting four digits out of a
 * longer number or out of an amount such as 1234.5.
 */
const accountCode = /(?<![\d.])\d{4}(?:\.\d{2,3})*(?![\d.])/

/** By its code, as the standard calls it, or by the company's own name for it: "工商银行基本户余额". */
function accountIn(sentence: Said['sentence'], isNamed: boolean): string | undefined {
  // Only a last resort: an account named in the sentence goes before it.
  const inBooks = sentence.has(/账上/) ? AccountCodes.bank : undefined
  if (sentence.has(/银行账[户号]|^(?:我们|公司)?还[有剩]多少钱/)) return AccountCodes.bank
  const found = sentence.take(accountNames) ?? (isNamed ? sentence.take(accountCode) : undefined)
  // Free text is accepted as an account name only if isNamed is set and no leftover word is merely
  // a usual one such as 银行. Otherwise any word could pass for an account.
  if (found || !isNamed || sentence.left.some((name) => onlyUsualName.test(name)))
    return found ?? sentence.take(usualNames) ?? inBooks
  return sentence.name() ?? inBooks
}

/** Those that nothing was booked on. */
async function emptyOf(db: Db, isMeant: (code: string, name: string) => boolean, moved: ReadonlySet<string>) {
  const chart = await db
    .select({ code: accounts.code, name: accounts.name, direction: accounts.balanceDirection })
    .from(accounts)
    .where(eq(accounts.isActive, true))
  // Codes already in moved are left out, so that joining the two lists shows no account twice.
  return chart
    .filter(({ code, name }) => isMeant(code, name) && !moved.has(code))
    .map(({ code, name, direction }) => ({
      account_code: code,
      account_name: name,
      balance_direction: direction,
      balance: '0',
    }))
}

const queryAccounts = tool({
  name: 'accounts.query',
  title: '查询科目余额',
  description:
    '按编码或名称查询会计科目（含其下级科目）在某一天（不给 date 时为当前）的余额；不给 search 时返回全部有余额的科目',
  permission: ['accounts:view', 'entries:view'],
  isBasic: true,
  risk: 'read',
  input: z.object({ search: z.string().max(50).optional(), date: Day.optional() }),
  asked: ({ sentence }) => {
    const isMeant = sentence.has(/科目余额表?|余额|结余|科目/)
    // A balance belongs to one day, so only the end of the range is passed on.
    const { start_date: from, end_date: date } = sentence.days()
    // The word 余额 is what allows the company's own names and bare codes. Without a balance or
    // account word, a sentence is taken only if it names an account and its range is a single day
    // or absent.
    const search = accountIn(sentence, /余额/.test(sentence.text))
    // What an account has moved in a month stands in its details.
    return (isMeant || (search && from === date)) && { input: { search, date } }
  },
  read: async ({ db, input }) => {
    const search = input.search?.trim() ?? ''
    // Code and name are matched as one string, so either will do. An empty search is contained in
    // every string and so matches all accounts.
    const isMeant = (code: string, name: string) =>
      [search, inFull(search)].some((wanted) => `${code} ${name}`.includes(wanted))
    // With books from 2026-11-01, a question about 2026-10-31 is answered and one about 2026-10-30
    // is not.
    const begin = await beginOfBooks(db)
    // What the old books held at their end is known.
    if (begin && input.date && addDays(input.date, 1) < begin.day)
      return { data: { accounts: [] }, text: `账簿从 ${begin.day} 开始，没有 ${input.date} 的余额。` }
    const currency = await bookCurrencyOf(db)
    const moved = (await accountBalances(db, { end: input.date })).filter(({ account_code, account_name }) =>
      isMeant(account_code, account_name),
    )
    // Looked up only for a search; a general list would otherwise fill with accounts that hold
    // nothing.
    const empty = search ? await emptyOf(db, isMeant, new Set(moved.map(({ account_code }) => account_code))) : []
    if (search && moved.length + empty.length === 0) {
      return { data: { accounts: [] }, text: `没有名为“${search}”的科目。` }
    }
    // A bank account is there even while it is empty.
    const shownEmpty = empty.filter(({ account_code: code }) => moved.length === 0 || plays({ code }, 'bank'))
    // By now, empty accounts other than banks remain only if nothing with a balance matched.
    // Sorting by code puts the empty ones in their place among the rest.
    const balances = [...moved, ...shownEmpty]
      .sort((one, other) => one.account_code.localeCompare(other.account_code))
      .map(({ account_code, account_name, balance, balance_direction }) => ({
        code: account_code,
        name: account_name,
        side: balance_direction === 'debit' ? '借' : '贷',
        balance: formatAmount(balance, currency),
      }))
    // Only the text is cut. With 42 accounts it has 30 lines and a note giving the total, while
    // data keeps all 42.
    const lines = balances
      .slice(0, shown)
      .map(({ code, name, side, balance }) => `- ${code} ${name}：${side} ${balance}`)
    const more = balances.length > shown ? `\n共 ${balances.length} 个科目，以上是前 ${shown} 个。` : ''
    // The + binds before ||, so the fallback sentence appears only when there are no lines at all.
    const text = lines.join('\n') + more || '没有符合条件且有余额的科目。'
    return { data: { accounts: balances, ...(lines.length === 0 && { note: text }) }, text }
  },
})

const queryAccountDetail = tool({
  name: 'ledger.query_account_detail',
  title: '查询科目明细账',
  description: '查询一个科目在一段日期内的期初、发生额、期末和逐笔明细；不给日期时为最近一个月',
  permission: mayReadBooks,
  isBasic: true,
  risk: 'read',
  input: days({
    account: z.string().trim().min(1).max(100).describe('科目编码、名称或 ID'),
    page: z.number().int().min(1).default(1),
  }),
  asked: ({ sentence }) => {
    const range = sentence.days()
    // 流水 does not count when 银行 or 匹配 comes before it or 匹配 after it, so sentences about matching
    // bank records are not taken for account details.
    const isMeant = sentence.has(/明细账?|流水账|(?<!(?:银行|匹配).*)流水(?!.*匹配)/)
    // A span of several days asks for movements even without the word 明细, unless 余额 is mentioned.
    // This complements the single day that accounts.query accepts.
    const hasMoved = !/余额/.test(sentence.text) && range.start_date !== range.end_date
    if (!isMeant && !hasMoved) return undefined
    const account =
      sentence.take(accountCode) ??
      sentence.take(accountNames) ??
      sentence.take(expenseIn(sentence.text)) ??
      (isMeant && sentence.rest())
    // Free text serves as the account only when details were plainly meant; without any account
    // the tool declines.
    return account && { input: { account, ...range } }
  },
  read: async ({ db, input, now }) => {
    const recent = presetDateRange('last_month', await companyDay(db, now))
    // Each missing end is filled separately, so a start given alone runs to the end of the recent
    // range.
    const { account: wanted, page, start_date = recent.startDate, end_date = recent.endDate } = input
    const { id } = await accountNamed(db, wanted)
    const range = { start: start_date, end: end_date }
    const begin = await beginOfBooks(db)
    // Only a range that lies wholly before the books stops here. One that begins earlier and
    // reaches into them goes on, and may get a warning in the text.
    if (begin && end_date < begin.day) {
      const text = `账簿从 ${begin.day} 开始，${start_date} 至 ${end_date} 没有账目。`
      return { data: { start_date, end_date, entries: [] }, text }
    }
    const ledger = await accountLedger(db, id, { ...range, page, pageSize: shown })
    const { account, summary, entries, pagination } = ledger
    const side = summary.balance_direction === 'debit' ? '借' : '贷'
    const lines = entries.map((line) => {
      // Any debit other than zero decides the side, so a negative debit stays a debit; only a zero
      // debit leads to the credit amount.
      const [booked, amount] = Number(line.debit_amount) ? ['借', line.debit_amount] : ['贷', line.credit_amount]
      const text = [line.entry_date, line.entry_number, line.description].join(' ')
      return `- ${text}：${booked} ${formatFigure(amount)}，余额 ${formatFigure(line.balance)}`
    })
    // The warning needs old books, for only then can earlier movements be missing from the sums.
    const text = [
      ...(begin?.hasOldBooks && start_date < begin.day ? [`账簿从 ${begin.day} 开始，此前的发生额不在其中。`] : []),
      `${account.code} ${account.name}，${start_date} 至 ${end_date}（余额方向：${side}）`,
      `期初 ${formatFigure(summary.opening_balance)}，借方 ${formatFigure(summary.total_debit)}，贷方 ${formatFigure(summary.total_credit)}，期末 ${formatFigure(summary.closing_balance)}`,
      ...(lines.length > 0 ? lines : ['这段日期内没有已过账的明细。']),
      ...(pagination.total_pages > 1
        ? [`共 ${pagination.total} 笔，以上是第 ${pagination.page} 页，共 ${pagination.total_pages} 页。`]
        : []),
    ]
    return { data: { ...ledger, start_date, end_date }, text: text.join('\n') }
  },
})

/** "差旅费" in "差旅费今年一共多少" */
const expenseIn = (text: string): RegExp => {
  const expense = tokensIn(text).find(({ purpose }) => purpose?.paid && isExpense(purpose.paid))
  // With no expense in the sentence the pattern matches nothing but an empty text, so take finds
  // no account and the caller tries its next choice.
  return expense ? new RegExp(`${expense.text}(?:费用?)?`) : /$^/
}

/** By its id, or the only one that its code, name or a usual word fits best, apart from those below it. */
async function accountNamed(db: Db, wanted: string): Promise<{ id: string }> {
  // The order by code matters below: a parent such as 1002 comes before 1002.01 and so is the
  // first one found.
  const chart = await db
    .select({ id: accounts.id, code: accounts.code, name: accounts.name })
    .from(accounts)
    .orderBy(accounts.code)
  const fits = accountFinder(inFull(wanted))
  const fitOf = (account: { id: string; code: string; name: string }) => (account.id === wanted ? 5 : fits(account))
  const best = Math.max(...chart.map(fitOf))
  // Requiring a fit above zero keeps a chart where nothing fits from returning every account as
  // equally good.
  const found = chart.filter((account) => best > 0 && fitOf(account) === best)
  const [account, ...others] = found
  if (!account) throw refuse(404, 'ACCOUNT_UNKNOWN', `没有名为“${wanted}”的科目，请给出科目编码`)
  // Passes when there is a single match, or when all the others lie below the first. The dot keeps
  // 1002 from claiming a code like 10021. Two siblings such as 1121 and 1122 fail and lead to the
  // question back.
  if (others.every(({ code }) => code.startsWith(`${account.code}.`))) return account
  // At most five candidates are named, to keep the question short.
  const named = found.slice(0, 5).map(({ code, name }) => `${code} ${name}`)
  throw refuse(422, 'ACCOUNT_AMBIGUOUS', `“${wanted}”可能是 ${named.join('、')}，请给出科目编码`)
}

export const ledgerTools: AgentTool[] = [
  queryDebts,
  queryAccounts,
  queryAccountDetail,
  ...reportTools,
  proposeCustomLedger,
]
