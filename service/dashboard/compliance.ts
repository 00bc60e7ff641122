/*
 * Gathers a member's warnings about tax duties. Companies outside the jurisdiction CN get an empty
 * list before filings or sales are read. For the others at most one line on overdue filings comes
 * first, then at most one on sales.
 */
import type { ComplianceWarning } from '#domain/dashboard/api.ts'
import { accountingDay } from '#domain/dates.ts'
import { can, type Member } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import { overdueFilings } from '../tax/index.ts'
import { companyOf, revenueStatus } from './revenue-status.ts'

async function filingWarnings(db: Db, now: Date): Promise<ComplianceWarning[]> {
  const overdue = await overdueFilings(db, accountingDay(now))
  // The first is taken for the earliest, so this relies on overdueFilings giving them by due date.
  const [earliest] = overdue
  if (!earliest) return []
  const { period_label: period, rule_display_name: name, due_date } = earliest
  const which = `${period}${name}（${due_date}截止）`
  // One overdue filing is named by itself; with three, the text gives the number and names only
  // the first.
  const state = overdue.length === 1 ? `${which}已逾期` : `有 ${overdue.length} 项申报已逾期，最早的是${which}`
  const message = `${state}，请尽快申报；已申报的请标记为已申报。`
  return [{ type: 'error', code: 'FILINGS_OVERDUE', message, due_date }]
}

/** Who may change the company's settings is led through the change of taxpayer type instead. */
async function salesWarnings(db: Db, member: Member, now: Date): Promise<ComplianceWarning[]> {
  if (can(member, 'workspace:editsettings')) return []
  const { status, recommendation: message } = await revenueStatus(db, now)
  if (status === 'exceeded') return [{ type: 'error', code: 'SALES_ABOVE_LIMIT', message: `销售额已超标：${message}` }]
  // Whatever is neither exceeded nor approaching, such as safe, gives no warning.
  if (status !== 'approaching') return []
  return [{ type: 'warning', code: 'SALES_NEAR_LIMIT', message: `销售额接近一般纳税人门槛：${message}` }]
}

export async function complianceWarnings(db: Db, member: Member, now: Date): Promise<ComplianceWarning[]> {
  const { jurisdictionProfile } = await companyOf(db)
  if (jurisdictionProfile.jurisdiction !== 'CN') return []
  return [...(await filingWarnings(db, now)), ...(await salesWarnings(db, member, now))]
}
