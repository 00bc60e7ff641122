import { Card, CardBar } from '#client/ui/card.tsx'
import { formatAmount } from '#domain/money.ts'
import type { TaxPolicy } from '#domain/tax/api.ts'
import { calculatedRateText, type VatCalculationSummary } from '#domain/tax/calculations/summaries.ts'
import { CalculationBasisNote } from '../calculation-basis-note.tsx'
import { besideForm, OtherPeriodNote, Pairs, ResultLine } from './parts.tsx'

interface VatResultProps {
  summary: VatCalculationSummary
  period: string
  /** The period that is chosen now. */
  shown: string
  isGeneral: boolean
  policies: readonly TaxPolicy[]
}

export function VatResult({ summary, period, shown, isGeneral, policies }: VatResultProps) {
  const { breakdown, vat_rate, rule } = summary
  // Only reliefs have an end.
  const isRelief = !isGeneral && policies.some(({ id, effective_to: end }) => id === rule?.version_id && end !== null)
  return (
    <Card role="region" aria-label="计算结果" className={besideForm}>
      <CardBar title="计算结果" note={`${shown} 增值税计算结果`} />
      <div className="grid gap-3 p-3">
        <OtherPeriodNote shown={shown} calculated={period} />
        <dl>
          <ResultLine label="销项税额" note="销项增值税" amount={summary.output_vat} />
          {isGeneral && <ResultLine label="进项税额" note="进项增值税" amount={summary.input_vat} />}
          <ResultLine label="应纳税额" note="应缴增值税" amount={summary.vat_payable} weight="due" />
        </dl>
        <section aria-label="计算明细" className="grid gap-1.5">
          <h3 className="font-medium text-sm">计算明细</h3>
          <Pairs
            pairs={[
              ['计税销售额:', formatAmount(breakdown.taxable_sales)],
              ['免税销售额:', formatAmount(breakdown.vat_exempt_sales)],
              ['出口销售额:', formatAmount(breakdown.export_sales)],
              ['适用税率:', `${calculatedRateText(vat_rate)}${isRelief ? ' (小规模优惠)' : ''}`],
            ]}
          />
        </section>
        <CalculationBasisNote context={summary.tax_context} rule={rule} />
      </div>
    </Card>
  )
}
