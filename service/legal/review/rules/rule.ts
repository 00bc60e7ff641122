import type { ReviewClauseType, ReviewContractType } from '#domain/legal/review/catalogues.ts'
import type { ReadContract, Sentence } from '../reading/contract.ts'
import type { Side } from '../reading/plain.ts'

export interface Finding {
  /** Whom it harms; for the other one the clause is harmless. */
  against: Side | 'both'
  level: 'red' | 'yellow'
  reason: string
  suggestion: string
}

/** Beyond these a term is pointed out; a playbook may set its own. */
export interface Limits {
  /** Until the other side pays. */
  paymentDays: number
  /** In percent of the price, before anything is delivered. */
  prepaid: number
  /** In percent for each day. */
  dailyPenalty: number
}
export const usualLimits: Limits = { paymentDays: 30, prepaid: 50, dailyPenalty: 0.05 }

export interface Judged {
  found: RegExpExecArray
  plain: string
  sentence: Sentence
  contract: ReadContract
  limits: Limits
}

export interface Rule {
  clause: ReviewClauseType
  sign: RegExp
  judge: (judged: Judged) => Finding | undefined
  /** Only in such contracts. */
  types?: readonly ReviewContractType[]
}

/** Months, weeks and days as days. */
export const daysOf = (figure: string | undefined, unit = '日'): number =>
  Number(figure ?? 0) * (unit.includes('月') ? 30 : unit.includes('年') ? 365 : 1)
