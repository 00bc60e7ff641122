import { CalculatorIcon } from '@phosphor-icons/react/Calculator'
import { InfoIcon } from '@phosphor-icons/react/Info'
import { useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { useToday } from '#client/core/today.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { Field } from '#client/ui/field.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type Day, firstDayOf, lastOfMonth, monthNumberOf, yearOf } from '#domain/dates.ts'
import { formatAmount, formatPercent, parseAmount } from '#domain/money.ts'
import { periodName } from '#domain/period/periods.ts'
import type { TaxPolicy } from '#domain/tax/api.ts'
import type { AppliedRule, CalculatedTaxpayer } from '#domain/tax/calculations/api.ts'
import { type VatCalculationSummary, vatRateText } from '#domain/tax/calculations/summaries.ts'
import { smallScaleTerms, takenBy, vatPolicyFor } from '#domain/tax/vat-terms.ts'
import { CalculationBasisNote } from '../calculation-basis-note.tsx'
import { readableAmounts } from '../readable-amounts.ts'
import { recentYears } from '../recent-years.ts'
import { CalculateButtons } from './calculate-buttons.tsx'
import { useVatCalculation } from './calculations.ts'
import {
  AmountEntry,
  besideForm,
  CalculatorPanel,
  OtherPeriodNote,
  Pairs,
  PolicySections,
  ResultLine,
  useEntries,
} from './parts.tsx'
import { useTaxPolicies } from './tax-policies.ts'

interface VatCalculatorPanelProps {
  workspaceId: string
  taxpayerType: CalculatedTaxpayer
  /** As a fraction. */
  vatRate: number
}

const months = Array.from({ length: 12 }, (_, index) => ({ value: String(index + 1), label: `${index + 1}月` }))

const monthName = (day: Day): string => periodName({ year: yearOf(day), month: monthNumberOf(day) })

export function VatCalculatorPanel({ workspaceId, taxpayerType, vatRate }: VatCalculatorPanelProps) {
  const today = useToday()
  const isGeneral = taxpayerType === 'general'
  const start = {
    total_sales: '',
    vat_exempt_sales: '0',
    export_sales: '0',
    input_vat_deductible: isGeneral ? '' : '0',
  }
  const { entries, put, bind } = useEntries(start)
  const [chosen, choose] = useState<{ year?: string; month?: string }>({})
  const { year = String(yearOf(today)), month = String(monthNumberOf(today)) } = chosen
  const first = firstDayOf(Number(year), Number(month))
  const [result, setResult] = useState<{ summary: VatCalculationSummary; period: string }>()
  const policies = useTaxPolicies('vat', lastOfMonth(first))
  const calculation = useVatCalculation((summary, end) => setResult({ summary, period: monthName(end) }))

  function calculate() {
    const sales = parseAmount(entries.total_sales)
    if (sales === undefined || sales < 0n) return showWarning('请输入有效的销售额')
    const financial_data = readableAmounts(entries)
    if (!financial_data) return
    calculation.mutate({
      body: {
        workspace_id: workspaceId,
        taxpayer_type: taxpayerType,
        period_start_date: first,
        period_end_date: lastOfMonth(first),
        financial_data,
      },
    })
  }

  const text = isGeneral
    ? `一般纳税人：税率${formatPercent(vatRate)}，可以抵扣进项税额`
    : smallScaleText(policies.data?.policies ?? [])
  return (
    <CalculatorPanel icon={CalculatorIcon} title="增值税计算器" text={text}>
      <Card role="region" aria-label="输入数据" className="@container">
        <CardBar title="输入数据" note="请填写本期间的销售和进项数据" />
        <form
          className="grid grid-cols-2 gap-3 p-3"
          onSubmit={(event) => {
            event.preventDefault()
            calculate()
          }}
        >
          <Field label="年度">
            <Choice
              value={year}
              options={recentYears(today, 3).reverse()}
              onChange={(year) => choose({ ...chosen, year })}
            />
          </Field>
          <Field label="月份">
            <Choice value={month} options={months} onChange={(month) => choose({ ...chosen, month })} />
          </Field>
          <AmountEntry {...bind('total_sales')} label="销售额（不含税）" isRequired className="col-span-2" />
          <AmountEntry {...bind('vat_exempt_sales')} label="免税销售额" />
          <AmountEntry {...bind('export_sales')} label="出口销售额（零税率）" />
          {isGeneral && (
            <AmountEntry
              {...bind('input_vat_deductible')}
              label="进项税额（可抵扣）"
              hint="一般纳税人专用"
              className="col-span-2"
            />
          )}
          <CalculateButtons
            isPending={calculation.isPending}
            isReady={entries.total_sales.trim() !== ''}
            onReset={() => {
              put(start)
              setResult(undefined)
            }}
          />
        </form>
      </Card>
      {result ? (
        <VatResult
          {...result}
          shown={monthName(first)}
          isGeneral={isGeneral}
          isRelief={!isGeneral && isPassing(policies.data?.policies, result.summary.rule)}
        />
      ) : (
        <VatPolicy list={policies} month={monthName(first)} />
      )}
    </CalculatorPanel>
  )
}

const smallScaleText = (policies: readonly TaxPolicy[]): string => {
  const texts = smallScaleTerms(policies).map(({ sales, terms }) => `${sales}${terms.join('')}`)
  return texts.length > 0 ? `小规模纳税人：月销售额${texts.join('，')}` : '小规模纳税人'
}

/** Only reliefs have an end. */
const isPassing = (policies: readonly TaxPolicy[] = [], rule: AppliedRule | null | undefined): boolean =>
  policies.some(({ id, effective_to: end }) => id === rule?.version_id && end !== null)

interface VatResultProps {
  summary: VatCalculationSummary
  period: string
  shown: string
  isGeneral: boolean
  isRelief: boolean
}

function VatResult({ summary, period, shown, isGeneral, isRelief }: VatResultProps) {
  const { breakdown, vat_rate } = summary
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
              ['适用税率:', `${vatRateText(vat_rate)}${isRelief ? ' (小规模优惠)' : ''}`],
            ]}
          />
        </section>
        <CalculationBasisNote context={summary.tax_context} rule={summary.rule} />
      </div>
    </Card>
  )
}

const generalSales = [
  { category: 'goods', label: '货物' },
  { category: 'transport', label: '交通运输/建筑' },
  { category: 'service', label: '现代服务业' },
  { category: 'export', label: '出口（零税率）' },
] as const

function policySections(policies: readonly TaxPolicy[]) {
  const general = generalSales.flatMap(({ category, label }) => {
    const policy = vatPolicyFor(policies, { taxpayer_type: 'general', category })
    return policy ? [{ label, rate: takenBy(policy) }] : []
  })
  return [
    {
      title: '小规模纳税人',
      lines: smallScaleTerms(policies).map(({ sales, terms: [before, figure, after] }) => (
        <>
          月销售额 <b>{sales}</b>：{before}
          <b>{figure}</b>
          {after}
        </>
      )),
      notes: ['不得抵扣进项税额'],
    },
    {
      title: '一般纳税人',
      lines: general.map(({ label, rate }) => (
        <>
          {label}：<b>{rate}</b>
        </>
      )),
      notes: ['可凭专票抵扣进项税额'],
    },
  ]
}

const VatPolicy = ({ list, month }: { list: Asked<{ policies: TaxPolicy[] }>; month: string }) => (
  <Card role="region" aria-label="增值税政策说明">
    <CardBar
      title={
        <span className="flex items-center gap-1.5">
          <InfoIcon aria-hidden className="size-icon text-muted-foreground" />
          增值税政策说明
        </span>
      }
      note={`${month}适用政策`}
    />
    <ListState list={list} what="税务政策" loading={<LoadingIndicator className="h-60" />}>
      {({ policies }) => (
        <PolicySections
          sections={policySections(policies)}
          source={`依据：${[...new Set(policies.map(({ policy_reference: law }) => law))].join('、')}`}
        />
      )}
    </ListState>
  </Card>
)
