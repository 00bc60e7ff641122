import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { valuesOf } from '../../options.ts'
import {
  AcceptedInvitation,
  NewBalanceStatement,
  NewControlledTransaction,
  NewEvidence,
  NewRelatedParty,
} from './inputs.ts'
import { type EvidenceType, EvidenceTypes, type PartyPlace, type TransactionDirection } from './labels.ts'

export interface RelatedParty {
  id: string
  legal_name: string
  registration_identifier: string | null
  jurisdiction_code: PartyPlace
  relationship_type: string
  /** In percent. */
  ownership_percentage: string | null
  effective_from: string | null
  status: string
  /** Once the party's own company has taken part: what statements of balances are compared by. */
  link_id: string | null
}

export interface TransactionEvidence {
  id: string
  source_type: EvidenceType
  source_id: string
  retention_until: string
  /** Of the record as it was when it was linked. */
  content_sha256: string
}

export interface ControlledTransaction {
  id: string
  related_party_id: string
  transaction_category: string
  direction: TransactionDirection
  accounting_period: string
  transaction_currency: string
  transaction_amount: string
  pricing_method: string | null
  pricing_basis: { professional_review_note: string }
  evidence_status: 'missing' | 'linked'
  professional_review_status: string
  evidence_links: TransactionEvidence[]
}

/** One that can be chosen as evidence. */
export interface EvidenceRecord {
  id: string
  /** "记-202612-0001 · 2026-12-18 · 付房租" */
  label: string
}

/** All that one side ever learns of the other's balance. */
export type BalanceComparison = 'missing' | 'equal' | 'different'

export const relatedPartiesApi = {
  list: endpoint('GET /api/related-parties', 'related_party:view', {
    mostRows: 10_000,
    /** `open_link_id` is of an accepted invitation that belongs to no party yet. */
    reply: reply<{ related_parties: RelatedParty[]; open_link_id: string | null }>(),
  }),
  create: endpoint('POST /api/related-parties', 'related_party:create', {
    act: ['create', 'related_party'],
    body: NewRelatedParty,
    reply: reply<{ id: string }>(),
  }),
  invite: endpoint('POST /api/related-parties/:id/link-invitations', 'related_party:configure', {
    act: ['create', 'party_link'],
    body: z.object({ expires_in_days: z.literal(7, '邀请有效期为 7 天').default(7) }),
    reply: reply<{ invite_token: string; expires_at: string }>(),
  }),
  accept: endpoint('POST /api/related-parties/link-invitations/:token/accept', 'related_party:configure', {
    act: ['accept_invitation', 'party_link'],
    /** Which of its own parties the inviter is; else the first statement of balances tells. */
    body: AcceptedInvitation,
    reply: reply<{ link_id: string }>(),
  }),
  submitBalance: endpoint('POST /api/related-parties/:id/balance-statements', 'related_party:balance_submit', {
    act: ['create', 'balance_statement'],
    body: NewBalanceStatement,
    reply: reply<{ comparison: BalanceComparison }>(),
  }),
}

export const controlledTransactionsApi = {
  /** Those without evidence first, then the newest. */
  list: endpoint('GET /api/controlled-transactions', 'related_party:transactions_view', {
    mostRows: 10_000,
    reply: reply<{ controlled_transactions: ControlledTransaction[] }>(),
  }),
  create: endpoint('POST /api/controlled-transactions', 'related_party:manage', {
    act: ['create', 'controlled_transaction'],
    body: NewControlledTransaction,
    reply: reply<{ id: string }>(),
  }),
  /** The newest ones that the member may see. */
  evidenceRecords: endpoint('GET /api/controlled-transactions/evidence-records', 'related_party:evidence_attach', {
    query: z.object({ source_type: z.enum(valuesOf(EvidenceTypes)), q: z.string().trim().max(200).default('') }),
    reply: reply<{ records: EvidenceRecord[] }>(),
  }),
  linkEvidence: endpoint('POST /api/controlled-transactions/:id/evidence', 'related_party:evidence_attach', {
    act: ['update', 'controlled_transaction'],
    body: NewEvidence,
    reply: reply<TransactionEvidence>(),
  }),
}
