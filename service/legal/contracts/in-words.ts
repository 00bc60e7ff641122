/*
 * Holds the labels and value formats that spell out contracts and their payments for a person. A
 * table gives each field a label, a label with a formatter, or unsaid for what is left out.
 * wordsIn returns such a table for the values of a contract, while draftInWords first looks up the
 * names of partner and file and then returns finished fields. Both use the same wording for
 * payments and alert days.
 */
import { eq } from 'drizzle-orm'
import { ContractStatusLabels, ContractTypeLabels } from '#domain/legal/contracts/catalogues.ts'
import { ContractEditLabels } from '#domain/legal/contracts/edit.ts'
import { type CheckedDraft, ContractFormLabels } from '#domain/legal/contracts/form.ts'
import { PaymentDirectionLabels, type PaymentNode } from '#domain/legal/contracts/obligations.ts'
import { formatAmount } from '#domain/money.ts'
import { fieldsOf, named, unsaid, type Words } from '../../agent/index.ts'
import type { Db } from '../../core/database/database.ts'
import { fileNames } from '../../core/files/files.ts'
import { partners } from '../../dimensions/tables.ts'
import type { ContractValues } from './change-contract.ts'

/**
 * [30, 7] becomes 到期前 30、7 天. An empty list gives an empty text, not a phrase with a gap in it.
 */
const beforeTheEnd = (days: readonly number[]): string => (days.length > 0 ? `到期前 ${days.join('、')} 天` : '')

/**
 * Payments are formatted in the currency handed in, that of the contract they belong to.
 */
const paymentsIn = (currency: string): Words<PaymentNode> => ({
  label: '名称',
  direction: named('方向', PaymentDirectionLabels),
  amount: ['金额', (amount) => formatAmount(amount, currency)],
  percentage: ['比例', (share) => `${share}%`],
  expectedDate: '日期',
  terms: '付款条件',
  id: unsaid,
  sequenceNo: unsaid,
})

const listed = (label: string, currency: string) => ({
  label,
  words: paymentsIn(currency),
  // Pairs a payment with its stored one, so an edit shows as old and new value of the same entry.
  // A payment without an id counts as added.
  idOf: ({ id }: PaymentNode) => id,
})

/**
 * Made anew for a currency because a formatter gets only the value of its own field, not the
 * contract around it.
 */
export const wordsIn = (currency: string): Words<ContractValues> => ({
  title: ContractEditLabels.title,
  contractNumber: ContractEditLabels.contract_number,
  contractType: named(ContractEditLabels.contract_type, ContractTypeLabels),
  status: named(ContractEditLabels.status, ContractStatusLabels),
  partyA: ContractEditLabels.party_a,
  partyB: ContractEditLabels.party_b,
  counterpartyCreditCode: ContractEditLabels.counterparty_credit_code,
  counterpartyContact: ContractEditLabels.counterparty_contact,
  counterpartyPhone: ContractEditLabels.counterparty_phone,
  contractSubject: ContractEditLabels.contract_subject,
  amount: [ContractEditLabels.amount, (amount) => formatAmount(amount, currency)],
  signedDate: ContractEditLabels.signed_date,
  effectiveDate: ContractEditLabels.effective_date,
  expiryDate: ContractEditLabels.expiry_date,
  autoRenewal: ContractEditLabels.auto_renewal,
  renewalNoticeDays: ContractEditLabels.renewal_notice_days,
  alertDays: [ContractEditLabels.alert_days, beforeTheEnd],
  paymentPlan: listed(ContractEditLabels.payment_plan, currency),
  remark: ContractEditLabels.remark,
})

/** A new contract, with its file and its partner by their own names. */
export async function draftInWords(db: Db, draft: CheckedDraft) {
  // Taken out first because some formatters need a second field. The notice days are told with the
  // renewal: 30 days read 是，提前 30 天提醒, which is why renewalNoticeDays itself is unsaid below.
  const { counterpartyPartnerId: partnerId, attachment, currency, renewalNoticeDays } = draft
  // No query is made without a chosen partner. If the id finds no row, the text says 已删除 rather
  // than failing.
  const [partner] = partnerId ? await db.select().from(partners).where(eq(partners.id, partnerId)) : []
  const fileName = await fileNames(db, attachment ? [attachment.fileUrl] : [])
  const labels = ContractFormLabels
  const words: Words<CheckedDraft> = {
    title: labels.title,
    contractNumber: labels.contractNumber,
    contractType: named(labels.contractType, ContractTypeLabels),
    status: named(labels.status, ContractStatusLabels),
    partyA: labels.partyA,
    counterpartyName: labels.counterpartyName,
    counterpartyPartnerId: [labels.counterpartyPartnerId, () => partner?.name ?? '已删除'],
    counterpartyCreditCode: labels.counterpartyCreditCode,
    counterpartyContact: labels.counterpartyContact,
    counterpartyPhone: labels.counterpartyPhone,
    amount: [labels.amount, (amount) => formatAmount(amount, currency)],
    currency: labels.currency,
    signedDate: labels.signedDate,
    startDate: labels.startDate,
    endDate: labels.endDate,
    autoRenewal: [labels.autoRenewal, (isOn) => (isOn ? `是，提前 ${renewalNoticeDays} 天提醒` : '')],
    renewalNoticeDays: unsaid,
    alertDays: [labels.alertDays, beforeTheEnd],
    paymentPlan: listed(labels.paymentPlan, currency),
    attachment: [labels.attachment, ({ fileUrl }) => fileName(fileUrl)],
    contractSubject: labels.contractSubject,
    remark: labels.remark,
    // Whoever has read the contract may have written these: they are no warnings of ours.
    extraction: ['识别提示', ({ warnings }) => warnings.join('；')],
    draftId: unsaid,
  }
  return fieldsOf(words, draft)
}
