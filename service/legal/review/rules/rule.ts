import type { ReviewClauseType, ReviewContractType } from '#domain/legal/review/catalogues.ts'
import { otherSide, type Side } from '../../reading/roles.ts'
import { type ReadContract, type Sentence, sideNamed } from '../reading/contract.ts'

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
  /** In all but such contracts. */
  except?: readonly ReviewContractType[]
}

/** By the calendar: five working days are a week. */
export const daysOf = (figure: string | undefined, unit = '日'): number =>
  Math.round(Number(figure ?? 0) * (unit === '工作日' ? 1.4 : unit.includes('月') ? 30 : 1))

/** "5 个工作日", as the contract says it. */
export const termOf = ([, figure, unit = '日']: readonly (string | undefined)[]): string =>
  `${figure} ${unit === '工作日' || unit === '月' ? `个${unit}` : '天'}`

/** Harms whichever side one reads for. */
export const both = (level: Finding['level'], reason: string, suggestion: string) => (): Finding => ({
  against: 'both',
  level,
  reason,
  suggestion,
})

/** What one side takes for itself harms the other. */
export const againstOther =
  (texts: Omit<Finding, 'against'>) =>
  ({ found }: Pick<Judged, 'found'>): Finding | undefined => {
    const side = sideNamed(found[1])
    return side && { ...texts, against: otherSide(side) }
  }
