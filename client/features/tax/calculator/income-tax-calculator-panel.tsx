/*
 * Collects a company's figures for one quarter or year, sends them off for an income tax
 * calculation and shows the outcome beside the form. Year, cycle and quarter are reduced to the
 * last day of the period, and that day picks the tax policies, goes into the request and gives the
 * period its title. The amounts live in useEntries, where typing, filling from the books and
 * resetting all write. Until there is a result the second card explains the policies; afterwards
 * it shows the result with the title of the period it was worked out for.
 */
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { useToday } from '#client/core/today.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { Field, FieldHint } from '#client/ui/field.tsx'
import { type Day, firstDayOf, lastOfMonth, monthNumberOf, yearOf } from '#domain/dates.ts'
import { parseAmount } from '#domain/money.ts'
import { keysOf } from '#domain/options.ts'
import { periodName, quarterOf } from '#domain/period/periods.ts'
import type { TaxPolicy } from '#domain/tax/api.ts'
import { incomeTaxRequest, TaxAdjustmentLabels, TaxAdjustments } from '#domain/tax/calculations/income-tax-request.ts'
import type { IncomeTaxCalculationSummary } from '#domain/tax/calculations/summaries.ts'
import { incomeTaxTerms, sizeLimitOf } from '#domain/tax/income-terms.ts'
import { rateText } from '#domain/tax/rule-versions/labels.ts'
import { readableAmounts } from '../readable-amounts.ts'
import { recentYears } from '../recent-years.ts'
import { CalculateButtons } from './calculate-buttons.tsx'
import { useIncomeTaxCalculation } from './calculations.ts'
import { FillFromBooks } from './fill-from-books.tsx'
import { IncomeTaxPolicy } from './income-tax-policy.tsx'
import { IncomeTaxResult } from './income-tax-result.tsx'
import { AmountEntry, CalculatorPanel, useEntries } from './parts.tsx'
import { useTaxPolicies } from './tax-policies.ts'

/**
 * The first three start blank and the rest at zero, so revenue has to be entered before the button
 * is ready, while the less common figures already hold an amount. The keys are also the field
 * names and must include each name in TaxAdjustments, since the form binds those by name.
 */
const start = {
  total_revenue: '',
  total_cost: '',
  operating_expenses: '',
  non_operating_income: '0',
  non_operating_expenses: '0',
  business_entertainment: '0',
  advertising_expense: '0',
  donation_expense: '0',
  asset_depreciation: '0',
  other_adjustments: '0',
}

const cycles = [
  { value: 'quarterly', label: '季度预缴' },
  { value: 'annual', label: '年度汇算清缴' },
] as const
type Cycle = (typeof cycles)[number]['value']
/**
 * Values are '1' to '4' as text: index 2 gives '3', the same form in which the current quarter is
 * worked out in the panel, so the two match in the choice.
 */
const quarters = ['第一季度', '第二季度', '第三季度', '第四季度'].map((label, index) => ({
  value: String(index + 1),
  label,
}))

/**
 * The empty string means not answered, which is a state of its own and not a no.
 */
type Answer = 'yes' | 'no' | ''
/** An answer stands for a figure on its side of the limit. */
const figureFor = {
  employees: { yes: 1, no: 9999, '': undefined },
  total_assets: { yes: 1_000_000, no: 999_999_999, '': undefined },
}
/**
 * Keyed by figureFor, so a size added there must also get a blank answer below and is picked up by
 * SmallEnterprise; calculate lists the sizes by hand and needs its own line for it.
 */
type Answers = Record<keyof typeof figureFor, Answer>
const unanswered: Answers = { employees: '', total_assets: '' }

/**
 * Names both the chosen period and the calculated one, so equal periods give equal text and can be
 * compared as strings. An end of 30 September gives quarter 3 in the quarterly cycle; in the
 * annual one the spread of false adds nothing and only the year remains.
 */
const periodTitle = ({ type, end }: { type: Cycle; end: Day }): string =>
  periodName({ year: yearOf(end), ...(type === 'quarterly' && { quarter: quarterOf(monthNumberOf(end)) }) })

export function IncomeTaxCalculatorPanel({ workspaceId }: { workspaceId: string }) {
  const today = useToday()
  const { entries, put, bind } = useEntries(start)
  const [chosenYear, chooseYear] = useState<string>()
  // Undefined means nothing was picked yet, so the year follows today; once picked, it stays.
  const year = chosenYear ?? String(yearOf(today))
  const [type, setType] = useState<Cycle>('quarterly')
  const [chosenQuarter, setQuarter] = useState<string>()
  // Same rule as for the year: in August this gives '3'. A picked quarter survives a switch to the
  // annual cycle and back.
  const quarter = chosenQuarter ?? String(quarterOf(monthNumberOf(today)))
  const [facts, setFacts] = useState(unanswered)
  const [result, setResult] = useState<{ summary: IncomeTaxCalculationSummary; period: string }>()
  // The title is made from the period that arrives with the summary, not from the current choices,
  // which may have changed while the request was running.
  const calculation = useIncomeTaxCalculation((summary, period) => setResult({ summary, period: periodTitle(period) }))
  // Quarter '3' gives month 9 and so an end of 30 September; the annual cycle ends in month 12
  // whatever quarter is still kept.
  const month = type === 'annual' ? 12 : Number(quarter) * 3
  const end = lastOfMonth(firstDayOf(Number(year), month))
  const shown = periodTitle({ type, end })
  // Policies are looked up for the last day of the period, so another year or quarter can bring
  // other limits and rates. The policy card takes the list with its loading state, the other texts
  // take the plain array.
  const { list, policies } = useTaxPolicies('income_tax', end)

  function calculate() {
    // Revenue is checked first so that it gets its own warning; zero passes, a negative or
    // unreadable amount stops here.
    const revenue = parseAmount(entries.total_revenue)
    if (revenue === undefined || revenue < 0n) return showWarning('请输入有效的营业收入')
    const figures = readableAmounts(entries)
    if (!figures) return
    // The adjustments go in as a list in the order of TaxAdjustments, beside the named figures. A
    // yes on employees is passed as 1 and a no as 9999, while a blank answer gives undefined and
    // so states nothing about that size.
    calculation.mutate({
      body: incomeTaxRequest({
        workspace_id: workspaceId,
        calculation_period: type,
        period_end_date: end,
        financial_data: { ...figures, tax_adjustments: TaxAdjustments.map((name) => figures[name]) },
        enterprise_info: {
          employee_count: figureFor.employees[facts.employees],
          total_assets: figureFor.total_assets[facts.total_assets],
        },
      }),
    })
  }

  return (
    <CalculatorPanel icon={BuildingsIcon} title="企业所得税计算器" text={textOf(policies)}>
      <Card role="region" aria-label="输入数据" className="@container">
        <CardBar title="输入数据" note="请填写本期间的收入和费用数据" />
        <form
          className="grid grid-cols-2 gap-3 p-3"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and reload the page.
            event.preventDefault()
            calculate()
          }}
        >
          <div className="col-span-2 grid @min-md:auto-cols-fr @min-md:grid-flow-col @max-md:grid-cols-2 gap-3">
            <Field label="年度">
              <Choice value={year} options={recentYears(today, 3).reverse()} onChange={chooseYear} />
            </Field>
            <Field label="计算周期">
              <Choice value={type} options={cycles} onChange={setType} />
            </Field>
            {type === 'quarterly' && (
              <Field label="季度" className="@max-md:col-span-2">
                <Choice value={quarter} options={quarters} onChange={setQuarter} />
              </Field>
            )}
          </div>
          <SmallEnterprise policies={policies} facts={facts} onChange={setFacts} />
          <FillFromBooks onFill={put} />
          <h3 className="col-span-2 font-medium text-sm">主要财务数据</h3>
          <AmountEntry {...bind('total_revenue')} label="营业收入" isRequired className="col-span-2" />
          <AmountEntry {...bind('total_cost')} label="营业成本" />
          <AmountEntry {...bind('operating_expenses')} label="期间费用" />
          <AmountEntry {...bind('non_operating_income')} label="营业外收入" />
          <AmountEntry {...bind('non_operating_expenses')} label="营业外支出" />
          <h3 className="col-span-2 font-medium text-sm">纳税调整项</h3>
          {TaxAdjustments.map((name) => (
            <AmountEntry
              key={name}
              {...bind(name)}
              label={TaxAdjustmentLabels[name]}
              className={name === 'other_adjustments' ? 'col-span-2' : ''}
            />
          ))}
          <CalculateButtons
            isPending={calculation.isPending}
            isReady={entries.total_revenue.trim() !== ''}
            onReset={() => {
              // The starting values hold all the keys, so merging them overwrites each entry. The
              // period choices stay as they are.
              put(start)
              setFacts(unanswered)
              // Brings the policy card back in place of the result.
              setResult(undefined)
            }}
          />
        </form>
      </Card>
      {result ? (
        <IncomeTaxResult {...result} shown={shown} policies={policies} />
      ) : (
        <IncomeTaxPolicy list={list} shown={shown} />
      )}
    </CalculatorPanel>
  )
}

/**
 * Builds the line under the panel: each relief policy gives its income limit and rate joined by @,
 * and several are joined by commas. Without relief or a general policy the matching brackets are
 * dropped, so the sentence still reads while there are no policies.
 */
function textOf(policies: readonly TaxPolicy[]): string {
  const { small, general } = incomeTaxTerms(policies)
  const steps = small.map((policy) => `${sizeLimitOf(policy, 'taxable_income')?.within ?? ''}@${rateText(policy)}`)
  const ofSmall = steps.length > 0 ? `（${steps.join('，')}）` : ''
  return `支持小型微利企业${ofSmall}和一般企业${general ? `（${rateText(general)}税率）` : ''}`
}

interface SmallEnterpriseProps {
  policies: readonly TaxPolicy[]
  facts: Answers
  onChange: (facts: Answers) => void
}

/** Asks for what the relief depends on; without one there is nothing to ask. */
function SmallEnterprise({ policies, facts, onChange }: SmallEnterpriseProps) {
  // One no outweighs a yes: yes with no shows the conditions as unmet, yes with blank as met, and
  // two blanks as optional.
  const answers = Object.values(facts)
  const { small, general } = incomeTaxTerms(policies)
  // The limits asked about are those of the first relief policy, though the badge lists the rates
  // of all of them.
  const [relief] = small
  if (!relief) return null
  return (
    <section aria-label="小型微利企业认定" className="col-span-2 grid gap-3 rounded-card border p-3">
      <div className="flex items-center justify-between gap-2">
        <h3 className="font-medium text-sm">小型微利企业认定</h3>
        {answers.includes('no') ? (
          <ToneBadge>条件不符{general && ` · ${rateText(general)}`}</ToneBadge>
        ) : answers.includes('yes') ? (
          <ToneBadge tone="primary">条件符合 · {small.map(rateText).join('/')}</ToneBadge>
        ) : (
          <ToneBadge>可选填</ToneBadge>
        )}
      </div>
      <div className="grid @min-md:grid-cols-2 gap-3">
        {keysOf(figureFor).map((size) => {
          // A policy without a limit on this size gets no question for it.
          const limit = sizeLimitOf(relief, size)
          return (
            limit && (
              <Field key={size} label={`${limit.label} ${limit.within}？`} isOptional>
                <Choice<Answer>
                  value={facts[size]}
                  placeholder="未填写（跳过此条件）"
                  options={[
                    { value: 'yes', label: `是（${limit.within}）` },
                    { value: 'no', label: `否（${limit.beyond}）` },
                  ]}
                  onChange={(answer) => onChange({ ...facts, [size]: answer })}
                />
              </Field>
            )
          )
        })}
      </div>
      <FieldHint>应纳税所得额由系统自动计算；从业人数与资产总额可选填，已填条件参与判定。</FieldHint>
    </section>
  )
}
