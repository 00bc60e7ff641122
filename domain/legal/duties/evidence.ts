import { type Cents, notBelowZero, smaller, toCents } from '../../money.ts'
import type { ContractObligation, EvidenceType, ObligationRisk } from '../contracts/obligations.ts'

/** A record that may prove a duty. Amounts are decimal text; what carries none has none. */
export interface EvidenceCandidate {
  evidence: {
    id: string
    type: EvidenceType
    referenceNumber?: string
    date?: string
    counterpartyName?: string
    description?: string
    amount?: string
    currency?: string
    sourceUrl?: string
  }
  /** Why it may belong here. */
  reasons: string[]
  /** From 0 to 100. */
  score: number
  remainingAllocatableAmount: string | null
  suggestedAllocationAmount: string | null
  /** The payments of other contracts that take all of it, so that a wrong link can be found and revoked. */
  usedFor?: { name: string; url: string | null }[]
}

export const ObligationRiskStateLabels: Readonly<Record<ObligationRisk['state'], string>> = {
  on_track: '进行中',
  missing_evidence: '缺少证据',
  due_soon: '临近到期',
  overdue: '已逾期',
  resolved: '已解决',
}

export const ObligationStatusLabels: Readonly<Record<ContractObligation['status'], string>> = {
  pending: '待补证',
  fulfilled: '已完成',
  waived: '已豁免',
}

const warnings: Readonly<Record<string, string>> = {
  amount_overallocated: '资金证据分配金额超过计划金额',
  counterparty_mismatch: '证据相对方与合同相对方不一致',
  duplicate_payment_evidence: '检测到重复付款证据',
}
export const obligationWarning = (code: string): string => warnings[code] ?? '存在需要复核的风险提示'

const centsOf = (amount: string | null | undefined): Cents | null => (amount ? toCents(amount) : null)

/** What of the duty's amount no evidence of this kind covers yet; null for evidence without an amount. */
export function openAmount(
  { planned_amount, allocation_summary: allocated }: Pick<ContractObligation, 'planned_amount' | 'allocation_summary'>,
  type: EvidenceType,
): Cents | null {
  const covered: Partial<Record<EvidenceType, string | null>> = {
    bank_transaction: allocated.financial_allocated_amount,
    journal_entry: allocated.accounting_allocated_amount,
    vat_invoice: allocated.tax_evidence_allocated_amount,
  }
  const [planned, taken] = [centsOf(planned_amount), centsOf(covered[type])]
  return planned === null || taken === null ? null : notBelowZero(planned - taken)
}

const least = (amounts: readonly (Cents | null)[]): Cents | null => {
  const known = amounts.filter((amount) => amount !== null)
  return known.length === 0 ? null : notBelowZero(known.reduce(smaller))
}

export interface Allocation {
  /** Null for evidence without an amount. */
  preset: Cents | null
  /** Null where nothing bounds it. */
  limit: Cents | null
}

/** What is proposed to take of a candidate, and how much can be taken at most. */
export function allocationOf(candidate: EvidenceCandidate, open: Cents | null): Allocation {
  const remaining = centsOf(candidate.remainingAllocatableAmount)
  const suggested = centsOf(candidate.suggestedAllocationAmount) ?? remaining
  return {
    preset: suggested === null ? null : least([suggested, remaining, open]),
    limit: least([remaining, open]),
  }
}
