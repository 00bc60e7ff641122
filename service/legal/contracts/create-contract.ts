/*
 * Stores a checked draft as a contract row, with a number, a counterparty partner, a first version
 * and a log entry. Partner and number are settled before the insert because the row carries both;
 * the version, the hold on the file, the announcement and the log follow it because they take the
 * stored row. The pair of workspace and draft id lets a draft become a contract just once, and a
 * second save ends in a refusal naming the first. The steps share the author's db handle.
 */
import { eq, sql } from 'drizzle-orm'
import { yearOf } from '#domain/dates.ts'
import type { CheckedDraft } from '#domain/legal/contracts/form.ts'
import { toCents } from '#domain/money.ts'
import type { Member } from '../../core/access/access.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { announce } from '../../core/events.ts'
import { newId } from '../../core/ids.ts'
import { type Refusal, refuse } from '../../core/refusal.ts'
import { partnerFor } from '../../dimensions/index.ts'
import { partners } from '../../dimensions/tables.ts'
import { logContract } from './contract-log.ts'
import { addVersion, holdPapers } from './contract-papers.ts'
import { contractSaved, type StoredContract } from './happenings.ts'
import { contractNumbers, contracts } from './tables.ts'

export interface Author {
  db: Db
  member: Member
  user: { id: string }
  now: Date
}

/**
 * Counts per workspace and year in a single upsert: the first call of a year inserts 1, and later
 * ones add 1 inside the database, so two calls at once can't draw the same count. With last at 7
 * in 2026 the next is HT-2026-0008. padStart only fills up, so 10000 keeps its five digits.
 */
async function takeNumber({ db, member, now }: Author): Promise<string> {
  const year = yearOf(await companyDay(db, now))
  const [row] = await db
    .insert(contractNumbers)
    .values({ workspaceId: member.workspaceId, year, last: 1 })
    .onConflictDoUpdate({
      target: [contractNumbers.workspaceId, contractNumbers.year],
      set: { last: sql`${contractNumbers.last} + 1` },
    })
    .returning()
  return `HT-${year}-${String(row?.last ?? 1).padStart(4, '0')}`
}

/** Only who buys from us or sells to us: employees, lenders and shareholders are no customers and suppliers. */
function roleOf({ contractType, paymentPlan: [first] }: CheckedDraft): 'customer' | 'supplier' | undefined {
  if (contractType === 'sales') return 'customer'
  if (contractType === 'purchase') return 'supplier'
  // These three kinds can run either way, so the direction of the first payment decides. Without a
  // payment, or for a kind not named here, there is no role and partnerOf gives null.
  if (!['service', 'rental', 'consultant'].includes(contractType) || !first) return undefined
  return first.direction === 'receivable' ? 'customer' : 'supplier'
}

async function partnerOf({ db }: Author, draft: CheckedDraft): Promise<string | null> {
  const { counterpartyPartnerId: chosen, counterpartyName: name, counterpartyCreditCode: creditCode } = draft
  // A chosen partner wins over the typed name and credit code, but a stale id is refused instead
  // of being replaced by a partner made from the name.
  if (chosen) {
    if ((await db.$count(partners, eq(partners.id, chosen))) > 0) return chosen
    throw refuse(422, 'PARTNER_NOT_FOUND', '所选客户或供应商已不存在，请重新选择或改为手工填写')
  }
  const role = roleOf(draft)
  return role ? partnerFor(db, { name, creditCode, role }) : null
}

export const alreadySaved = ({ id, title }: Pick<StoredContract, 'id' | 'title'>): Refusal =>
  refuse(409, 'CONTRACT_ALREADY_SAVED', `这份合同已保存为“${title}”，请在合同台账中打开后修改`, { contract_id: id })

export async function savedFrom(db: Db, draftId: string): Promise<StoredContract | undefined> {
  const [saved] = await db.select().from(contracts).where(eq(contracts.draftId, draftId))
  return saved
}

/** With its first version; its duties and reminders are made by those who answer for them. */
export async function createContract(author: Author, draft: CheckedDraft): Promise<StoredContract> {
  const { db, member, user, now } = author
  const { workspaceId } = member
  // A draft without an id gets a fresh one, so only a draft that brings its own id is kept from
  // being saved twice.
  const draftId = draft.draftId ?? newId(now.getTime())
  const { attachment } = draft
  const row = {
    workspaceId,
    id: newId(now.getTime()),
    draftId,
    title: draft.title,
    contractType: draft.contractType,
    partyA: draft.partyA,
    partyB: draft.counterpartyName,
    counterpartyPartnerId: await partnerOf(author, draft),
    counterpartyCreditCode: draft.counterpartyCreditCode ?? null,
    counterpartyContact: draft.counterpartyContact ?? null,
    counterpartyPhone: draft.counterpartyPhone ?? null,
    contractSubject: draft.contractSubject ?? null,
    amount: draft.amount === undefined ? null : toCents(draft.amount),
    currency: draft.currency,
    signedDate: draft.signedDate ?? null,
    effectiveDate: draft.startDate ?? null,
    expiryDate: draft.endDate ?? null,
    autoRenewal: draft.autoRenewal,
    renewalNoticeDays: draft.renewalNoticeDays,
    alertDays: draft.alertDays,
    status: draft.status,
    remark: draft.remark ?? null,
    fileUrl: attachment?.fileUrl ?? null,
    fileName: attachment?.fileName ?? null,
    extraction: draft.extraction,
    createdBy: user.id,
    createdAt: now,
    updatedAt: now,
  }
  // Drawn only if the draft brings no number, and after partnerOf has run, so a refused partner
  // uses up no number.
  const contractNumber = draft.contractNumber ?? (await takeNumber(author))
  const [contract] = await db
    .insert(contracts)
    .values({ ...row, contractNumber })
    .onConflictDoNothing({ target: [contracts.workspaceId, contracts.draftId] })
    .returning()
  // On a conflict the insert returns no row instead of failing, so an empty result means the draft
  // was saved before.
  if (!contract) {
    const saved = await savedFrom(db, draftId)
    throw saved ? alreadySaved(saved) : new Error('the new contract is not visible')
  }
  await addVersion(author, contract, 'original', contract)
  if (contract.fileUrl) await holdPapers(author, contract.id)
  // The payment plan comes from the draft because the row has no field for it, and leaving out the
  // former state marks the contract as new.
  await announce(db, contractSaved, { contract, paymentPlan: draft.paymentPlan, userId: user.id, now })
  await logContract(db, 'create', contract)
  return contract
}
