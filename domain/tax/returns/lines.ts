import { type Cents, formatPercent } from '../../money.ts'
import type { RateRule } from '../../workspaces/vat.ts'
import { evaluate, type Formula, type Known } from './formula.ts'

export interface ReturnLine {
  field: string
  label: string
  /** Of the authority's form, by which people copy it. */
  official: string
  /** Where it follows from others; else it comes from the books. */
  from?: Formula
  /** People may correct it in a draft: always, or in a year whose first months stand in other books. */
  isInput?: true | 'after takeover'
  /** What to tell at the line while another figure, which it names by {}, is above zero. */
  doubt?: { figure: string; text: string }
  look?: 'strong' | 'due'
  /** Begins a part of the form. */
  section?: string
  /** Of output tax: the rule that decides its rate. The label names the first one. */
  rule?: RateRule
}

/** The rate by which a line was worked out, as a fraction, stands beside it in the return. */
export const rateFieldOf = (field: string): string => `${field}_rate`

/** As people read it: a line of output tax names the rate that was in force. */
export function labelOf({ field, label, rule }: ReturnLine, data: Readonly<Record<string, unknown>>): string {
  const rate = rule && Number(data[rateFieldOf(field)])
  return rate ? label.replace(/[\d.]+%/, formatPercent(rate)) : label
}

/** Whether people may correct it in a return with such data. */
export const isOpenIn = ({ isInput }: ReturnLine, data: Readonly<Record<string, unknown>>): boolean =>
  isInput === true || (isInput === 'after takeover' && data.taken_over !== undefined)

/** Every line of a return, from what is known. A line asks only for those above it. */
export function fillReturn(lines: readonly ReturnLine[], { figures, rates }: Known): Record<string, Cents> {
  const filled = { ...figures }
  for (const { field, from } of lines)
    filled[field] = from ? evaluate(from, { figures: filled, rates }) : (figures[field] ?? 0n)
  return filled
}
