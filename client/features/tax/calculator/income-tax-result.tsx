/*
 * Shows a finished income tax calculation: whether the company counts as a small enterprise, the
 * amounts, the rates and the rule behind them. The figures come from the summary, while the shown
 * period and the policies follow the current choice, so the two can drift apart until the next
 * calculation; OtherPeriodNote then says so.
 */
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import type { TaxPolicy } from '#domain/tax/api.ts'
import { calculatedRateText, type IncomeTaxCalculationSummary } from '#domain/tax/calculations/summaries.ts'
import { sizeLimitOf } from '#domain/tax/income-terms.ts'
import { CalculationBasisNote } from '../calculation-basis-note.tsx'
import { besideForm, OtherPeriodNote, Pairs, ResultLine } from './parts.tsx'

interface IncomeTaxResultProps {
  summary: IncomeTaxCalculationSummary
  /**
   * Title of the period the summary was calculated for, compared as text with the one below.
   */
  period: string
  /** The period that is chosen now. */
  shown: string
  policies: readonly TaxPolicy[]
}

export function IncomeTaxResult({ summary, period, shown, policies }: IncomeTaxResultProps) {
  // The effective rate is a fraction: 0.05 is shown as 5.0%.
  const { is_small_micro_enterprise: isSmall, tax_rate, effective_tax_rate, breakdown } = summary
  const rate = calculatedRateText(tax_rate)
  // The policies are those of the chosen period, so the rule may not be among them once that has
  // changed, and the summary may name no rule at all. Then the income limit and the word before
  // the rate are left out. For a general enterprise, a policy with an end date is called
  // preferential and an open-ended one statutory.
  const policy = policies.find(({ id }) => id === summary.rule?.version_id)
  const limit = policy && sizeLimitOf(policy, 'taxable_income')
  return (
    <Card role="region" aria-label="计算结果" className={besideForm}>
      <CardBar title="计算结果" note={`${shown}企业所得税`} />
      <div className="grid gap-3 p-3">
        <OtherPeriodNote shown={shown} calculated={period} />
        <p
          className={cn(
            'flex flex-wrap gap-x-3 rounded-card px-3 py-2 text-sm',
            isSmall ? 'bg-success/10 text-success' : 'bg-primary/10 text-primary',
          )}
        >
          <b className="font-semibold">{isSmall ? '小型微利企业' : '一般企业'}</b>
          {isSmall ? (
            <span>
              {limit && `应纳税所得额 ${limit.within}，`}适用实际税负 {rate}
            </span>
          ) : (
            <span>
              适用{policy && (policy.effective_to ? '优惠' : '法定')}税率 {rate}
            </span>
          )}
        </p>
        <dl>
          <ResultLine label="利润总额" amount={summary.total_profit} />
          <ResultLine label="纳税调整额" amount={breakdown.tax_adjustments} />
          <ResultLine label="应纳税所得额" amount={summary.taxable_income} weight="strong" />
          <ResultLine label="应纳税额" amount={summary.annual_tax_liability} weight="due" />
        </dl>
        <Pairs
          pairs={[
            ['法定税率:', rate],
            ['实际税负:', `${(effective_tax_rate * 100).toFixed(1)}%`],
          ]}
        />
        <CalculationBasisNote context={summary.tax_context} rule={summary.rule} />
      </div>
    </Card>
  )
}
