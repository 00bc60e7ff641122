import type { RevenueStatus } from '#domain/dashboard/api.ts'
import { addMonths, type Day, firstOfMonth, formatDateValue, monthOf } from '#domain/dates.ts'
import { type Cents, formatAmount, toCents, toDecimal } from '#domain/money.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { notFound } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import { filingDayIn } from '../tax/index.ts'
import { everyTwelveMonths, salesOfTwelveMonths } from './figures.ts'

/** Whoever sells more in twelve months has to register as a general taxpayer. */
const limit = toCents('5000000')
const nearby = toCents('4000000')

const bandOf = (sales: Cents): 'safe' | 'approaching' | 'exceeded' => {
  if (sales > limit) return 'exceeded'
  return sales >= nearby ? 'approaching' : 'safe'
}

type Company = typeof workspaces.$inferSelect

/** Natural persons don't register, whatever they sell. */
const isConcerned = ({ jurisdictionProfile, taxpayerType, entityType }: Company): boolean =>
  jurisdictionProfile.jurisdiction === 'CN' && taxpayerType === 'small_scale' && entityType !== 'freelancer'

export async function companyOf(db: Db): Promise<Company> {
  const [company] = await db.select().from(workspaces)
  if (!company) throw notFound('工作区')
  return company
}

async function monthOfPassing(db: Db, today: Day): Promise<string> {
  let month = firstOfMonth(today)
  for (let tries = 0; tries < 12; tries++) {
    const before = addMonths(month, -1)
    if ((await salesOfTwelveMonths(db, before)) <= limit) break
    month = before
  }
  return monthOf(month)
}

/**
 * Undefined for companies that the limit doesn't concern. Whoever has passed it once has to register, whatever becomes of
 * its sales: the law counts from the month in which it was passed.
 */
export async function salesStanding(db: Db, company: Company, today: Day) {
  if (!isConcerned(company)) return undefined
  const passed = (await everyTwelveMonths(db, today)).find(({ sales }) => sales > limit)
  if (passed) return { sales: passed.sales, status: 'exceeded' as const, passedIn: passed.month }
  // Invoices that aren't in the books yet count as well.
  const sales = await salesOfTwelveMonths(db, today)
  const status = bandOf(sales)
  return { sales, status, passedIn: status === 'exceeded' ? await monthOfPassing(db, today) : monthOf(today) }
}
type Standing = NonNullable<Awaited<ReturnType<typeof salesStanding>>>

async function adviceFor(db: Db, { sales, status, passedIn }: Standing, today: Day): Promise<string> {
  if (status !== 'exceeded')
    return `距500万元还有 ${formatAmount(limit - sales)}，超过后须登记为一般纳税人，请提前安排。`
  const lastDay = await filingDayIn(db, monthOf(addMonths(`${passedIn}-01`, 1)))
  const day = formatDateValue(lastDay, 'yyyy年M月d日')
  return lastDay < today
    ? `应在${day}前办理一般纳税人登记，期限已过，请立即办理。`
    : `请在${day}前办理一般纳税人登记，自超标当期1日起生效。`
}

const putOffFor = 7 * 86_400_000

/** Coming near the limit can be put off for a week; having passed it is a duty. */
export async function revenueStatus(db: Db, now: Date): Promise<RevenueStatus> {
  const company = await companyOf(db)
  const today = await companyDay(db, now)
  const standing = await salesStanding(db, company, today)
  if (!standing) return { status: 'safe', percentage: 0, annual_revenue: '0.00', recommendation: '' }
  const putOff = company.revenueAlertDismissedAt
  const isPutOff = standing.status === 'approaching' && putOff && now.getTime() - putOff.getTime() < putOffFor
  return {
    status: isPutOff ? 'safe' : standing.status,
    percentage: Number(standing.sales) / Number(limit),
    annual_revenue: toDecimal(standing.sales),
    recommendation: await adviceFor(db, standing, today),
  }
}
