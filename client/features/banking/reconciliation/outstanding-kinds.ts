/*
 * Holds the texts and the direction of the four kinds of outstanding entries, plus two small tests
 * that several screens share.
 */
import type { OutstandingEntries, OutstandingKind } from '#domain/banking/reconciliation/api.ts'
import { toCents } from '#domain/money.ts'

interface KindTexts {
  title: string
  /**
   * Money coming in, whichever side has recorded it; screens derive sign, colour and icon from it.
   */
  isReceived: boolean
  /** Which side holds it already. */
  heldBy: string
}

const byBooks = '企业已记账，银行尚未入账'
const byBank = '银行已入账，企业尚未记账'

/** In the order in which screens show them. */
export const outstandingKinds: Record<OutstandingKind, KindTexts> = {
  companyRecordedBankNot: { title: '企业已收、银行未收', isReceived: true, heldBy: byBooks },
  companyPaidBankNot: { title: '企业已付、银行未付', isReceived: false, heldBy: byBooks },
  bankRecordedCompanyNot: { title: '银行已收、企业未收', isReceived: true, heldBy: byBank },
  bankPaidCompanyNot: { title: '银行已付、企业未付', isReceived: false, heldBy: byBank },
}

/**
 * Goes by the listed entries, not by the total, and keeps the order of the record above.
 */
export const filledKinds = (entries: OutstandingEntries) =>
  (Object.keys(outstandingKinds) as OutstandingKind[]).filter((kind) => entries[kind].transactions.length > 0)

export const isZero = (amount: string): boolean => toCents(amount) === 0n
