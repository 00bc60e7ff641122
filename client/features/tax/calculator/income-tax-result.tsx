import { InfoIcon } from '@phosphor-icons/react/Info'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { TaxPolicy } from '#domain/tax/api.ts'
import type { IncomeTaxCalculationSummary } from '#domain/tax/calculations/summaries.ts'
import { conditionsOfSize, incomeSteps, incomeTaxTerms, sizeLimitOf } from '#domain/tax/income-terms.ts'
import { takenBy } from '#domain/tax/vat-terms.ts'
import { CalculationBasisNote } from '../calculation-basis-note.tsx'
import { besideForm, OtherPeriodNote, Pairs, PolicySections, ResultLine } from './parts.tsx'

interface IncomeTaxResultProps {
  summary: IncomeTaxCalculationSummary
  period: string
  /** The period that is chosen now. */
  shown: string
  policies: readonly TaxPolicy[]
}

export function IncomeTaxResult({ summary, period, shown, policies }: IncomeTaxResultProps) {
  const { is_small_micro_enterprise: isSmall, tax_rate, effective_tax_rate, breakdown } = summary
  const rate = `${Math.round(tax_rate * 100)}%`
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

/** Nothing where no relief is in force. */
const smallSections = (policies: readonly TaxPolicy[]) =>
  incomeTaxTerms(policies)
    .small.slice(-1)
    .map((policy) => ({
      title: '小型微利企业',
      lines: incomeSteps(policies).map(({ income, text, rate }) => (
        <>
          应纳税所得额 <b>{income}</b>：{text}
          <b>{rate}</b>
        </>
      )),
      notes: ['认定条件：', ...conditionsOfSize(policy).map((condition) => `· ${condition}`)],
    }))

function policySections(policies: readonly TaxPolicy[]) {
  const { general } = incomeTaxTerms(policies)
  return [
    ...smallSections(policies),
    {
      title: '一般企业',
      lines: [
        <>
          法定税率：<b>{general ? takenBy(general) : '—'}</b>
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
  ]
}

/** By which documents small companies and all others are taxed. */
function sourceOf(policies: readonly TaxPolicy[]): string {
  const { small, general } = incomeTaxTerms(policies)
  const laws = [...small, ...(general ? [general] : [])].map(({ policy_reference: law }) => law)
  return `依据：${[...new Set(laws)].join('、')}`
}

export const IncomeTaxPolicy = ({ list, shown }: { list: Asked<{ policies: TaxPolicy[] }>; shown: string }) => (
  <Card role="region" aria-label="企业所得税政策说明">
    <CardBar
      title={
        <span className="flex items-center gap-1.5">
          <InfoIcon aria-hidden className="size-icon text-muted-foreground" />
          企业所得税政策说明
        </span>
      }
      note={`${shown}适用政策`}
    />
    <ListState list={list} what="税务政策" loading={<LoadingIndicator className="h-90" />}>
      {({ policies }) => <PolicySections sections={policySections(policies)} source={sourceOf(policies)} />}
    </ListState>
  </Card>
)
