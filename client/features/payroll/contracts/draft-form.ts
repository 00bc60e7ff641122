/*
 * Holds the contract wizard's values as texts and switches and turns them into the body of a
 * request. emptyDraft gives the starting values, with the employer's side taken from the
 * workspace; draftBody later drops empty texts and makes numbers of the count fields. capOf reads
 * the same values to find the longest probation that the chosen term permits, so it can be asked
 * again after each change.
 */
import { isDay } from '#domain/dates.ts'
import { probationCapMonths, wholeMonths } from '#domain/payroll/contracts/term.ts'
import type { LaborContractTypeLabels } from '#domain/payroll/contracts/types.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/** What the wizard's fields hold. Those that a step hides keep their values. */
export interface DraftValues {
  contract_type: keyof typeof LaborContractTypeLabels
  employer_name: string
  employer_credit_code: string
  employer_legal_rep: string
  employer_address: string
  employee_name: string
  employee_id_card: string
  employee_address: string
  start_date: string
  end_date: string
  position: string
  work_location: string
  province: string
  city: string
  /**
   * Amounts stay texts all the way into the request; only the names in `counts` become numbers.
   */
  base_salary: string
  performance_salary: string
  salary_day: string
  probation_months: string
  probation_salary: string
  has_confidentiality: boolean
  has_non_compete: boolean
  non_compete_months: string
  non_compete_compensation: string
  has_training_bond: boolean
  training_amount: string
  service_years: string
}

/**
 * A missing company or detail becomes '', which draftBody takes to mean not filled in.
 */
export const emptyDraft = (company: Workspace | null): DraftValues => ({
  contract_type: 'fixed_term',
  employer_name: company?.name ?? '',
  employer_credit_code: company?.unified_social_credit_code ?? '',
  employer_legal_rep: company?.legal_representative ?? '',
  employer_address: company?.registered_address ?? '',
  employee_name: '',
  employee_id_card: '',
  employee_address: '',
  start_date: '',
  end_date: '',
  position: '',
  work_location: '',
  province: '',
  city: '',
  base_salary: '',
  performance_salary: '',
  salary_day: '15',
  probation_months: '0',
  probation_salary: '',
  has_confidentiality: false,
  has_non_compete: false,
  non_compete_months: '',
  non_compete_compensation: '',
  has_training_bond: false,
  training_amount: '',
  service_years: '',
})

const counts = ['salary_day', 'probation_months', 'non_compete_months', 'service_years'] as const

/** Texts that were left empty aren't sent, an emptied number is 0. */
export function draftBody(values: DraftValues, draftId: string) {
  // Taken out and put back at the end, because Object.fromEntries would lose its literal type.
  const { contract_type, ...fields } = values
  // Only '' is dropped; a switch that is off stays in the body as false.
  const filled = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== ''))
  const numbers = Object.fromEntries(counts.map((name) => [name, Number(values[name])]))
  // Numbers come after the texts and replace them: '15' in `filled` ends as 15, and a count
  // dropped as '' comes back as 0.
  return { ...filled, ...numbers, contract_type, draft_id: draftId }
}

/**
 * A length is passed only for a fixed term with two valid days. Otherwise probationCapMonths gets
 * undefined and settles the cap itself: 6 months without dates, but 2 for 2026-01-01 to
 * 2026-12-31, as the wizard's test expects.
 */
export const capOf = ({ contract_type, start_date: start, end_date: end }: DraftValues): number =>
  probationCapMonths(contract_type === 'fixed_term' && isDay(start) && isDay(end) ? wholeMonths(start, end) : undefined)
