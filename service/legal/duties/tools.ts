/*
 * Lets the agent change which documents prove a contract's payments, and record a person's
 * decision on a payment. Each writing tool goes through a plan: preview fixes the payload and the
 * subjects it is about, card describes it to the person who confirms, and apply carries it out.
 * The three evidence tools leave the checks and writes to allocate.ts and only translate typed
 * amounts into cents. The resolution tool writes to the duty's row itself and logs the act. Cards
 * and writes look their duty or link up anew, as the payload holds ids and typed values, not rows.
 */
import { eq } from 'drizzle-orm'
import { z } from 'zod'
import type { PlanValue } from '#domain/agent/plans/plans.ts'
import { notNegative } from '#domain/bookkeeping/inputs.ts'
import { EvidenceTypeLabels } from '#domain/legal/contracts/obligations.ts'
import { formatAmount, parseAmount, wholePercent } from '#domain/money.ts'
import { keysOf, labelOf } from '#domain/options.ts'
import { type AgentTool, tool, type Working } from '../../agent/index.ts'
import { logAct } from '../../core/audit/audit.ts'
import {
  type Allocation,
  type Asking,
  adjustEvidence,
  allocateEvidence,
  checkAdjustment,
  checkAllocation,
  findLink,
  revokeEvidence,
} from './allocate.ts'
import { type Evidence, keyOf, standingEvidence } from './documents.ts'
import { type FoundDuty, findDuty, findDutyNamed } from './find-duty.ts'
import { queryDuties } from './query-tool.ts'
import { contractObligations } from './tables.ts'

/**
 * Card and apply of the evidence tools both build their context here, so what is shown and what is
 * written are found with the same isHeld setting.
 */
const writing = (working: Working): Asking => ({ ...working, isHeld: true })

const Id = (what: string) => z.uuid(`请选择${what}`)
const Reason = z.string().trim().max(1000).optional()
const Allocated = z.union([z.string(), z.number().transform(String)]).pipe(notNegative('分配金额'))
/**
 * Schemas have passed the text through notNegative before it gets here; zero stands in only where
 * parseAmount gives nothing.
 */
const centsOf = (typed: string): bigint => parseAmount(typed) ?? 0n

/**
 * An empty string makes fieldsFor drop the field, so a document without an amount shows no amount
 * instead of a zero.
 */
const amountIn = ({ contract }: FoundDuty, amount: bigint | null): string =>
  amount === null ? '' : formatAmount(amount, contract.currency)

/**
 * Callers pass an empty value for whatever isn't known, and the filter at the end drops those
 * fields. A formatted zero is text and stays.
 */
const fieldsFor = ({ contract, duty }: FoundDuty, ...more: PlanValue[]): PlanValue[] =>
  [
    { label: '合同', value: [contract.contractNumber, contract.title].filter(Boolean).join(' ') },
    { label: '付款节点', value: duty.title },
    ...more,
  ].filter(({ value }) => value)

/** Bank lines of one day share their name. */
const fieldsOfEvidence = ({ counterparty, amount }: Evidence, currency: string): PlanValue[] => [
  { label: '证据对方', value: counterparty ?? '' },
  { label: '证据金额', value: amount === null ? '' : formatAmount(amount, currency) },
]

/** A newer plan for the same link or document makes the older one void. */
const about = (...ids: string[]) => [`contract evidence ${ids.join(' ')}`]

/**
 * The amount may be null but not left out, so whoever calls the tool has to say that there is
 * none.
 */
const AllocationInput = z.object({
  obligationId: Id('付款节点'),
  evidenceType: z.enum(keysOf(EvidenceTypeLabels), '请选择证据类型'),
  evidenceId: Id('证据'),
  allocatedAmount: Allocated.nullable(),
  reason: Reason,
  matchMethod: z.string().max(50).optional(),
  confidence: z.number().min(0).max(1).optional(),
})
/**
 * A null amount stays null here; turned into zero, it would claim that the document gives nothing.
 */
const toAllocation = ({ allocatedAmount, ...input }: z.output<typeof AllocationInput>): Allocation => ({
  ...input,
  amount: allocatedAmount === null ? null : centsOf(allocatedAmount),
})

const allocation = tool({
  name: 'apply_contract_evidence_allocation',
  title: '分配合同证据',
  description: '把一条银行流水、发票、凭证或合同附件关联到合同付款节点，并写明其中多少金额用于该节点。',
  permission: 'contracts:review',
  risk: 'write',
  plan: 'apply_contract_evidence_allocation',
  input: AllocationInput,
  payload: AllocationInput,
  // The subject joins duty and document, so a second plan for the same pair voids the first, while
  // plans for the same document on another duty stand.
  preview: async ({ input }) => ({ input, subjects: about(input.obligationId, input.evidenceId) }),
  // checkAllocation gets the very allocation that apply later hands to allocateEvidence. For
  // evidence without an amount of its own, the card leaves the allocated amount out.
  card: async ({ input, ...working }) => {
    const wanted = toAllocation(input)
    const found = await checkAllocation(writing(working), wanted)
    const { reason = '', matchMethod = '', confidence } = input
    return {
      title: `分配证据：${EvidenceTypeLabels[input.evidenceType]} ${found.evidence.name}`,
      fields: fieldsFor(
        found,
        ...fieldsOfEvidence(found.evidence, found.contract.currency),
        { label: '金额', value: amountIn(found, found.evidence.amount === null ? null : wanted.amount) },
        { label: '原因', value: reason },
        { label: '匹配方式', value: labelOf({ manual: '手工' }, matchMethod) },
        { label: '匹配度', value: confidence === undefined ? '' : wholePercent(confidence) },
      ),
    }
  },
  apply: ({ input, ...working }) => allocateEvidence(writing(working), toAllocation(input)),
})

const RevocationInput = z.object({ obligationId: Id('付款节点'), linkId: Id('证据关联'), reason: Reason })

const revocation = tool({
  name: 'apply_contract_evidence_revocation',
  title: '撤销合同证据',
  description: '撤销一份证据与合同付款节点的关联，证据的金额可重新分配。',
  permission: 'contracts:review',
  risk: 'write',
  plan: 'apply_contract_evidence_revocation',
  input: RevocationInput,
  payload: RevocationInput,
  // Adjustments use the same subject, so a newer revocation plan voids an older adjustment plan of
  // that link, and the other way round.
  preview: async ({ input }) => ({ input, subjects: about(input.linkId) }),
  card: async ({ input, ...working }) => {
    const found = await findLink(writing(working), input.obligationId, input.linkId)
    const { evidenceType: type, evidenceId: id, currency, allocatedAmount } = found.link
    // The document may not be among the standing ones. The card is still drawn then, without the
    // document's name, counterparty and amount.
    const evidence = (await standingEvidence(working.db, [{ type, id, currency }])).get(keyOf({ type, id }))
    return {
      title: `撤销证据：${EvidenceTypeLabels[type]} ${evidence?.name ?? ''}`,
      fields: fieldsFor(
        found,
        ...(evidence ? fieldsOfEvidence(evidence, currency) : []),
        { label: '金额', value: amountIn(found, allocatedAmount) },
        { label: '原因', value: input.reason ?? '' },
      ),
    }
  },
  apply: ({ input, ...working }) => revokeEvidence(writing(working), input),
})

/**
 * Adjusting names a link as revoking does, but here the amount is required and can't be null.
 */
const AdjustmentInput = RevocationInput.extend({ allocatedAmount: Allocated })

const adjustment = tool({
  name: 'apply_contract_evidence_update',
  title: '调整合同证据金额',
  description: '修改一份已关联的证据用于合同付款节点的金额。',
  permission: 'contracts:review',
  risk: 'write',
  plan: 'apply_contract_evidence_update',
  input: AdjustmentInput,
  payload: AdjustmentInput,
  preview: async ({ input }) => ({ input, subjects: about(input.linkId) }),
  card: async ({ input, ...working }) => {
    const amount = centsOf(input.allocatedAmount)
    // The check gets the new amount in cents, while `found.link` still carries the old one, which
    // the card shows as `before`.
    const found = await checkAdjustment(writing(working), { ...input, amount })
    const { evidence, link } = found
    return {
      title: `调整证据金额：${EvidenceTypeLabels[evidence.type]} ${evidence.name}`,
      fields: fieldsFor(
        found,
        ...fieldsOfEvidence(evidence, link.currency),
        { label: '金额', before: amountIn(found, link.allocatedAmount), value: amountIn(found, amount) },
        { label: '原因', value: input.reason ?? '' },
      ),
    }
  },
  // The payload keeps the amount as typed, so it is turned into cents again when applied.
  apply: ({ input, ...working }) =>
    adjustEvidence(writing(working), { ...input, amount: centsOf(input.allocatedAmount) }),
})

/**
 * The keys are the choices a plan can hold and the labels title its card. `pending` is a choice
 * only: the table stores null for it.
 */
const resolutions = { waived: '豁免', fulfilled: '确认履约', pending: '恢复待处理' } as const
const ResolutionInput = z.object({
  obligationId: Id('付款节点'),
  resolution: z
    .enum(keysOf(resolutions), '请选择豁免或确认履约')
    .describe('waived 不再要求付款，fulfilled 已履约，pending 撤回此前的决定'),
  reason: Reason,
})

/** People name a payment; what is confirmed names it by its id. */
const ResolutionWish = ResolutionInput.extend({
  obligationId: ResolutionInput.shape.obligationId.optional(),
  payment: z
    .string()
    .trim()
    .min(1)
    .max(200)
    .optional()
    .describe('没有编号时，用合同名称和节点名称说明，如“仓库租赁合同的押金”'),
})

/**
 * The only tool here whose input and payload differ: preview takes a wish that may name the
 * payment in words and turns it into a payload that must hold the id.
 */
const resolution = tool({
  name: 'apply_contract_obligation_resolution',
  title: '处理合同付款节点',
  description: '按用户的决定豁免一个合同付款节点、确认它已经履约，或撤回这样的决定。',
  permission: 'contracts:review',
  risk: 'write',
  plan: 'apply_contract_obligation_resolution',
  input: ResolutionWish,
  payload: ResolutionInput,
  // A sentence with 豁免 means waived, one with 确认履约, 已履约 or 已经履约 means fulfilled, and 取消 or 撤回
  // beside either makes it pending. What remains of the sentence names the payment.
  asked: ({ sentence }) => {
    const isTakenBack = sentence.has(/取消|撤回/)
    const word = sentence.take(/豁免|(?:确认|已经?)履约/)
    const decision = word === '豁免' ? 'waived' : 'fulfilled'
    // Without a word for a decision there is no input, so 取消 alone doesn't start this tool.
    return word && { input: { resolution: isTakenBack ? 'pending' : decision, payment: sentence.rest() } }
  },
  preview: async ({ input: { payment, ...input }, db, member }) => {
    const { obligationId: id } = input
    // An id wins over a name. By name, taking a decision back asks for a decided duty, and making
    // one asks for an undecided one.
    const found = await (id
      ? findDuty(db, member, id)
      : findDutyNamed(db, member, payment ?? '', { isDecided: input.resolution === 'pending' }))
    // The name is dropped and the id kept, so confirming can't land on a different duty than the
    // one found here.
    return { input: { ...input, obligationId: found.duty.id }, subjects: [`contract duty ${found.duty.id}`] }
  },
  card: async ({ input, db, member }) => {
    const found = await findDuty(db, member, input.obligationId, { isHeld: true })
    return {
      title: resolutions[input.resolution],
      fields: fieldsFor(
        found,
        { label: '金额', value: amountIn(found, found.duty.plannedAmount) },
        { label: '到期日', value: found.duty.dueDate },
        { label: '原因', value: input.reason ?? '' },
      ),
    }
  },
  apply: async ({ input, ...working }) => {
    const { db, member, userId, now } = working
    const { duty, contract } = await findDuty(db, member, input.obligationId, { isHeld: true })
    // Taking a decision back fills these too: the person and time are then those of the taking
    // back, while the resolution itself becomes null.
    const decided = { resolutionReason: input.reason ?? null, resolvedBy: userId, resolvedAt: now }
    await db
      .update(contractObligations)
      .set({ ...decided, resolution: input.resolution === 'pending' ? null : input.resolution })
      .where(eq(contractObligations.id, duty.id))
    // The log records `pending` for a decision taken back, although the row holds null. For a
    // labour contract the reason key is missing altogether, not set to null.
    await logAct(db, {
      action: 'update',
      entityType: 'contract_obligation',
      entityId: duty.id,
      entityDescription: `${contract.title} ${duty.title}`,
      oldValues: { resolution: duty.resolution },
      // Of a labour contract the reason may name a wage, and more people read the log than may know it.
      newValues: {
        resolution: input.resolution,
        ...(contract.contractType !== 'labor' && { reason: input.reason ?? null }),
      },
    })
    return { contractId: contract.id, id: duty.id, workspaceId: member.workspaceId }
  },
})

export const dutyTools: AgentTool[] = [allocation, revocation, adjustment, resolution, queryDuties]
