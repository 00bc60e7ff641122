/*
 * Lays out the facts of a contract as a draft for the ledger, seen from the company that reads it.
 * It first settles which of the two parties is the company, because the type, the direction of the
 * payments and the names all depend on that. A payment plan or a term that doesn't hold together
 * is left out whole, with a warning, so that a person fills it in.
 */
import { usualAlertDays, usualNoticeDays } from '#domain/legal/contracts/catalogues.ts'
import type { ContractDraft } from '#domain/legal/contracts/draft.ts'
import { planProblems, rowsOf } from '#domain/legal/contracts/form.ts'
import type { IntakeFile } from '#domain/legal/contracts/intake-api.ts'
import { isNamed, type Party } from '../reading/parties.ts'
import { type Facts, warningsOf } from './facts.ts'

export interface Company {
  name: string
  legalName: string | null
  unifiedSocialCreditCode: string | null
  /**
   * Stands in the draft when the contract names no currency.
   */
  currency: string
}

/**
 * An equal credit code is enough, however the name is written. A party without a code can match by
 * its name only.
 */
const isCompany = (party: Party | undefined, company: Company): boolean =>
  party !== undefined &&
  ((party.creditCode !== undefined && party.creditCode === company.unifiedSocialCreditCode) ||
    isNamed(company, party.name))

const sellers = /出卖人|卖方|供方|供应方|供货方/
const buyers = /买受人|买方|需方|采购方/

/** The same paper is a purchase for one side and a sale for the other; whoever buys is usually named first. */
function typeFor({ type }: Facts, own: Party | undefined, other: Party | undefined, isSecond: boolean) {
  // Only purchase and sale depend on the side; any other type that was found stands.
  if (type && type !== 'purchase' && type !== 'sales') return type
  const isSeller = sellers.test(own?.role ?? '') || buyers.test(other?.role ?? '')
  const isBuyer = buyers.test(own?.role ?? '') || sellers.test(other?.role ?? '')
  // Roles decide only if they point one way. An own role of “供方” gives a sale, and so does “需方” on
  // the other side alone; if both or neither apply, the order of the parties has to do.
  if (isSeller !== isBuyer) return isSeller ? 'sales' : 'purchase'
  if (type === 'purchase' && isSecond) return 'sales'
  return type ?? 'other'
}

/**
 * The confidence is the share of these seven that were found: five of them give 5/7, about 0.71.
 */
const sought = ['title', 'a', 'b', 'amount', 'signed', 'start', 'end'] as const

/** From what a contract says to what the ledger keeps: our own side first, whichever of the two it is. */
interface Source {
  file: IntakeFile
  draftId: string
  /** Of the file, whatever it says. */
  warnings: readonly string[]
  now: Date
}

export function draftOf(
  facts: Facts,
  company: Company,
  { file, draftId, warnings: ofFile, now }: Source,
): ContractDraft {
  // If neither party is the company, `side` stays undefined and a is treated as the own side, b as
  // the counterparty.
  const { a, b } = facts
  const side = isCompany(a, company) ? 'a' : isCompany(b, company) ? 'b' : undefined
  const [own, other] = side === 'b' ? [b, a] : [a, b]
  const contractType = typeFor(facts, own, other, side === 'b')
  const usual = contractType === 'sales' ? 'receivable' : 'payable'
  // A payer counts only when the own side is known. If a pays and the company is b, the payment is
  // receivable; otherwise the usual direction of the type applies.
  const paymentPlan = facts.payments.map(({ label, percentage, amount, day, payer }, place) => ({
    sequenceNo: place + 1,
    label,
    ...(percentage !== undefined && { percentage }),
    amount,
    expectedDate: day,
    direction: payer && side ? (payer === side ? ('payable' as const) : ('receivable' as const)) : usual,
  })) satisfies ContractDraft['paymentPlan']
  const isPlanRight = planProblems({ amount: facts.amount ?? '', paymentPlan: rowsOf(paymentPlan) }).length === 0
  // The same service is sold by one and bought by the other.
  const isSided = usual === 'receivable' || contractType === 'purchase' || facts.payments.every(({ payer }) => payer)
  // Days are text with the year first, so comparing them as text gives their order. A term that
  // starts and ends on one day passes.
  const isTermRight = !(facts.start && facts.end && facts.start > facts.end)
  const warnings = [
    ...ofFile,
    ...warningsOf(facts.open),
    ...(side || !(a || b) ? [] : ['合同双方都不是本企业，请核对本方和对方名称']),
    ...(isPlanRight ? [] : ['付款计划未能完整识别，请手工填写']),
    ...(isSided ? [] : ['付款计划未写明由谁付款，请核对应收或应付']),
    ...(facts.renews && !facts.end ? ['合同约定自动续约，请填写结束日期并勾选“自动续约”'] : []),
    ...(isTermRight ? [] : ['合同期限前后不一致，请手工填写']),
  ]
  return {
    draftId,
    title: facts.title ?? '',
    contractNumber: facts.number,
    contractType,
    partyA: side || !own ? company.name : own.name,
    counterpartyName: other?.name ?? '',
    counterpartyCreditCode: other?.creditCode,
    counterpartyContact: other?.contact,
    counterpartyPhone: other?.phone,
    contractSubject: facts.subject,
    amount: facts.amount,
    currency: facts.currency ?? company.currency,
    signedDate: facts.signed,
    startDate: isTermRight ? facts.start : undefined,
    endDate: isTermRight ? facts.end : undefined,
    // Without an end there is nothing that could be renewed.
    autoRenewal: facts.renews === true && isTermRight && facts.end !== undefined,
    renewalNoticeDays: facts.noticeDays ?? usualNoticeDays,
    alertDays: [...usualAlertDays],
    status: 'active',
    attachment: { ...file, uploadedAt: now.toISOString() },
    paymentPlan: isPlanRight ? paymentPlan : [],
    extraction: {
      sourceKind: 'file',
      confidence: sought.filter((field) => facts[field] !== undefined).length / sought.length,
      warnings: [...new Set(warnings)],
    },
  }
}

/** What a contract can't do without. */
export const missingIn = ({ title, counterpartyName }: ContractDraft): string[] => [
  ...(title ? [] : ['合同名称']),
  ...(counterpartyName ? [] : ['对方名称']),
]
