import { z } from 'zod'
import { Amount } from '../../bookkeeping/inputs.ts'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { Day, Month } from '../../inputs.ts'
import { WageEntry, WageMonth } from './inputs.ts'

export type PayrollStatus = 'draft' | 'posted' | 'void'

export interface PayrollRecord {
  id: string
  employee_id: string
  employee_name: string
  /** The month of the work: "2026-01". */
  period: string
  /** That of the payment, under which the tax is declared; a draft expects it. */
  tax_month: string
  gross_salary: string
  social_insurance: string
  housing_fund: string
  other_deduction: string
  /** What family and home deduct; it lowers the tax, not the pay. */
  special_deduction: string
  taxable_income: string
  income_tax: string
  net_salary: string
  status: PayrollStatus
  remark: string | null
}

export interface RefusedWage {
  /** Its place in the request, from 0. */
  row: number
  employee_id: string
  employee_name: string
  reason: string
}

/**
 * Where the cost of wages stands that are paid in another month: on the last day of their own, or with the payment, where
 * that month is closed. What former books owe has been counted there.
 */
export type WageCost = 'with payment' | 'in its month' | 'month closed' | 'in former books'

/** What posting drafts will do. */
export interface WagePayment {
  payment_date: string
  /** Under which the tax is declared. */
  tax_month: string
  cost: WageCost
  gross_salary: string
  income_tax: string
  net_salary: string
  /** Employees who worked here before in this year, of whose pay until then nothing is known. */
  without_opening: string[]
}

export const mostWages = 5000

const PostedWages = z.object({
  period: Month,
  payroll_ids: z.array(z.uuid()).min(1, '请选择工资单').max(mostWages, `一次最多过账 ${mostWages} 条`),
  payment_date: Day.optional(),
})

export const payrollRecordsApi = {
  /** `own`: the caller's posted payslips, whatever else they may see. Whoever may see no others always gets those. */
  list: endpoint('GET /api/payroll-records', ['payroll:view', 'payroll:payslip_view'], {
    query: z.object({ period: Month.optional(), own: z.literal('true').optional() }),
    mostRows: 2 * mostWages,
    /** `special_deductions` tells what is known of everybody's family and home in that month, by employee. */
    reply: reply<{ records: PayrollRecord[]; special_deductions: Record<string, string> }>(),
  }),
  create: endpoint('POST /api/payroll-records', 'payroll:manage', {
    act: ['create', 'payroll_record'],
    body: WageEntry.extend({ period: WageMonth }),
    reply: reply<PayrollRecord>(),
  }),
  createAll: endpoint('POST /api/payroll-records/batch', 'payroll:manage', {
    act: ['create', 'payroll_record'],
    largestBody: longBody,
    /** Each is checked by itself, so that one mistake doesn't hold up the others. */
    body: z.object({
      period: WageMonth,
      items: z.array(z.custom<WageEntry>()).min(1, '请填写工资').max(mostWages, `一次最多录入 ${mostWages} 人`),
    }),
    mostRows: mostWages,
    reply: reply<{ total_created: number; total_failed: number; failures: RefusedWage[] }>(),
  }),
  post: endpoint('POST /api/payroll-records/post', 'payroll:post', {
    act: ['post', 'payroll_record'],
    largestBody: longBody,
    /** Without a day, on the last one of the month. `income_tax` as it was shown: the day of payment may change it. */
    body: PostedWages.extend({ income_tax: Amount.optional() }),
    reply: reply<{ posted_count: number; entry_number: string | undefined }>(),
  }),
  /** Without a day, on the one that is usual. */
  payment: endpoint('POST /api/payroll-records/payment', 'payroll:post', {
    isLogged: false,
    largestBody: longBody,
    body: PostedWages,
    reply: reply<WagePayment>(),
  }),
  void: endpoint('POST /api/payroll-records/:id/void', 'payroll:manage', {
    act: ['cancel', 'payroll_record'],
    reply: reply<{ success: true }>(),
  }),
  remove: endpoint('DELETE /api/payroll-records/:id', 'payroll:manage', {
    act: ['delete', 'payroll_record'],
    reply: reply<{ success: true }>(),
  }),
}
