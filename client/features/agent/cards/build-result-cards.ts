/*
 * Turns one answer of the assistant into the list of cards shown beside its text. buildResultCards
 * asks a builder for each kind of card, every one of which returns undefined when the answer has
 * nothing for it, and drops those gaps. Money is turned into whole cents before it is added or
 * compared. The kind field tells the cards apart for whoever draws them.
 */
import type { AgentMessage, QueryResultCard, VoucherLineProposal } from '#domain/agent/conversations/records.ts'
import { draftVouchersOf } from '#domain/agent/drafts/draft-replies.ts'
import {
  type BookkeepingSlotField,
  bookkeepingSlotField,
  collectPendingSlots,
  missingVoucherFields,
  type VoucherField,
} from '#domain/agent/drafts/slots.ts'
import { isQueryResultCard } from '#domain/agent/envelope.ts'
import type { StoredFile } from '#domain/files.ts'
import type { ComplianceSource } from '#domain/legal/questions/sources.ts'
import type { MissingClause, RiskItem } from '#domain/legal/review/records.ts'
import { absolute, type Cents, formatAmount, parseAmount, sumOf } from '#domain/money.ts'

export interface VoucherDraftCardData {
  id: string
  kind: 'voucher_draft'
  title: string
  summary: string
  entries: readonly VoucherLineProposal[]
  totalDebit: Cents
  totalCredit: Cents
  entryDate?: string | undefined
  description?: string | undefined
  attachmentCount?: number | undefined
  attachments: readonly StoredFile[]
  /**
   * The union over all vouchers of the draft: a field stands here once, even if several vouchers
   * lack it.
   */
  missingFields: readonly VoucherField[]
  /** Of one voucher the card can ask for what is missing; several are filled in one by one. */
  voucherCount: number
}

export interface BookkeepingSlotCardData {
  id: string
  kind: 'bookkeeping_slot_form'
  fields: readonly BookkeepingSlotField[]
  prompt: string
}

export interface ContractReviewCardData {
  id: string
  kind: 'contract_review'
  title: string
  summary: string
  risks: readonly RiskItem[]
  missingClauses: readonly MissingClause[]
}

interface ActionPlanCardData {
  id: string
  kind: 'action_plan'
  actionPlanId: string
}

export interface LegalSourcesCardData {
  id: string
  kind: 'legal_sources'
  sources: readonly ComplianceSource[]
  diagnosticId: string | null | undefined
}

/**
 * Told apart by kind, so a check of card.kind narrows the type to the fields of that card.
 */
export type AgentResultCard =
  | VoucherDraftCardData
  | ActionPlanCardData
  | BookkeepingSlotCardData
  | ContractReviewCardData
  | LegalSourcesCardData
  | QueryResultCard

/** Answers carry plain numbers. */
export const centsOf = (amount: number | undefined): Cents => parseAmount(Number(amount ?? 0).toFixed(2)) ?? 0n

/** What an answer has produced beside its text, in the order in which it is shown. */
export function buildResultCards(message: AgentMessage, currency = 'CNY'): AgentResultCard[] {
  if (message.role !== 'assistant') return []
  // A plan can arrive under either spelling; the camel-case one wins when both are there.
  const plan = message.actionPlan ?? message.action_plan
  // The order of this array is the order on screen. Builders without a result leave undefined in
  // it, which the last filter removes.
  return [
    voucherDraftOf(message, currency),
    plan && { id: `action-plan-${plan.id}`, kind: 'action_plan' as const, actionPlanId: plan.id },
    slotFormOf(message),
    contractReviewOf(message),
    legalSourcesOf(message),
    ...(message.result_cards ?? []).filter(isQueryResultCard),
  ].filter((card) => card !== undefined)
}

export function voucherDraftOf(message: AgentMessage, currency: string): VoucherDraftCardData | undefined {
  const { entries: own = [], voucher: head, attachments = [] } = message
  // Lines on the message itself come first and count as one voucher, even with no head. The
  // vouchers from draftVouchersOf are used just when the message has no lines of its own.
  const vouchers = own.length > 0 ? [{ voucher: head ?? {}, entries: own }] : draftVouchersOf(message)
  const entries = vouchers.flatMap((one) => one.entries)
  if (entries.length === 0) return undefined
  // Adding cents keeps the sums exact: debits of 0.1 and 0.2 become 10n + 20n = 30n and match a
  // credit of 0.3, whereas as plain numbers they would give 0.30000000000000004 and a false
  // difference.
  const totalDebit = sumOf(entries.map((line) => centsOf(line.debit_amount)))
  const totalCredit = sumOf(entries.map((line) => centsOf(line.credit_amount)))
  const gap = absolute(totalDebit - totalCredit)
  // False when the message has no files, and spreading false adds nothing. Otherwise the number of
  // files overrides the count in the voucher's head, because it is spread after it.
  const files = attachments.length > 0 && { attachmentCount: attachments.length }
  const missing = new Set(vouchers.flatMap(({ voucher }) => missingVoucherFields({ ...voucher, ...files })))
  // Date, description and count belong to one voucher, so with several they stay undefined rather
  // than showing the first one's facts for all.
  const { entryDate, description, attachmentCount } = vouchers.length === 1 ? { ...vouchers[0]?.voucher, ...files } : {}
  return {
    id: 'voucher-draft',
    kind: 'voucher_draft',
    title: '凭证草稿',
    summary: `${entries.length} 条分录，${gap === 0n ? '借贷平衡' : `借贷差额 ${formatAmount(gap, currency)}`}`,
    entries,
    totalDebit,
    totalCredit,
    entryDate,
    description,
    attachmentCount,
    attachments,
    missingFields: [...missing],
    voucherCount: vouchers.length,
  }
}

function slotFormOf(message: AgentMessage): BookkeepingSlotCardData | undefined {
  // Pending slots of other modules are ignored, so their answers never bring up this form.
  const slots = message.module === 'bookkeeping' ? collectPendingSlots(message) : []
  if (slots.length === 0) return undefined
  return {
    id: 'bookkeeping-slot-form',
    kind: 'bookkeeping_slot_form',
    fields: slots.map(bookkeepingSlotField),
    prompt: message.content,
  }
}

function contractReviewOf({ risks = [], missing_clauses, review_id }: AgentMessage) {
  if (risks.length === 0) return undefined
  // The message types its risks more loosely than the card does; the cast checks nothing at run
  // time.
  const items = risks as readonly RiskItem[]
  const count = (wanted: RiskItem['level']) => items.filter(({ level }) => level === wanted).length
  // Without a review id the card's id ends in "latest". Two red risks and one yellow give "2
  // 项高风险，1 项注意事项"; risks of other levels stay in the list but out of the summary.
  return {
    id: `contract-review-${review_id ?? 'latest'}`,
    kind: 'contract_review' as const,
    title: '合同审查',
    summary: `${count('red')} 项高风险，${count('yellow')} 项注意事项`,
    risks: items,
    missingClauses: (missing_clauses ?? []) as readonly MissingClause[],
  }
}

function legalSourcesOf({ sources = [], diagnostic_id: diagnosticId }: AgentMessage) {
  // A diagnostic id alone is enough for a card, with an empty list of sources.
  if (sources.length === 0 && !diagnosticId) return undefined
  const cited = sources as unknown as readonly ComplianceSource[]
  return { id: 'legal-sources', kind: 'legal_sources' as const, sources: cited, diagnosticId }
}

/** "512 B", "12 KB", "1.5 MB". */
export function formatAttachmentSize(bytes: number): string {
  // Steps of 1024: 512 stays in bytes, 12288 gives "12 KB" in whole numbers, and 1572864 gives
  // "1.5 MB" with one decimal.
  if (bytes < 1024) return `${bytes} B`
  return bytes < 1024 ** 2 ? `${Math.round(bytes / 1024)} KB` : `${(bytes / 1024 ** 2).toFixed(1)} MB`
}
