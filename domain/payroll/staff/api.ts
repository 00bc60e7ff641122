import { z } from 'zod'
import { endpoint, file, longBody, reply } from '../../endpoint.ts'
import { PageNumber, PageSize } from '../../inputs.ts'
import { Seen } from '../../seen.ts'
import type { EmploymentType } from '../kinds.ts'
import {
  EmployeePatch,
  type EmployeeStatus,
  EmployeeStatuses,
  ImportedEmployee,
  mostImported,
  NewEmployee,
} from './inputs.ts'

/** What only those learn who may see the company's payroll. */
interface PayOfEmployee {
  mobile_phone: string | null
  /** The register's one figure, for whom nothing is told in detail. */
  monthly_special_deduction: string
  /** What wages of the present month deduct, wherever it was told; lists say so. */
  special_deduction_in_force: string
  opening_cumulative_taxable: string
  opening_cumulative_tax: string
}

export interface Employee extends Partial<PayOfEmployee> {
  id: string
  name: string
  id_card_type: string
  /** For people without a right to the payroll only its end: "****1234". */
  id_card_no: string | null
  department: string | null
  position: string | null
  employment_type: EmploymentType
  hire_date: string
  leave_date: string | null
  nationality: string
  is_resident: boolean
  is_cumulative: boolean
  status: EmployeeStatus
  remark: string | null
  /** Whose account shows this employee's payslips. */
  linked_user_id: string | null
}

export interface EmployeeListAnswer {
  employees: Employee[]
  pagination: { page: number; page_size: number; total: number; total_pages: number }
}

export interface ImportOutcome {
  created: number
  /** By their place among the rows that were sent, from 0. */
  failures: { row: number; reason: string }[]
}

const mostEmployees = 5000

export const employeesApi = {
  list: endpoint('GET /api/employees', 'employees:view', {
    query: z.object({
      status: z.enum(EmployeeStatuses).optional(),
      page: PageNumber,
      page_size: PageSize(mostEmployees, mostEmployees),
    }),
    mostRows: mostEmployees,
    reply: reply<EmployeeListAnswer>(),
  }),
  create: endpoint('POST /api/employees', 'employees:create', {
    act: ['create', 'employee'],
    body: NewEmployee,
    reply: reply<Employee>(),
  }),
  import: endpoint('POST /api/employees/batch', 'employees:create', {
    act: ['import', 'employee'],
    largestBody: longBody,
    body: z.object({ employees: z.array(ImportedEmployee).min(1).max(mostImported) }),
    mostRows: mostImported,
    reply: reply<ImportOutcome>(),
  }),
  update: endpoint('PATCH /api/employees/:id', 'employees:edit', {
    act: ['update', 'employee'],
    body: EmployeePatch.safeExtend({ seen: Seen }),
    reply: reply<Employee>(),
  }),
  export: endpoint('GET /api/employees/export', 'employees:export', { reply: file() }),
}
