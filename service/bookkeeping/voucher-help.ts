/*
 * Helps while a voucher is being typed: it suggests the accounts posted to most, and compares the
 * typed lines with a few tax rules. For the rules, account ids become account codes, the codes
 * decide which roles a line plays, and the sums by role and side are what each rule looks at.
 * Neither function writes anything, and where there is nothing to say both answer with empty lists
 * instead of an error.
 */
import { inArray, sql } from 'drizzle-orm'
import type { z } from 'zod'
import type { BookkeepingDefaults, journalEntriesApi, TaxComplianceWarning } from '#domain/bookkeeping/api.ts'
import { type ChartRole, plays } from '#domain/bookkeeping/chart-roles.ts'
import { addDays } from '#domain/dates.ts'
import { learningChoicesOf } from '#domain/learning/choices.ts'
import { type Cents, parseAmount } from '#domain/money.ts'
import { companyDay } from '../core/companies/company-day.ts'
import { companyJurisdiction } from '../core/companies/jurisdiction.ts'
import type { Db } from '../core/database/database.ts'
import { isId } from '../core/ids.ts'
import { workspaces } from '../core/tables.ts'
import { accounts } from './tables.ts'

const recentDays = 90
const mostUsed = 10

/** The accounts that the company has posted to most often lately, unless it doesn't want to be learnt from. */
export async function usualAccounts(db: Db, now: Date): Promise<BookkeepingDefaults> {
  // There is no filter here: the first row is taken as the company, so db has to be narrowed to
  // one company by the caller.
  const [company] = await db.select({ settings: workspaces.settings }).from(workspaces)
  if (!company || !learningChoicesOf(company.settings).enabled) return { accounts: [], explanation: '' }
  // On 2026-12-23 this gives 2026-09-24, and that day itself still counts.
  const since = addDays(await companyDay(db, now), -recentDays)
  // The ledgers' daily sums know how many lines were posted, so no voucher has to be read.
  const { rows } = await db.execute<{ accountCode: string }>(sql`
    select account.code as "accountCode" from account_day_sums moved
    join accounts account on account.id = moved.account_id
    where moved.day >= ${since}
    group by account.id, account.code having sum(moved.lines) > 0
    order by sum(moved.lines) desc, account.code limit ${mostUsed}`)
  return { accounts: rows, explanation: rows.length > 0 ? '根据近三个月已过账凭证的使用频率推荐' : '' }
}

type Typed = z.output<NonNullable<typeof journalEntriesApi.checkTax.body>>

/**
 * Each function adds up one side over the accounts that play at least one of the given roles.
 */
interface Moved {
  debit: (...roles: ChartRole[]) => Cents
  credit: (...roles: ChartRole[]) => Cents
}

/**
 * In cents, so 1000.00. The comparison is strict: exactly 1000.00 gives no warning.
 */
const cashLimit = 100_000n

/** Only what holds for every company on the mainland. */
const rules: (TaxComplianceWarning & { applies: (moved: Moved) => boolean })[] = [
  {
    type: 'warning',
    code: 'CASH_ABOVE_LIMIT',
    message: '单笔现金支出超过1000元结算起点：除工资、差旅费、向个人收购等情形外，应通过银行转账支付。',
    // 5000 from cash for a machine warns. The same 5000 debited to the bank doesn't, as money was
    // only moved.
    applies: ({ debit, credit }) => credit('cash') > cashLimit && debit('bank', 'otherReceivables', 'wages') === 0n,
  },
  {
    type: 'warning',
    code: 'DIVIDEND_WITHHOLDING',
    message: '向个人股东分配利润须代扣代缴20%个人所得税，并于次月15日前申报。',
    // Matches both steps: declaring (retained profit to profit payable) and paying out (profit
    // payable to cash or bank).
    applies: ({ debit, credit }) =>
      debit('retainedProfit', 'profitPayable') > 0n && credit('profitPayable', 'cash', 'bank') > 0n,
  },
  {
    type: 'info',
    code: 'REVENUE_WITHOUT_VAT',
    message: '本凭证确认了收入但没有应交税费：如不属于免税或不征税收入，请补充增值税分录。',
    applies: ({ credit }) => credit('revenue', 'otherRevenue') > 0n && credit('taxes') === 0n,
  },
  {
    type: 'info',
    code: 'FINES_NOT_DEDUCTIBLE',
    message: '营业外支出中的税收滞纳金、行政罚款和非公益性捐赠不得在企业所得税前扣除，汇算清缴时需纳税调增。',
    applies: ({ debit }) => debit('nonOperatingExpenses') > 0n,
  },
]

export async function taxWarnings(db: Db, { lines }: Typed): Promise<TaxComplianceWarning[]> {
  // A line still being typed may have no account yet. Its text must not reach the query as an id.
  const ids = lines.map((line) => line.account_id).filter(isId)
  if (ids.length === 0) return []
  if ((await companyJurisdiction(db)) !== 'CN') return []
  const found = await db
    .select({ id: accounts.id, code: accounts.code })
    .from(accounts)
    .where(inArray(accounts.id, ids))
  const used = new Map(found.map((account) => [account.id, account]))
  const sum =
    (side: 'debit_amount' | 'credit_amount') =>
    (...roles: ChartRole[]): Cents =>
      lines.reduce((total, line) => {
        // Lines whose account wasn't found add nothing, and an amount that can't be read counts as
        // zero, so unfinished input never fails here.
        const account = used.get(line.account_id)
        return account && plays(account, ...roles) ? total + (parseAmount(String(line[side])) ?? 0n) : total
      }, 0n)
  const moved = { debit: sum('debit_amount'), credit: sum('credit_amount') }
  // Warnings keep the order of the rules, and the applies function is left out of the answer.
  return rules.filter(({ applies }) => applies(moved)).map(({ type, code, message }) => ({ type, code, message }))
}
