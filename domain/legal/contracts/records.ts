import type { Day } from '../../dates.ts'
import type { ContractStatus, ContractType, ContractVersionType } from './catalogues.ts'
import type { ContractObligation, ContractProgress } from './obligations.ts'

export interface BaselineReview {
  /** "done", "failed", or whatever it is doing. */
  status: string
  risk_count?: number
}

/** Amounts are decimal text, in the contract's currency. */
export interface Contract {
  id: string
  title: string
  contract_number: string | null
  contract_type: ContractType
  party_a: string
  party_b: string
  amount: string | null
  currency: string
  signed_date: Day | null
  effective_date: Day | null
  expiry_date: Day | null
  /** It goes on by itself, so a past end says nothing. */
  auto_renewal: boolean
  renewal_notice_days: number
  status: ContractStatus
  alert_days: number[]
  remark: string | null
  file_url: string | null
  updated_at: string
  baseline_review?: BaselineReview
}

export interface ContractRow extends Contract {
  progress?: ContractProgress
}

export interface ContractVersion {
  id: string
  version_no: number
  version_type: ContractVersionType
  /** None for a record without a file, or whose file has been deleted. */
  file_url: string | null
  file_name: string | null
  created_at: string
}

export interface ContractAttachment {
  id: string
  file_url: string
  file_name: string
}

export interface ContractDetail extends Contract {
  counterparty_partner_id: string | null
  counterparty_credit_code: string | null
  counterparty_contact: string | null
  counterparty_phone: string | null
  contract_subject: string | null
  file_name: string | null
  versions: ContractVersion[]
  obligations: ContractObligation[]
}
