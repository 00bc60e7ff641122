import { InfoIcon } from '@phosphor-icons/react/Info'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import type { IncomeTaxCalculationSummary } from '#domain/tax/calculations/summaries.ts'
import { CalculationBasisNote } from '../calculation-basis-note.tsx'
import { besideForm, OtherPeriodNote, Pairs, PolicySections, ResultLine } from './parts.tsx'

interface IncomeTaxResultProps {
  summary: IncomeTaxCalculationSummary
  period: string
  /** The period that is chosen now. */
  shown: string
}

export function IncomeTaxResult({ summary, period, shown }: IncomeTaxResultProps) {
  const { is_small_micro_enterprise: isSmall, tax_rate, effective_tax_rate, breakdown } = summary
  const rate = `${Math.round(tax_rate * 100)}%`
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
            <span>应纳税所得额 ≤300万，适用实际税负 {rate}</span>
          ) : (
            <span>
              适用{tax_rate === 0.25 ? '法定' : '优惠'}税率 {rate}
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

export const IncomeTaxPolicy = () => (
  <Card role="region" aria-label="企业所得税政策说明">
    <CardBar
      title={
        <span className="flex items-center gap-1.5">
          <InfoIcon aria-hidden className="size-icon text-muted-foreground" />
          企业所得税政策说明
        </span>
      }
      note="2023—2027年适用政策"
    />
    <PolicySections
      sections={[
        {
          title: '小型微利企业',
          lines: [
            <>
              应纳税所得额 <b>≤ 300万元</b>：实际税负 <b>5%</b>
            </>,
            <>
              应纳税所得额 <b>&gt; 300万元</b>：不再享受优惠，适用 <b>25%</b>
            </>,
          ],
          notes: ['认定条件：', '· 应纳税所得额 ≤ 300万元', '· 从业人数 ≤ 300人', '· 资产总额 ≤ 5,000万元'],
        },
        {
          title: '一般企业',
          lines: [
            <>
              法定税率：<b>25%</b>
            </>,
            <>
              高新技术企业：<b>15%</b>（需另行认定）
            </>,
          ],
        },
        {
          title: '申报方式',
          lines: [
            <>
              季度预缴：每季结束后 <b>15日</b>内申报
            </>,
            <>
              年度汇算：次年 <b>5月31日</b>前汇算清缴
            </>,
          ],
        },
      ]}
      source="依据：财政部 税务总局公告 2023年第12号"
    />
  </Card>
)
