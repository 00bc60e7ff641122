import { endpoint, file, reply } from '../../endpoint.ts'

export const LaborContractTypeLabels = {
  fixed_term: '固定期限劳动合同',
  open_term: '无固定期限劳动合同',
  project_based: '以完成一定工作为期限',
} as const

/** Follows from the days of the contract. */
export type LaborContractStatus = 'active' | 'expired' | 'terminated'

export interface LaborContract {
  id: string
  employee_name: string
  /** For people without a right to see pay only its end: "****1234". */
  id_card_no: string | null
  contract_type: string
  position: string
  monthly_salary?: string
  start_date: string
  end_date: string | null
  status: LaborContractStatus
}

export const laborContractsApi = {
  list: endpoint('GET /api/labor-contracts', ['labor_contract:view', 'payroll:manage'], {
    mostRows: 20_000,
    reply: reply<{ items: LaborContract[] }>(),
  }),
  export: endpoint('GET /api/labor-contracts/:id/export', ['labor_contract:view', 'payroll:manage'], { reply: file() }),
  remove: endpoint('DELETE /api/labor-contracts/:id', 'labor_contract:manage', {
    act: ['delete', 'labor_contract'],
    reply: reply<{ success: true }>(),
  }),
}
