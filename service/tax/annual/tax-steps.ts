import type { Day } from '#domain/dates.ts'
import { toCents } from '#domain/money.ts'
import type { TaxStep } from '#domain/tax/annual/main-form.ts'
import { isForSmallOnes } from '#domain/tax/income-terms.ts'
import { chooseRule, limitsOf, type TaxFacts } from '#domain/tax/rules.ts'
import type { Db } from '../../core/database/database.ts'
import { rateOf, rulesFor, type TaxRuleVersion } from '../rules.ts'

interface RuledStep extends TaxStep {
  rule: TaxRuleVersion
}

/**
 * At which income another rule takes over, all else being as it is: a workbook must still be right when its income has
 * been changed by hand. None where the day has no rule.
 */
export async function incomeTaxSteps(db: Db, { facts, day }: { facts: TaxFacts; day: Day }): Promise<RuledStep[]> {
  const rules = await rulesFor(db, 'income_tax')
  const limits = limitsOf(rules, 'taxable_income')
  const beyond = (limits.at(-1) ?? 0) + 0.01
  const steps = [...limits, beyond].flatMap((income): RuledStep[] => {
    const rule = chooseRule(rules, { ...facts, taxable_income: income }, day)
    const upTo = income === beyond ? null : toCents(income.toFixed(2))
    return rule ? [{ upTo, rate: String(rateOf(rule)), isForSmallOnes: isForSmallOnes(rule), rule }] : []
  })
  if (steps.length <= limits.length) return []
  return steps.filter(({ rule }, place) => rule !== steps[place + 1]?.rule)
}
