import { and, eq, sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { ContractStatus } from '#domain/legal/contracts/catalogues.ts'
import { editProblems, rowsOfDuties } from '#domain/legal/contracts/edit.ts'
import { type ContractForm, nodesOf, rowsOf } from '#domain/legal/contracts/form.ts'
import type { ContractChange } from '#domain/legal/contracts/inputs.ts'
import type { PaymentNode } from '#domain/legal/contracts/obligations.ts'
import { toCents, toDecimal } from '#domain/money.ts'
import { denied } from '../../core/access/access.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import { announce } from '../../core/events.ts'
import { unlinkFiles, usableFile } from '../../core/files/files.ts'
import { changedMeanwhile, refuse } from '../../core/refusal.ts'
import { seesTerms } from '../../payroll/index.ts'
import { logContract } from './contract-log.ts'
import { addVersion, holdPapers, holdsSameAs } from './contract-papers.ts'
import type { Author } from './create-contract.ts'
import { contractFiles, holdContract } from './find.ts'
import { contractRemoved, contractSaved, type StoredContract } from './happenings.ts'
import { type Companions, statusOf } from './read-contracts.ts'
import { contracts, contractVersions, type StoredContractStatus } from './tables.ts'

/** Having expired follows from the end; somebody who chooses it has to change that. */
function standingWanted(
  { status: wanted }: ContractChange,
  before: StoredContract,
  after: StoredContract,
  today: Day,
): Pick<StoredContract, 'status' | 'terminatedOn'> {
  const status: StoredContractStatus = wanted === 'expired' ? 'active' : (wanted ?? before.status)
  // One that was over and gets a later end is in force again.
  const isNew = wanted === 'expired' && statusOf(before, today) !== 'expired'
  if (isNew && statusOf({ ...after, status }, today) !== 'expired') {
    throw refuse(422, 'CONTRACT_NOT_OVER', '合同尚未到期，请先修改到期日；提前结束的合同请选择“已终止”')
  }
  const terminatedOn = status === 'terminated' ? (before.terminatedOn ?? today) : null
  return { status, terminatedOn }
}

const amountOf = ({ amount }: StoredContract): string => (amount === null ? '' : toDecimal(amount))

const kept = <Value>(wanted: Value | undefined, before: Value): Value => (wanted === undefined ? before : wanted)

/** Money as decimal text, empty for none. An emptied title or party keeps the old one. */
function valuesOf(change: ContractChange, before: StoredContract) {
  return {
    title: change.title || before.title,
    contractNumber: kept(change.contract_number, before.contractNumber),
    contractType: change.contract_type ?? before.contractType,
    partyA: change.party_a || before.partyA,
    partyB: change.party_b || before.partyB,
    counterpartyCreditCode: kept(change.counterparty_credit_code, before.counterpartyCreditCode),
    counterpartyContact: kept(change.counterparty_contact, before.counterpartyContact),
    counterpartyPhone: kept(change.counterparty_phone, before.counterpartyPhone),
    contractSubject: kept(change.contract_subject, before.contractSubject),
    amount: change.amount === undefined ? amountOf(before) : (change.amount?.trim() ?? ''),
    signedDate: kept(change.signed_date, before.signedDate),
    effectiveDate: kept(change.effective_date, before.effectiveDate),
    expiryDate: kept(change.expiry_date, before.expiryDate),
    autoRenewal: change.auto_renewal ?? before.autoRenewal,
    renewalNoticeDays: change.renewal_notice_days ?? before.renewalNoticeDays,
    alertDays: change.alert_days ?? before.alertDays,
    remark: kept(change.remark, before.remark),
  }
}

function check(values: ReturnType<typeof valuesOf>, paymentPlan: ContractForm['paymentPlan']): void {
  const [problem] = editProblems({
    title: values.title,
    party_a: values.partyA,
    party_b: values.partyB,
    amount: values.amount,
    signed_date: values.signedDate ?? '',
    effective_date: values.effectiveDate ?? '',
    expiry_date: values.expiryDate ?? '',
    auto_renewal: values.autoRenewal,
    renewal_notice_days: String(values.renewalNoticeDays),
    payment_plan: paymentPlan,
  })
  if (problem) throw refuse(422, 'VALIDATION_ERROR', problem.message)
}

const setFile = async (author: Author, before: StoredContract, url: string | null | undefined) => {
  if (url === undefined || url === before.fileUrl) return {}
  if (url === null) return { fileUrl: null, fileName: null }
  const { db } = author
  const file = await usableFile(db, author, url)
  const isSame = and(eq(contracts.id, before.id), holdsSameAs(file, sql`${contracts}.file_url`))
  if ((await db.$count(contracts, isSame)) > 0) return {}
  const fileName = file.title
  const isReplaced = and(eq(contractVersions.contractId, before.id), eq(contractVersions.versionType, 'original'))
  await db.update(contractVersions).set({ versionType: 'superseded' }).where(isReplaced)
  await addVersion(author, before, 'original', { fileUrl: url, fileName })
  return { fileUrl: url, fileName }
}

/** What people know of a contract that a change can reach. */
export interface ContractValues extends ReturnType<typeof valuesOf> {
  status: ContractStatus
  paymentPlan?: PaymentNode[]
}

/** What a contract becomes by a change, where it can take it. It is held, so it stays as it was told. */
export async function prepareChange(
  { db, member, now }: Author,
  id: string,
  change: ContractChange,
  { obligationsOf }: Pick<Companions, 'obligationsOf'>,
) {
  const before = await holdContract(db, member, id)
  if (change.updated_at && change.updated_at !== before.updatedAt.toISOString()) {
    throw changedMeanwhile(`合同“${before.title}”已被其他人修改，请关闭后重新打开再编辑`)
  }
  // Nobody may put a contract out of their own sight.
  if (change.contract_type === 'labor' && before.contractType !== 'labor' && !seesTerms(member)) {
    throw denied('PERMISSION_NOT_GRANTED')
  }
  const today = await companyDay(db, now)
  const values = valuesOf(change, before)
  const plan = change.payment_plan && rowsOf(change.payment_plan)
  // Of one that was ended early, only a part of the plan is left.
  const isPlanWhole = before.status !== 'terminated'
  const isTotalNew = values.amount !== amountOf(before) && isPlanWhole
  const duties = plan || isTotalNew ? rowsOfDuties(await obligationsOf(db, id, today)) : []
  check(values, plan ?? duties)
  const content = { ...values, amount: values.amount ? toCents(values.amount) : null }
  const written = { ...content, ...standingWanted(change, before, { ...before, ...content }, today) }
  const wanted: ContractValues = {
    ...values,
    status: statusOf({ ...before, ...written }, today),
    ...(plan && { paymentPlan: nodesOf(plan) }),
  }
  const known: ContractValues = {
    ...valuesOf({}, before),
    status: statusOf(before, today),
    paymentPlan: nodesOf(duties),
  }
  return { before, written, known, wanted }
}

export async function changeContract(
  author: Author,
  id: string,
  change: ContractChange,
  companions: Pick<Companions, 'obligationsOf'>,
): Promise<StoredContract> {
  const { db, user, now } = author
  const { before, written, wanted } = await prepareChange(author, id, change, companions)
  const { paymentPlan } = wanted
  const file = await setFile(author, before, change.file_url)
  const [contract] = await db
    .update(contracts)
    .set({ ...written, ...file, updatedAt: now })
    .where(eq(contracts.id, id))
    .returning()
  if (!contract) throw new Error('the changed contract is not visible')
  if (change.file_url !== undefined) await holdPapers(author, id)
  const news = { contract, before, userId: user.id, now }
  await announce(db, contractSaved, paymentPlan ? { ...news, paymentPlan } : news)
  await logContract(db, 'update', contract, before)
  return contract
}

export async function removeContract({ db, member }: Author, id: string): Promise<void> {
  const contract = await holdContract(db, member, id)
  await announce(db, contractRemoved, { contract })
  await db.delete(contracts).where(eq(contracts.id, id))
  await unlinkFiles(db, contractFiles, id)
  await logContract(db, 'delete', contract)
}
