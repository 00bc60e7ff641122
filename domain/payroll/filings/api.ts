import { endpoint, file, reply } from '../../endpoint.ts'
import { MarkFiled, PayTax } from './inputs.ts'

export type IitFilingStatus = 'pending' | 'filed' | 'paid'

/** The income tax that a company has withheld from people in a month. */
export interface IitFiling {
  id: string
  period: string
  employee_count: number
  total_gross: string
  total_tax: string
  /** Below zero when more was paid than is owed now, after a reversal. */
  unpaid_tax: string
  /** Of that, what other months have paid too much: it needn't be paid again. */
  set_off_tax?: string
  filing_status: IitFilingStatus
  filed_at: string | null
  /** Of the last payment. */
  paid_at: string | null
}

export interface PaidIitFiling extends IitFiling {
  /** None where other months had paid enough already. */
  entry_number: string | undefined
  /** The voucher that had booked the payment already, so that no other one was made. */
  booked_before: string | undefined
}

export interface IitFilingValidation {
  has_errors: boolean
  total_employees: number
  missing_fields: { employee_name: string; missing: string[] }[]
  duplicate_id_cards: { id_card_no: string; employee_names: string[] }[]
  validated_at: string
}

export const iitFilingsApi = {
  list: endpoint('GET /api/iit-filings', 'payroll:view', { reply: reply<IitFiling[]>() }),
  validate: endpoint('POST /api/iit-filings/:id/validate', 'payroll:manage', {
    isLogged: false,
    reply: reply<IitFilingValidation>(),
  }),
  markFiled: endpoint('POST /api/iit-filings/:id/mark-filed', 'payroll:manage', {
    act: ['confirm', 'iit_filing'],
    body: MarkFiled,
    reply: reply<IitFiling>(),
  }),
  pay: endpoint('POST /api/iit-filings/:id/pay', 'payroll:post', {
    act: ['post', 'iit_filing'],
    body: PayTax,
    reply: reply<PaidIitFiling>(),
  }),
  exportPayroll: endpoint('GET /api/iit-filings/:id/export-payroll', 'payroll:export', { reply: file() }),
  exportSummary: endpoint('GET /api/iit-filings/:id/export-summary', 'payroll:export', { reply: file() }),
}
