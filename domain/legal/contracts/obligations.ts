import type { Day } from '../../dates.ts'
import type { ContractType } from './catalogues.ts'

export const PaymentDirectionLabels = { receivable: '应收', payable: '应付' } as const
export type PaymentDirection = keyof typeof PaymentDirectionLabels

/** One agreed payment, as people plan it. */
export interface PaymentNode {
  /** Of the duty that it stands for already. */
  id?: string
  sequenceNo: number
  label: string
  percentage?: number
  /** Decimal text. */
  amount: string
  expectedDate: Day
  direction: PaymentDirection
  terms?: string
}

export const EvidenceTypeLabels = {
  bank_transaction: '银行流水',
  vat_invoice: '发票',
  journal_entry: '记账凭证',
  contract_attachment: '合同附件',
  document: '文档资料',
  acceptance_record: '验收材料',
  other: '其他资料',
} as const
export type EvidenceType = keyof typeof EvidenceTypeLabels

export interface EvidenceLink {
  id: string
  status: string
  evidence_type: EvidenceType
  allocated_amount: string | null
  evidence_amount: string | null
  currency: string
  /** How people know the evidence: its number, else its day, and whose it is. */
  name: string
  counterparty: string | null
  source_url: string | null
}

export interface ObligationRisk {
  state: 'on_track' | 'missing_evidence' | 'due_soon' | 'overdue' | 'resolved'
  resolved: boolean
  warnings: { code: string; severity: string }[]
  missingEvidenceTypes?: EvidenceType[]
}

/** A dated duty to pay or to receive, with how far it is proved. Amounts are decimal text, completions from 0 to 1. */
export interface ContractObligation {
  id: string
  sequence_no: number
  title: string
  obligation_type: PaymentDirection
  due_date: Day | null
  status: 'pending' | 'fulfilled' | 'waived'
  planned_amount: string | null
  percentage: number | null
  terms: string | null
  currency: string
  financial_completion: number
  accounting_completion: number
  tax_evidence_completion: number
  performance_completion: number
  allocation_summary: {
    financial_allocated_amount: string | null
    accounting_allocated_amount: string | null
    tax_evidence_allocated_amount: string | null
  }
  evidence_links: EvidenceLink[]
  evidence_policy: { requiredEvidenceTypes: EvidenceType[] } | null
  risk: ObligationRisk | null
}

/** For a row of the list: how much is settled, and what comes next. */
export interface ContractProgress {
  /** From 0 to 1; null without payments. */
  settled: number | null
  next: {
    direction: PaymentDirection
    amount: string
    due_date: Day
    /** Of the last instalment, where it is one debt. */
    last_due_date: Day
    days_late: number
  } | null
}

/** No invoices are written for these. */
const withoutInvoice: readonly ContractType[] = ['labor', 'loan', 'equity', 'nda']

/** What has to prove a payment under a contract of this type before it counts as done. */
export const requiredEvidenceFor = (type: ContractType, jurisdiction: string): EvidenceType[] => [
  'bank_transaction',
  'journal_entry',
  ...(jurisdiction === 'CN' && !withoutInvoice.includes(type) ? (['vat_invoice'] as const) : []),
]
