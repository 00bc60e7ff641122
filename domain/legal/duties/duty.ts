import { addDays, type Day } from '../../dates.ts'
import { type Cents, sumOf } from '../../money.ts'
import { plainName } from '../../text.ts'
import type { ContractObligation, EvidenceType, ObligationRisk } from '../contracts/obligations.ts'

/** What proves a payment by its amount. Everything else only shows that what was agreed has been done. */
export const AmountEvidenceTypes = ['bank_transaction', 'journal_entry', 'vat_invoice'] as const
export type AmountEvidenceType = (typeof AmountEvidenceTypes)[number]

export const provesAmount = (type: EvidenceType): type is AmountEvidenceType =>
  AmountEvidenceTypes.some((known) => known === type)

/** A linked document, as far as it still counts: one that was taken back proves nothing. */
export interface Proof {
  type: EvidenceType
  /** What it gives to this duty. */
  allocated: Cents | null
  /** Its own. */
  amount: Cents | null
  day: Day | null
  counterparty: string | null
}

export interface DutyFacts {
  planned: Cents
  dueDate: Day
  /** What a person has decided, whatever is proved. */
  resolution: 'fulfilled' | 'waived' | null
  counterparty: string
  required: readonly EvidenceType[]
  proofs: readonly Proof[]
}

export interface DutyState {
  status: ContractObligation['status']
  allocated: Record<AmountEvidenceType, Cents>
  /** From 0 to 1. What nobody asks for is complete. */
  completion: Record<AmountEvidenceType | 'performance', number>
  risk: ObligationRisk
}

const soon = 7

const byType = <Value>(of: (type: AmountEvidenceType) => Value) =>
  Object.fromEntries(AmountEvidenceTypes.map((type) => [type, of(type)])) as Record<AmountEvidenceType, Value>

/** Never 1 before the last cent is there. */
const shareOf = (part: Cents, whole: Cents): number =>
  part >= whole ? 1 : Math.min(Number((part * 10_000n) / whole) / 10_000, 0.9999)

/** How far a duty is proved, and what is wrong with it. Worked out at each look, so a voucher taken back opens it again. */
export function assessDuty(facts: DutyFacts, today: Day): DutyState {
  const { planned, resolution, required, proofs } = facts
  const allocated = byType((type) => sumOf(proofs.map((proof) => (proof.type === type ? (proof.allocated ?? 0n) : 0n))))
  const amounts = byType((type) => (required.includes(type) ? shareOf(allocated[type], planned) : 1))
  const missing = AmountEvidenceTypes.filter((type) => amounts[type] < 1)
  const isPerformed = missing.length === 0 || proofs.some(({ type }) => !provesAmount(type))
  const status = resolution ?? (missing.length === 0 ? 'fulfilled' : 'pending')
  const isPaid = amounts.bank_transaction === 1
  return {
    status,
    allocated,
    completion: { ...amounts, performance: isPerformed ? 1 : 0 },
    risk: {
      state: status === 'pending' ? openState(facts.dueDate, today, isPaid) : 'resolved',
      resolved: status !== 'pending',
      warnings: warningsOf(facts, allocated.bank_transaction).map((code) => ({ code, severity: 'warning' })),
      missingEvidenceTypes: status === 'pending' ? missing : [],
    },
  }
}

function openState(dueDate: Day, today: Day, isPaid: boolean): ObligationRisk['state'] {
  if (isPaid) return 'missing_evidence'
  if (dueDate < today) return 'overdue'
  return dueDate <= addDays(today, soon) ? 'due_soon' : 'on_track'
}

function warningsOf({ planned, counterparty, proofs }: DutyFacts, paid: Cents): string[] {
  const isOther = (name: string | null) => name !== null && plainName(name) !== plainName(counterparty)
  const payments = proofs
    .filter(({ type }) => type === 'bank_transaction')
    .map(({ day, amount, counterparty: payer }) => [day, amount, plainName(payer ?? '')].join(' '))
  return [
    paid > planned && 'amount_overallocated',
    proofs.some((proof) => isOther(proof.counterparty)) && 'counterparty_mismatch',
    new Set(payments).size < payments.length && 'duplicate_payment_evidence',
  ].filter((code) => code !== false)
}
