/*
 * Lists past tax calculations as cards, or offers to start one when there are none. ListState
 * deals with loading and failure, each record goes to a HistoryCard, and figuresOf reduces its
 * result to a main amount and labelled lines according to the tax type. The results of different
 * taxes are read through one shape with optional fields, so an absent amount is shown as zero.
 */
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { formatAmount } from '#domain/money.ts'
import { labelOf } from '#domain/options.ts'
import { periodName } from '#domain/period/periods.ts'
import type { TaxCalculationRecord } from '#domain/tax/calculations/api.ts'
import { calculatedRateText } from '#domain/tax/calculations/summaries.ts'

/**
 * A tax type that isn't listed here is shown by its raw code.
 */
const taxes: Readonly<Record<string, string>> = {
  vat: '增值税',
  income_tax: '企业所得税',
  individual_tax: '个人所得税',
}
const statuses: Readonly<Record<string, string>> = {
  draft: '草稿',
  calculated: '已计算',
  submitted: '已申报',
  amended: '已更正',
}

interface TaxCalculationHistoryListProps {
  calculations: Asked<readonly TaxCalculationRecord[]>
  /**
   * Runs from the button of the empty state; once there are records, that button is gone.
   */
  onStart: () => void
}

export const TaxCalculationHistoryList = ({ calculations, onStart }: TaxCalculationHistoryListProps) => (
  <ListState list={calculations} what="计算记录" failure="计算记录加载失败">
    {(records) =>
      records.length === 0 ? (
        <EmptyState
          icon={ClockCounterClockwiseIcon}
          title="暂无计算记录"
          description="税务计算用于帮助企业准确计算应交税费。开始使用税务计算器后，历史记录将显示在这里。"
          action={{ label: '开始计算', onClick: onStart }}
        />
      ) : (
        <ul className="@container grid gap-2">
          {records.map((record) => (
            <li key={record.id}>
              <HistoryCard record={record} />
            </li>
          ))}
        </ul>
      )
    }
  </ListState>
)

function HistoryCard({ record }: { record: TaxCalculationRecord }) {
  // The amount due is absent for taxes that figuresOf doesn't break down, such as individual_tax.
  // The card then shows a dash over a neutral label, and below it just the time of calculation.
  const { due, lines } = figuresOf(record)
  return (
    <Card className="grid gap-2 px-4 py-3">
      <div className="flex flex-wrap items-start justify-between gap-x-4 gap-y-1">
        <div className="grid gap-0.5">
          <h3 className="flex flex-wrap items-center gap-1.5 font-semibold text-base">
            {taxes[record.tax_type] ?? record.tax_type}
            <ToneBadge>{record.taxpayer_type === 'small_scale' ? '小规模' : '一般纳税人'}</ToneBadge>
            <StateBadge>{labelOf(statuses, record.status)}</StateBadge>
          </h3>
          <p className="text-muted-foreground text-sm">
            {periodName({ year: record.tax_year, month: record.tax_month, quarter: record.tax_quarter })}
          </p>
        </div>
        <p className="grid text-right">
          <AmountText amount={due ?? '-'} className="font-semibold text-xl" />
          <span className="text-muted-foreground text-xs">{due ? '应纳税额' : '计算结果'}</span>
        </p>
      </div>
      <dl className="flex flex-wrap gap-x-5 gap-y-1 text-sm">
        {lines.map(([label, value]) => (
          <div key={label} className="flex gap-1.5">
            <dt className="shrink-0 text-muted-foreground">{label}</dt>
            <dd className="tabular-nums">{value}</dd>
          </div>
        ))}
        <div className="flex gap-1.5 text-muted-foreground md:ml-auto">
          <dt>计算时间</dt>
          <dd>
            <Moment at={record.created_at} form="time" />
          </dd>
        </div>
      </dl>
    </Card>
  )
}

/**
 * A missing figure counts as zero, so a sparse result still fills its card.
 */
const amount = (figure: string | undefined): string => formatAmount(figure ?? '0')

/**
 * The lines are drawn in this order and keyed by label, so a label must not occur twice in one
 * record.
 */
interface Figures {
  due?: string
  lines: readonly (readonly [label: string, value: string])[]
}

function figuresOf({ tax_type, calculation_result: result }: TaxCalculationRecord): Figures {
  // The default covers a result without a breakdown: its fields then read as undefined, which
  // amount turns into zero, instead of throwing.
  const { breakdown = {} } = result
  // The detail line sets output against input tax, but the amount due is taken from vat_payable
  // and not worked out from them here. A missing rate is passed on as 0.
  if (tax_type === 'vat')
    return {
      due: amount(result.vat_payable),
      lines: [
        ['计算明细', `销项${amount(result.output_vat)} - 进项${amount(result.input_vat)}`],
        ['计税销售额', amount(breakdown.taxable_sales)],
        ['适用税率', calculatedRateText(result.vat_rate ?? 0)],
      ],
    }
  // The effective rate is a fraction: 0.05 becomes 5.0%, and a missing one 0.0%. The product in
  // the detail line is only text; the amount due is read from annual_tax_liability.
  if (tax_type === 'income_tax')
    return {
      due: amount(result.annual_tax_liability),
      lines: [
        [
          '计算明细',
          `应纳税所得额 ${amount(result.taxable_income)} × ${((result.effective_tax_rate ?? 0) * 100).toFixed(1)}%`,
        ],
        ['利润总额', amount(result.total_profit)],
        ['纳税调整', amount(breakdown.tax_adjustments)],
        ['企业类型', result.is_small_micro_enterprise ? '小型微利企业' : '一般企业'],
      ],
    }
  // Other taxes keep their heading, period and time but have no figures to show.
  return { lines: [] }
}
