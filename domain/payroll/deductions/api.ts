import { z } from 'zod'
import { ChosenId } from '../../bookkeeping/inputs.ts'
import type { Day } from '../../dates.ts'
import { endpoint, file, reply } from '../../endpoint.ts'
import { Seen } from '../../seen.ts'
import type { DeductionDetails } from './details.ts'
import {
  EmployeeTaxDeductionChanges,
  NewEmployeeTaxDeduction,
  NewSpecialDeduction,
  SpecialDeductionChanges,
} from './inputs.ts'
import type { DeductionType, deductionPlaces, SpecialDeductionType } from './types.ts'

const DeductionStatuses = ['active', 'expired', 'cancelled'] as const
export type DeductionStatus = (typeof DeductionStatuses)[number]

export interface EmployeeTaxDeduction {
  id: string
  employee_id: string
  deduction_type: DeductionType
  monthly_amount: string
  /** Names of relatives and contracts only for those who manage deductions, as are illnesses as a whole. */
  details: DeductionDetails
  start_date: Day
  end_date: Day | null
  status: DeductionStatus
}

/** A year's deductions of a large staff in one answer. */
const mostRows = 10_000
const OfEmployee = z.object({ employee_id: ChosenId.optional() })

/** What somebody's wages of the present month deduct of one type, and where it is kept. */
export interface DeductionInForce {
  employee_id: string
  /** Null for the one figure of the staff register, which only those learn who may see the payroll. */
  deduction_type: DeductionType | null
  monthly_amount: string
  kept_in: keyof typeof deductionPlaces
}

export const employeeTaxDeductionsApi = {
  inForce: endpoint('GET /api/employee-tax-deductions/in-force', 'deduction:view', {
    reply: reply<{ deductions: DeductionInForce[] }>(),
    mostRows: 7 * 5000,
  }),
  list: endpoint('GET /api/employee-tax-deductions', 'deduction:view', {
    query: OfEmployee,
    reply: reply<{ deductions: EmployeeTaxDeduction[] }>(),
    mostRows,
  }),
  create: endpoint('POST /api/employee-tax-deductions', 'deduction:manage', {
    act: ['create', 'tax_deduction'],
    body: NewEmployeeTaxDeduction,
    reply: reply<EmployeeTaxDeduction>(),
  }),
  update: endpoint('PATCH /api/employee-tax-deductions/:id', 'deduction:manage', {
    act: ['update', 'tax_deduction'],
    body: EmployeeTaxDeductionChanges.extend({ seen: Seen }),
    reply: reply<EmployeeTaxDeduction>(),
  }),
  cancel: endpoint('DELETE /api/employee-tax-deductions/:id', 'deduction:manage', {
    act: ['cancel', 'tax_deduction'],
    reply: reply<EmployeeTaxDeduction>(),
  }),
}

export interface SpecialDeduction {
  id: string
  workspace_id: string
  employee_id: string
  deduction_type: SpecialDeductionType
  monthly_amount: string
  annual_limit: string | null
  start_date: Day
  end_date: Day | null
  /** The text of a JSON object. */
  details: string
  remark: string | null
  status: DeductionStatus
}

export const specialDeductionsApi = {
  list: endpoint('GET /api/special-deductions', 'deduction:view', {
    query: OfEmployee.extend({ status: z.enum(DeductionStatuses).optional() }),
    reply: reply<{ deductions: SpecialDeduction[] }>(),
    mostRows,
  }),
  create: endpoint('POST /api/special-deductions', 'deduction:manage', {
    act: ['create', 'tax_deduction'],
    body: NewSpecialDeduction,
    reply: reply<SpecialDeduction>(),
  }),
  update: endpoint('PATCH /api/special-deductions/:id', 'deduction:manage', {
    act: ['update', 'tax_deduction'],
    body: SpecialDeductionChanges.extend({ seen: Seen }),
    reply: reply<SpecialDeduction>(),
  }),
  remove: endpoint('DELETE /api/special-deductions/:id', 'deduction:manage', {
    act: ['delete', 'tax_deduction'],
    reply: reply<{ deduction: SpecialDeduction }>(),
  }),
  /** Names people with their numbers. */
  export: endpoint('GET /api/special-deductions/export', 'deduction:manage', {
    query: z.object({ employee_id: ChosenId }),
    reply: file(),
  }),
}
