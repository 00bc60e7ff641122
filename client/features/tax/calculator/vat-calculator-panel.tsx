import { CalculatorIcon } from '@phosphor-icons/react/Calculator'
import { useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { useToday } from '#client/core/today.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { Field } from '#client/ui/field.tsx'
import { type Day, firstDayOf, lastOfMonth, monthNumberOf, yearOf } from '#domain/dates.ts'
import { formatPercent, parseAmount } from '#domain/money.ts'
import { periodName } from '#domain/period/periods.ts'
import type { TaxPolicy } from '#domain/tax/api.ts'
import type { CalculatedTaxpayer } from '#domain/tax/calculations/api.ts'
import type { VatCalculationSummary } from '#domain/tax/calculations/summaries.ts'
import { smallScaleTerms } from '#domain/tax/vat-terms.ts'
import { readableAmounts } from '../readable-amounts.ts'
import { recentYears } from '../recent-years.ts'
import { CalculateButtons } from './calculate-buttons.tsx'
import { useVatCalculation } from './calculations.ts'
import { AmountEntry, CalculatorPanel, useEntries } from './parts.tsx'
import { useTaxPolicies } from './tax-policies.ts'
import { VatPolicy } from './vat-policy.tsx'
import { VatResult } from './vat-result.tsx'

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
  const { list, policies } = useTaxPolicies('vat', lastOfMonth(first))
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

  const text = isGeneral ? `一般纳税人：税率${formatPercent(vatRate)}，可以抵扣进项税额` : smallScaleText(policies)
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
        <VatResult {...result} shown={monthName(first)} isGeneral={isGeneral} policies={policies} />
      ) : (
        <VatPolicy list={list} shown={monthName(first)} />
      )}
    </CalculatorPanel>
  )
}

const smallScaleText = (policies: readonly TaxPolicy[]): string => {
  const texts = smallScaleTerms(policies).map(({ sales, terms }) => `${sales}${terms.join('')}`)
  return texts.length > 0 ? `小规模纳税人：月销售额${texts.join('，')}` : '小规模纳税人'
}
