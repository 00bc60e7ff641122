/*
 * Decides whether two dated rules could both hold for one company on one day. Same tax, a common
 * day and related places are checked first, and only then comes the search for a company that
 * meets both sets of conditions. That search tries sample values for each field by itself, taken
 * from the known values and from the conditions.
 */
import type { Day } from '../../dates.ts'
import { placesAround } from '../../regions/index.ts'
import { taxFactsOf, taxOfRule } from '../facts.ts'
import { type DatedRule, isMet, type TaxRuleCondition } from '../rules.ts'

export interface Contender
  extends Pick<DatedRule, 'conditions' | 'effectiveFrom' | 'effectiveTo' | 'selectionEndDate' | 'priority'> {
  ruleType: string
  jurisdiction: string
}

/** Just beside a limit, another side of a condition begins. */
const leastStep = 0.01

/** Whether a company can be such that all these conditions hold for it. */
function canAllHold(conditions: readonly TaxRuleCondition[], ruleType: string): boolean {
  const tax = taxOfRule(ruleType)
  return [...new Set(conditions.map(({ field }) => field))].every((field) => {
    const own = conditions.filter((condition) => condition.field === field)
    const fact = tax && taxFactsOf(tax)[field]
    const known = fact?.kind === 'text' ? (fact.values ?? ['']) : [true, false]
    const named = own.flatMap(({ value }) => value)
    // A limit of 100000 gives 99999.99, 100000 and 100000.01. So `lt` and `gte` with that limit
    // find no common value, while `lte` and `gte` meet at 100000 itself.
    const around = named.flatMap((value) =>
      typeof value === 'number' ? [value - leastStep, value, value + leastStep] : [value],
    )
    return [...known, ...around].some((value) => own.every((condition) => isMet(condition, { [field]: value })))
  })
}

const lastDayOf = ({ effectiveTo, selectionEndDate }: Contender): Day =>
  [effectiveTo, selectionEndDate].reduce<Day>((last, day) => (day && day < last ? day : last), '9999-12-31')

const overlap = (one: Contender, other: Contender, since: Day): boolean => {
  const lastDays = [lastDayOf(one), lastDayOf(other)]
  // Last days count as part of a rule: an end on 2026-03-31 and a beginning on 2026-04-01 share no
  // day. What both shared only before `since` doesn't count either.
  return [one.effectiveFrom, other.effectiveFrom, since].every((first) => lastDays.every((last) => first <= last))
}

const share = (one: Contender, other: Contender): boolean =>
  placesAround(one.jurisdiction).includes(other.jurisdiction) ||
  placesAround(other.jurisdiction).includes(one.jurisdiction)

/** Whether both can hold for one company on one day, so that their priority decides between them. */
export const areRivals = (one: Contender, other: Contender, since: Day): boolean =>
  taxOfRule(one.ruleType) === taxOfRule(other.ruleType) &&
  overlap(one, other, since) &&
  share(one, other) &&
  canAllHold([...one.conditions, ...other.conditions], one.ruleType)
