import type { Cents } from '../../money.ts'
import { evaluate, type Formula, type Known } from './formula.ts'

export interface ReturnLine {
  field: string
  label: string
  /** Of the authority's form, by which people copy it. */
  official: string
  /** Where it follows from others; else it comes from the books. */
  from?: Formula
  /** People may correct it in a draft. */
  isInput?: boolean
  look?: 'strong' | 'due'
  /** Begins a part of the form. */
  section?: string
}

/** Every line of a return, from what is known. A line asks only for those above it. */
export function fillReturn(lines: readonly ReturnLine[], { figures, rates }: Known): Record<string, Cents> {
  const filled = { ...figures }
  for (const { field, from } of lines)
    filled[field] = from ? evaluate(from, { figures: filled, rates }) : (figures[field] ?? 0n)
  return filled
}
