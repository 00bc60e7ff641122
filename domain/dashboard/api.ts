import { z } from 'zod'
import type { Done } from '../account/api.ts'
import type { TaxComplianceWarning } from '../bookkeeping/api.ts'
import type { Day } from '../dates.ts'
import { endpoint, reply } from '../endpoint.ts'
import type { AccountingPeriod } from '../period/api.ts'
import { mayReadBooks } from '../permissions.ts'
import { DashboardLayout, type DashboardLayoutEntry } from './layout.ts'
import type { DashboardTemplate } from './templates.ts'

/** With what `periodName` needs to name it. */
export type DashboardPeriod = Pick<
  AccountingPeriod,
  'id' | 'year' | 'month' | 'quarter' | 'start_date' | 'end_date' | 'status'
>

/**
 * A month in figures. Amounts are decimal texts in the books' currency, 12.5 is 12.5 %, and a percentage is null where
 * there is nothing to compare with.
 */
export interface DashboardKpis {
  cash: {
    balance: string
    /** Against the end of the month before. */
    change_percent: number | null
    /** The account that holds all of it in the books' currency: only its reconciliation speaks for the whole balance. */
    bank_account_id: string | null
    /** When it last moved in the books. */
    last_entry_date: Day | null
  }
  /** Changes compare equal stretches of two months. */
  revenue: { current: string; change_percent: number | null }
  /** Cost of sales, selling, administrative and financial expenses. */
  expenses: { current: string }
  profit: { gross: string; net: string; margin_percent: number | null }
  journal_entries: {
    /** Wait for their review, whatever their date. */
    pending: number
    pending_change_percent: number | null
    total_this_month: number
    ai_generated: number
    ai_percent: number
  }
  bank_reconciliation: { unmatched_count: number }
  /** `reverse_balance` is what stands on the wrong side. */
  receivables: { balance: string; reverse_balance: string }
  payables: { balance: string; reverse_balance: string }
  /** The smallest that covers the day of the figures. */
  period: DashboardPeriod | null
  /** The oldest that has ended and isn't closed. */
  period_to_close: DashboardPeriod | null
}

export interface DailyTrendPoint {
  date: Day
  revenue: string
  expenses: string
}

export interface RevenueStatus {
  status: 'safe' | 'approaching' | 'exceeded' | 'converted'
  /** Of the limit, 1 is all of it; more is possible. */
  percentage: number
  /** Of the last twelve calendar months. */
  annual_revenue: string
  recommendation: string
}

export interface ComplianceWarning extends TaxComplianceWarning {
  /** Of the earliest filing that is overdue: `/tax-calendar` opens at its month. */
  due_date?: Day
}

export const dashboardApi = {
  /** This month, or that of a period. */
  kpis: endpoint('POST /api/rpc/get_dashboard_kpis', mayReadBooks, {
    body: z.object({
      p_workspace_id: z.uuid().optional(),
      p_period_id: z
        .string()
        .max(100)
        .nullish()
        .transform((id) => id || null),
    }),
    isLogged: false,
    isBackground: true,
    reply: reply<DashboardKpis>(),
  }),
  /** One row for each of the last days, today's the last. */
  days: endpoint('POST /api/rpc/get_daily_revenue_expenses', 'reports:view', {
    body: z.object({ p_workspace_id: z.uuid().optional(), p_days: z.int().min(1).max(366).default(30) }),
    isLogged: false,
    reply: reply<DailyTrendPoint[]>(),
  }),
  /** How near a small-scale taxpayer is to having to register as a general one. */
  revenueStatus: endpoint(
    'GET /api/workspaces/:workspace_id/revenue-status',
    ['reports:view', 'workspace:editsettings'],
    { isBackground: true, reply: reply<RevenueStatus>() },
  ),
  dismissRevenueAlert: endpoint('PATCH /api/workspaces/:workspace_id/dismiss-alert', 'workspace:editsettings', {
    isLogged: false,
    reply: reply<Done>(),
  }),
  /** Only what is certain. */
  compliance: endpoint('GET /api/tax-compliance/dashboard', ['reports:view', 'tax:view'], {
    isBackground: true,
    reply: reply<{ warnings: ComplianceWarning[] }>(),
  }),
}

const mayArrange = 'dashboard:manage'

/** Everybody arranges the home page of a company for themselves. */
export const dashboardLayoutApi = {
  /** Null where its reader has never saved one. */
  read: endpoint('GET /api/dashboard/layout', 'member', { reply: reply<{ layout: DashboardLayoutEntry[] | null }>() }),
  save: endpoint('PUT /api/dashboard/layout', mayArrange, {
    body: z.object({ workspace_id: z.uuid().optional(), layout: DashboardLayout }),
    isLogged: false,
    reply: reply<Done>(),
  }),
  reset: endpoint('POST /api/dashboard/layout/reset', mayArrange, { isLogged: false, reply: reply<Done>() }),
  templates: endpoint('GET /api/dashboard/templates', 'member', {
    reply: reply<{ templates: DashboardTemplate[] }>(),
  }),
}
