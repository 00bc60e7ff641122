/*
 * Links documents to the payment duties of contracts, and adjusts or revokes these links.
 * Allocating and adjusting each run their check first: the duty is found for the member, the
 * document must stand in the right currency, and the amount must fit what the document has left.
 * The checks are exported too, so they can be run without writing anything. Revoking needs no more
 * than the confirmed link. Each change is logged after its row was written.
 */
import { and, eq } from 'drizzle-orm'
import { type EvidenceType, EvidenceTypeLabels } from '#domain/legal/contracts/obligations.ts'
import { provesAmount } from '#domain/legal/duties/duty.ts'
import { formatAmount, notBelowZero, toDecimal } from '#domain/money.ts'
import type { Member } from '../../core/access/access.ts'
import { logAct } from '../../core/audit/audit.ts'
import { clashesWith, type Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { type Evidence, type EvidenceKey, filesOfContract, keyOf, standingEvidence } from './documents.ts'
import { type FoundDuty, findDuty } from './find-duty.ts'
import { takenOf } from './shares.ts'
import { contractEvidenceLinks as links } from './tables.ts'

/** For whom and when, and whether what is read has to stay so until it is written. */
export interface Asking {
  db: Db
  member: Member
  userId: string
  now: Date
  /**
   * Has to be true where a write follows; otherwise two people could each find the same amount
   * free and both take it.
   */
  isHeld: boolean
}

/**
 * Revoked links stay in the table, so lookups have to ask for confirmed ones, or a revoked link
 * would still count.
 */
const isConfirmed = eq(links.status, 'confirmed')

const nameOf = ({ type, name }: Evidence): string => `${EvidenceTypeLabels[type]} ${name}`

async function findEvidence({ db, isHeld }: Asking, key: EvidenceKey, currency: string): Promise<Evidence> {
  const found = await standingEvidence(db, [{ ...key, currency }], { isHeld })
  // The map holds only documents that stand in this currency. A missing key therefore covers
  // several causes, which the refusal names together.
  const evidence = found.get(keyOf(key))
  if (evidence) return evidence
  const label = EvidenceTypeLabels[key.type]
  throw refuse(422, 'EVIDENCE_NOT_VALID', `这份${label}不存在、已作废或币种不同，请刷新后重新选择`)
}

/** Never above what the document says, whoever else takes of it at the same time. */
async function checkFree(
  { db }: Asking,
  evidence: Evidence,
  { amount, currency, but }: { amount: bigint; currency: string; but?: string },
): Promise<void> {
  // On adjusting, the link's own old amount must not count against the new one, so that link is
  // left out. Of a document over 100 with 60 in this link and 30 elsewhere, 70 is free and not 10.
  const taken = (await takenOf(db, [evidence], currency, { but }))(evidence)
  // Amounts in different currencies can't be subtracted from each other, so this has to be settled
  // before the free amount is worked out.
  if (taken.isInOtherCurrency) {
    throw refuse(409, 'EVIDENCE_IN_OTHER_CURRENCY', `${nameOf(evidence)}已用于其他币种的付款，请选择别的证据`)
  }
  // A document without an amount has 0 to give. One that is taken beyond its amount also shows 0,
  // not a negative figure.
  const free = notBelowZero((evidence.amount ?? 0n) - taken.amount)
  if (amount <= free) return
  throw refuse(
    409,
    'EVIDENCE_AMOUNT_EXCEEDED',
    `${nameOf(evidence)}还可分配 ${formatAmount(free, currency)}，请调整金额后重试`,
  )
}

/** What the duty's other links of this kind prove by now. */
async function openOf({ db }: Asking, { duty, contract }: FoundDuty, type: EvidenceType): Promise<bigint> {
  // Each type of evidence is reckoned by itself. With 400 of 1,000 linked in one type, 600 is open
  // for that type and still 1,000 for another.
  const linked = await db
    .select()
    .from(links)
    .where(and(eq(links.obligationId, duty.id), eq(links.evidenceType, type), isConfirmed))
  const { currency } = contract
  const standing = await standingEvidence(
    db,
    linked.map(({ evidenceId: id }) => ({ type, id, currency })),
  )
  // A link stays confirmed when its document is voided. Leaving such links out of the sum opens
  // the duty again for another document.
  const proved = linked
    .filter(({ evidenceId: id }) => standing.has(keyOf({ type, id })))
    .reduce((sum, { allocatedAmount }) => sum + (allocatedAmount ?? 0n), 0n)
  return notBelowZero(duty.plannedAmount - proved)
}

export interface Allocation {
  obligationId: string
  evidenceType: EvidenceType
  evidenceId: string
  /** Null for evidence without an amount. */
  amount: bigint | null
  reason?: string | undefined
  matchMethod?: string | undefined
  confidence?: number | undefined
}

const linkedAlready = () =>
  refuse(409, 'EVIDENCE_LINKED_ALREADY', '这份证据已关联到该付款节点，如需修改请使用“调整金额”')

/** Whether a document may prove the duty with this amount. */
export async function checkAllocation(
  asking: Asking,
  { obligationId, evidenceType: type, evidenceId: id, amount }: Allocation,
): Promise<FoundDuty & { evidence: Evidence }> {
  const { db, member, isHeld } = asking
  const found = await findDuty(db, member, obligationId, { isHeld })
  const { duty, contract } = found
  const evidence = await findEvidence(asking, { type, id }, contract.currency)
  const ofDuty = and(eq(links.obligationId, duty.id), eq(links.evidenceType, type), eq(links.evidenceId, id))
  // Asked before the amounts, so that someone who picks the same document twice is told to adjust
  // the link, not that too little is left.
  const [known] = await db.select({ id: links.id }).from(links).where(and(ofDuty, isConfirmed))
  if (known) throw linkedAlready()
  // Kinds that prove no amount end here: the file must belong to this very contract, and neither
  // direction nor amount is looked at.
  if (!provesAmount(type)) {
    const own = await filesOfContract(db, contract.id)
    if (!own.some((file) => file.id === id)) throw notFound('合同附件')
    return { ...found, evidence }
  }
  // Null means that the document has no direction, and it passes. Otherwise income fits only a
  // receivable: for a payable duty, true differs from false and is refused.
  if (evidence.isIncome !== null && evidence.isIncome !== (duty.direction === 'receivable')) {
    const [is, needed] = evidence.isIncome ? ['收款', '应付'] : ['付款', '应收']
    throw refuse(422, 'EVIDENCE_DIRECTION_WRONG', `${nameOf(evidence)}是${is}，不能证明${needed}款项，请选择别的证据`)
  }
  // Null is allowed only for the kinds that have returned above.
  if (amount === null) throw refuse(422, 'EVIDENCE_AMOUNT_MISSING', '请填写分配金额')
  // The amount has to fit both the document and the duty. With 300 free in the document and 250
  // open in the duty, an amount of 300 passes here but is refused below.
  await checkFree(asking, evidence, { amount, currency: contract.currency })
  const open = await openOf(asking, found, type)
  if (amount > open) {
    const left = formatAmount(open, contract.currency)
    throw refuse(409, 'OBLIGATION_AMOUNT_EXCEEDED', `“${duty.title}”还差 ${left}，请调整金额后重试`)
  }
  return { ...found, evidence }
}

export async function allocateEvidence(asking: Asking, allocation: Allocation): Promise<{ id: string }> {
  const { db, member, userId, now } = asking
  const found = await checkAllocation(asking, allocation)
  const { contract } = found
  const { obligationId, evidenceType, evidenceId, amount, reason, matchMethod, confidence } = allocation
  // A kind that proves no amount is stored with null even if the caller gave a figure;
  // checkAdjustment recognises such links by that null.
  const row = {
    workspaceId: member.workspaceId,
    id: newId(now.getTime()),
    obligationId,
    evidenceType,
    evidenceId,
    allocatedAmount: provesAmount(evidenceType) ? amount : null,
    currency: contract.currency,
    reason,
    matchMethod,
    confidence,
    createdBy: userId,
    createdAt: now,
  }
  await db
    .insert(links)
    .values(row)
    .catch((error: unknown) => {
      // Another request may have inserted the same link after the check. The database then refuses
      // this one, and the caller gets the same answer as from the check; other errors pass through
      // unchanged.
      throw clashesWith(error, 'contract_evidence_links_once') ? linkedAlready() : error
    })
  await logEvidence(asking, 'match', found, row)
  return { id: row.id }
}

/** More people read the log than may know a wage. */
const logEvidence = (
  { db }: Asking,
  action: 'match' | 'update' | 'unmatch',
  { duty, contract }: FoundDuty,
  {
    id,
    evidenceType,
    evidenceId,
    allocatedAmount,
  }: Pick<Link, 'id' | 'evidenceType' | 'evidenceId' | 'allocatedAmount'>,
) => {
  const amount = allocatedAmount === null ? null : toDecimal(allocatedAmount)
  // For a labor contract the entry still tells what was done to which duty, but the document's id
  // and the amount are left out.
  const isOpen = contract.contractType !== 'labor'
  return logAct(db, {
    action,
    entityType: 'contract_evidence',
    entityId: id,
    entityDescription: `${contract.title} ${duty.title}：${EvidenceTypeLabels[evidenceType]}`,
    ...(isOpen && { newValues: { evidence_id: evidenceId, allocated_amount: amount } }),
  })
}

type Link = typeof links.$inferSelect

/** A confirmed link of the duty; it can't change meanwhile where the duty is held. */
export async function findLink(
  { db, member, isHeld }: Asking,
  obligationId: string,
  linkId: string,
): Promise<FoundDuty & { link: Link }> {
  const found = await findDuty(db, member, obligationId, { isHeld })
  // The link must belong to the duty that was found for this member; the id of another duty's link
  // ends as not found.
  const wanted = and(eq(links.id, existingId(linkId, '证据关联')), eq(links.obligationId, found.duty.id), isConfirmed)
  const [link] = await db.select().from(links).where(wanted)
  if (!link) throw notFound('证据关联')
  return { ...found, link }
}

export interface Adjustment {
  obligationId: string
  linkId: string
  amount: bigint
  reason?: string | undefined
}

export async function checkAdjustment(asking: Asking, { obligationId, linkId, amount }: Adjustment) {
  const found = await findLink(asking, obligationId, linkId)
  const { evidenceType: type, evidenceId: id, currency, allocatedAmount } = found.link
  if (allocatedAmount === null) throw refuse(422, 'EVIDENCE_WITHOUT_AMOUNT', '这份资料不计金额，无需调整')
  // Looked up again, because the document may have been voided since it was linked.
  const evidence = await findEvidence(asking, { type, id }, currency)
  await checkFree(asking, evidence, { amount, currency, but: linkId })
  return { ...found, evidence }
}

export async function adjustEvidence(asking: Asking, adjustment: Adjustment): Promise<{ id: string }> {
  const { amount, linkId, reason } = adjustment
  const found = await checkAdjustment(asking, adjustment)
  // Drizzle skips undefined values, so an adjustment without a reason keeps the earlier one.
  await asking.db.update(links).set({ allocatedAmount: amount, reason }).where(eq(links.id, linkId))
  // The link found still carries the old amount, so the new one is laid over it for the log.
  await logEvidence(asking, 'update', found, { ...found.link, allocatedAmount: amount })
  return { id: linkId }
}

/** Its document is free for other duties again. */
export async function revokeEvidence(
  asking: Asking,
  { obligationId, linkId, reason }: Omit<Adjustment, 'amount'>,
): Promise<{ id: string }> {
  const { db, userId, now } = asking
  const found = await findLink(asking, obligationId, linkId)
  // The row is kept with who revoked it, when and why. The document isn't looked up, so a link can
  // be revoked even after its document was voided.
  const revoked = { status: 'revoked', revokedBy: userId, revokedAt: now, revokeReason: reason } as const
  await db.update(links).set(revoked).where(eq(links.id, linkId))
  await logEvidence(asking, 'unmatch', found, found.link)
  return { id: linkId }
}
