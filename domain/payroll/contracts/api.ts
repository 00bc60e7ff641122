import { z } from 'zod'
import { endpoint, file, reply } from '../../endpoint.ts'
import type { LaborContractValidation } from './check.ts'
import { LaborContractDraft } from './draft.ts'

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

export interface MinimumWage {
  monthly_wage: string
  /** The lowest of a province whose city isn't known. */
  is_lowest: boolean
}

/** Whoever draws contracts up knows the pay in them. */
const mayDraw = ['labor_contract:manage', 'payroll:manage'] as const

export const laborContractsApi = {
  list: endpoint('GET /api/labor-contracts', ['labor_contract:view', 'payroll:manage'], {
    mostRows: 20_000,
    reply: reply<{ items: LaborContract[] }>(),
  }),
  export: endpoint('GET /api/labor-contracts/:id/export', ['labor_contract:view', 'payroll:manage'], { reply: file() }),
  /** What the law says of a contract that somebody is drawing up. */
  validate: endpoint('POST /api/labor-contracts/validate', mayDraw, {
    body: LaborContractDraft,
    isLogged: false,
    reply: reply<LaborContractValidation>(),
  }),
  /** Writes it out and puts it into the register; composed anew, the same one changes. */
  generate: endpoint('POST /api/labor-contracts/generate', mayDraw, {
    body: LaborContractDraft,
    act: ['create', 'labor_contract'],
    reply: reply<{ id: string; content: string }>(),
  }),
  /** Where the work is done; null for a place that isn't known. */
  minimumWage: endpoint('GET /api/labor-contracts/min-wage', mayDraw, {
    query: z.object({ province: z.string().max(200).default(''), city: z.string().max(200).default('') }),
    reply: reply<MinimumWage | null>(),
  }),
  remove: endpoint('DELETE /api/labor-contracts/:id', 'labor_contract:manage', {
    act: ['delete', 'labor_contract'],
    reply: reply<{ success: true }>(),
  }),
}
