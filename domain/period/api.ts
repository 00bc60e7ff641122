import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'
import type { ClosePreflight, PeriodEndTaskId } from './closing.ts'
import type { PeriodStatus, PeriodType } from './periods.ts'

export type { PeriodStatus, PeriodType } from './periods.ts'

export interface AccountingPeriod {
  id: string
  workspace_id: string
  period_type: PeriodType
  year: number
  month: number | null
  quarter: number | null
  start_date: string
  end_date: string
  status: PeriodStatus
  closed_at: string | null
  closed_by: string | null
}

const [firstYear, lastYear] = [1900, 2200]
const Year = z.coerce.number().int().min(firstYear).max(lastYear)
/** A year has seventeen at the most, so no company ever has more than its screens can read. */
const mostPeriods = 17 * (lastYear - firstYear + 1)

/** Who may close periods and open them again. */
export const periodClosers = ['period:close', 'workspace:editsettings'] as const

const Step = z.object({ p_workspace_id: z.uuid(), p_period_id: z.uuid('请选择会计期间') })

export const accountingPeriodsApi = {
  list: endpoint('GET /api/accounting-periods', ['period:view', 'reports:view', 'entries:view'], {
    query: z.object({
      workspace_id: z.uuid().optional(),
      year: Year.optional(),
      month: z.coerce.number().int().min(1).max(12).optional(),
      status: z.enum(['future', 'open', 'closed', 'locked']).optional(),
      limit: z.coerce.number().int().min(1).max(mostPeriods).optional(),
    }),
    reply: reply<AccountingPeriod[]>(),
    mostRows: mostPeriods,
  }),
  /**
   * Creates those that the years don't have yet and answers with them. Which ones a year has, and whether they are open,
   * follows from the company and its calendar, whatever else the rows say.
   */
  createYear: endpoint('POST /api/accounting-periods/batch', ['period:manage', 'workspace:editsettings'], {
    act: ['create', 'period'],
    body: z.object({
      periods: z
        .array(z.object({ year: Year }))
        .min(1, '请选择年份')
        .max(100),
    }),
    reply: reply<AccountingPeriod[]>(),
    mostRows: mostPeriods,
  }),
  close: endpoint('POST /api/rpc/close_accounting_period', periodClosers, {
    act: ['close', 'period'],
    body: Step,
    reply: reply<{ success: boolean }>(),
  }),
  reopen: endpoint('POST /api/rpc/reopen_accounting_period', periodClosers, {
    act: ['reopen', 'period'],
    body: Step,
    /** With the names of all that it has opened: those around the period open too. */
    reply: reply<{ success: boolean; reopened: string[] }>(),
  }),
  /** Every closed period that ends after this one begins, so that an error can be corrected in all of them. */
  reopenFrom: endpoint('POST /api/rpc/batch_reopen_periods_from', periodClosers, {
    act: ['reopen', 'period'],
    body: z.object({ p_workspace_id: z.uuid(), p_from_period_id: z.uuid('请选择会计期间') }),
    reply: reply<{ success: boolean; reopened_count: number; reopened_ids: string[] }>(),
    mostRows: mostPeriods,
  }),
}

export const closingApi = {
  /** Of the period asked for while it is open, else of the one whose turn it is. */
  preflight: endpoint('POST /api/period-end/preflight-close', 'period:view', {
    query: z.object({ period_id: z.uuid().optional() }),
    isLogged: false,
    reply: reply<ClosePreflight>(),
  }),
  /** A member has gone through a task that no figure can prove. */
  visitTask: endpoint('PUT /api/period-end/tasks/:id', 'entries:edit', {
    body: z.object({ period_id: z.uuid() }),
    isLogged: false,
    reply: reply<{ id: PeriodEndTaskId }>(),
  }),
  /** Somebody says that the period needs none of a task, or takes that back. */
  sayNoneNeeded: endpoint('PUT /api/period-end/tasks/:id/none-needed', 'entries:edit', {
    act: ['update', 'period'],
    body: z.object({ period_id: z.uuid(), is_none_needed: z.boolean() }),
    reply: reply<{ id: PeriodEndTaskId }>(),
  }),
}
