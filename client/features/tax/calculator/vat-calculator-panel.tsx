import { CalculatorIcon } from '@phosphor-icons/react/Calculator'
import { useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { useToday } from '#client/core/today.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { Field } from '#client/ui/field.tsx'
import { addMonths, type Day, firstDayOf, lastOfMonth, monthNumberOf, yearOf } from '#domain/dates.ts'
import { formatPercent, parseAmount, sumOf, toDecimal } from '#domain/money.ts'
import { keysOf } from '#domain/options.ts'
import { periodName, quarterOf } from '#domain/period/periods.ts'
import type { TaxPolicy } from '#domain/tax/api.ts'
import type { CalculatedTaxpayer, VatPart } from '#domain/tax/calculations/api.ts'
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

/** By how many months each kind of taxpayer files. */
const filings = {
  general: {
    months: 1,
    label: '月份',
    options: Array.from({ length: 12 }, (_, index) => ({ value: String(index + 1), label: `${index + 1}月` })),
    numberOf: monthNumberOf,
    nameOf: (day: Day) => periodName({ year: yearOf(day), month: monthNumberOf(day) }),
  },
  small_scale: {
    months: 3,
    label: '季度',
    options: Array.from({ length: 4 }, (_, index) => ({ value: String(index + 1), label: `第${index + 1}季度` })),
    numberOf: (day: Day) => quarterOf(monthNumberOf(day)),
    nameOf: (day: Day) => periodName({ year: yearOf(day), quarter: quarterOf(monthNumberOf(day)) }),
  },
} as const

/** With what each begins. */
const saleFields = { total_sales: '', vat_exempt_sales: '0', export_sales: '0', special_invoice_sales: '0' }
type SaleField = keyof typeof saleFields

export function VatCalculatorPanel({ workspaceId, taxpayerType, vatRate }: VatCalculatorPanelProps) {
  const today = useToday()
  const isGeneral = taxpayerType === 'general'
  const filing = filings[taxpayerType]
  const [chosen, choose] = useState<{ year?: string; number?: string }>({})
  const { year = String(yearOf(today)), number = String(filing.numberOf(today)) } = chosen
  const first = firstDayOf(Number(year), (Number(number) - 1) * filing.months + 1)
  const last = lastOfMonth(addMonths(first, filing.months - 1))
  const name = filing.nameOf(last)

  /** Where a rule has changed within the period, its parts are asked for by themselves. */
  const [changes, setChanges] = useState<{ in: string; parts: VatPart[] }>()
  const parts = changes?.in === name ? changes.parts : [{ start: first, end: last }]
  const { entries, clear, bind } = useEntries<string>({})
  const entry = (field: string, { start }: VatPart) => `${field} ${parts.length > 1 ? start : ''}`.trim()
  const [result, setResult] = useState<{ summary: VatCalculationSummary; period: string }>()
  const { list, policies } = useTaxPolicies('vat', last)
  const calculation = useVatCalculation({
    onResult: (summary, end) => setResult({ summary, period: filing.nameOf(end) }),
    onParts: (parts) => setChanges({ in: name, parts }),
  })

  function calculate() {
    const sales = parts.map((part) => parseAmount(entries[entry('total_sales', part)] ?? ''))
    if (sales.some((amount) => amount === undefined || amount < 0n)) return showWarning('请输入有效的销售额')
    const typed = readableAmounts<string>(entries)
    if (!typed) return
    const amountsOf = (part: VatPart) =>
      Object.fromEntries(
        keysOf(saleFields).map((field) => [field, typed[entry(field, part)] ?? '0']),
      ) as typeof saleFields
    const told = parts.map((part) => ({ start: part.start, ...amountsOf(part) }))
    const whole = (field: SaleField) => toDecimal(sumOf(told.map((part) => parseAmount(part[field]) ?? 0n)))
    calculation.mutate({
      body: {
        workspace_id: workspaceId,
        taxpayer_type: taxpayerType,
        period_start_date: first,
        period_end_date: last,
        financial_data: {
          total_sales: whole('total_sales'),
          vat_exempt_sales: whole('vat_exempt_sales'),
          export_sales: whole('export_sales'),
          special_invoice_sales: whole('special_invoice_sales'),
          input_vat_deductible: typed.input_vat_deductible ?? '0',
        },
        ...(told.length > 1 && { parts: told }),
      },
    })
  }

  const bound = (field: SaleField, part: VatPart) => {
    const name = entry(field, part)
    return { ...bind(name), value: entries[name] ?? saleFields[field] }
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
          <Field label={filing.label}>
            <Choice value={number} options={filing.options} onChange={(number) => choose({ ...chosen, number })} />
          </Field>
          {parts.length > 1 && (
            <p className="col-span-2 rounded-card bg-warning/10 px-3 py-2 text-sm">
              本期内税收规则有变化，请按以下期间分别填写销售额。是否免征按合计销售额判断。
            </p>
          )}
          {parts.map((part) => (
            <fieldset key={part.start} className="col-span-2 grid grid-cols-2 gap-3">
              {parts.length > 1 && (
                <legend className="mb-2 font-medium text-sm tabular-nums">
                  {part.start} 至 {part.end}
                </legend>
              )}
              <AmountEntry
                {...bound('total_sales', part)}
                label="销售额（不含税）"
                isRequired
                className={isGeneral ? 'col-span-2' : undefined}
              />
              {!isGeneral && (
                <AmountEntry {...bound('special_invoice_sales', part)} label="其中：已开专用发票" hint="不享受免征" />
              )}
              <AmountEntry {...bound('vat_exempt_sales', part)} label="免税销售额" />
              <AmountEntry {...bound('export_sales', part)} label="出口销售额（零税率）" />
            </fieldset>
          ))}
          {isGeneral && (
            <AmountEntry
              {...bind('input_vat_deductible')}
              value={entries.input_vat_deductible ?? ''}
              label="进项税额（可抵扣）"
              hint="一般纳税人专用"
              className="col-span-2"
            />
          )}
          <CalculateButtons
            isPending={calculation.isPending}
            isReady={parts.every((part) => entries[entry('total_sales', part)]?.trim())}
            onReset={() => {
              clear()
              setResult(undefined)
            }}
          />
        </form>
      </Card>
      {result ? (
        <VatResult {...result} shown={name} isGeneral={isGeneral} policies={policies} />
      ) : (
        <VatPolicy list={list} shown={name} />
      )}
    </CalculatorPanel>
  )
}

const smallScaleText = (policies: readonly TaxPolicy[]): string => {
  const texts = smallScaleTerms(policies).map(({ sales, terms }) => `${sales}${terms.join('')}`)
  return texts.length > 0 ? `小规模纳税人：月销售额${texts.join('，')}` : '小规模纳税人'
}
