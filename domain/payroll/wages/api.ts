import { z } from 'zod'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { Day, Month } from '../../inputs.ts'
import { WageEntry, WageMonth } from './inputs.ts'

export type PayrollStatus = 'draft' | 'posted' | 'void'

export interface PayrollRecord {
  id: string
  employee_id: string
  employee_name: string
  /** "2026-01" */
  period: string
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

export const mostWages = 5000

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
    body: z.object({
      period: Month,
      payroll_ids: z.array(z.uuid()).min(1, '请选择工资单').max(mostWages, `一次最多过账 ${mostWages} 条`),
      /** Of the voucher; else the last day of the month. */
      payment_date: Day.optional(),
    }),
    reply: reply<{ posted_count: number; entry_number: string | undefined }>(),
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
