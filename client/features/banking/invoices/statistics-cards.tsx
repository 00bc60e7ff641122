import { ArrowDownLeftIcon } from '@phosphor-icons/react/ArrowDownLeft'
import { ArrowUpRightIcon } from '@phosphor-icons/react/ArrowUpRight'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { FactLine } from '#client/ui/fact.tsx'
import type { BusinessVatInvoiceStatistics, InvoiceTotals } from '#domain/banking/invoices/api.ts'
import type { InvoiceDirection } from '#domain/banking/invoices/invoice.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import { rateOf } from './invoice-looks.tsx'

const texts = {
  output: {
    title: '销项发票汇总',
    note: '企业开具给客户的发票',
    tax: '销项税额',
    none: '暂无销项发票数据',
    icon: ArrowUpRightIcon,
    colour: 'text-success',
  },
  input: {
    title: '进项发票汇总',
    note: '企业收到的供应商发票',
    tax: '进项税额',
    none: '暂无进项发票数据',
    icon: ArrowDownLeftIcon,
    colour: 'text-primary',
  },
} as const

interface SummaryCardProps {
  direction: InvoiceDirection
  totals: InvoiceTotals | undefined
}

export function SummaryCard({ direction, totals }: SummaryCardProps) {
  const { title, note, tax, none, icon: DirectionIcon, colour } = texts[direction]
  return (
    <Card>
      <CardBar
        title={
          <span className={cn('flex items-center gap-1.5', colour)}>
            <DirectionIcon aria-hidden className="size-icon" />
            {title}
          </span>
        }
        note={note}
      />
      {totals ? (
        <dl className="grid gap-2 px-table-cell-x py-3 text-sm">
          <FactLine name="发票数量">{totals.count}</FactLine>
          <FactLine name="不含税金额">{formatAmount(totals.total_excl_tax)}</FactLine>
          <FactLine name={tax} className={colour}>
            {formatAmount(totals.total_tax)}
          </FactLine>
          <FactLine name="价税合计" isTotal className="font-semibold text-base">
            {formatAmount(totals.total_incl_tax)}
          </FactLine>
        </dl>
      ) : (
        <p className="px-table-cell-x py-10 text-center text-muted-foreground text-sm">{none}</p>
      )}
    </Card>
  )
}

export function PayableCard({ outputTax, inputTax }: { outputTax: string; inputTax: string }) {
  const payable = toCents(outputTax) - toCents(inputTax)
  return (
    <Card>
      <CardBar title="应交增值税" />
      <dl className="grid gap-2 px-table-cell-x py-3 text-sm">
        <FactLine name="销项税额 - 进项税额">
          {formatAmount(outputTax)} - {formatAmount(inputTax)}
        </FactLine>
        <FactLine
          name="应交增值税"
          isTotal
          className={cn('font-semibold text-xl', payable > 0n ? 'text-destructive' : 'text-success')}
        >
          {formatAmount(payable)}
        </FactLine>
      </dl>
    </Card>
  )
}

/** A small-scale taxpayer deducts nothing. What it is spared by its turnover, only the return tells. */
export const SmallScalePayableCard = ({ outputTax }: { outputTax: string }) => (
  <Card>
    <CardBar title="应交增值税" note="小规模纳税人不抵扣进项税额" />
    <dl className="grid gap-2 px-table-cell-x py-3 text-sm">
      <FactLine name="销项发票税额" className="font-semibold text-xl">
        {formatAmount(outputTax)}
      </FactLine>
    </dl>
    <p className="px-table-cell-x pb-3 text-muted-foreground text-xs">小微企业免税额以增值税申报表为准。</p>
  </Card>
)

export const RatesCard = ({ rates }: { rates: BusinessVatInvoiceStatistics['tax_rate_distribution'] }) => (
  <Card>
    <CardBar title="税率分布" note="按税率统计发票数量和金额" />
    <ul aria-label="税率分布" className="divide-y text-sm">
      {rates.map(({ tax_rate, count, total_excl_tax, total_tax }) => (
        <li key={tax_rate} className="flex flex-wrap items-center justify-between gap-x-6 gap-y-1 px-table-cell-x py-2">
          <span className="flex items-baseline gap-3">
            <span className="min-w-12 font-semibold text-lg tabular-nums">{rateOf(tax_rate)}</span>
            <span className="text-muted-foreground tabular-nums">{count} 张发票</span>
          </span>
          <span className="ml-auto grid text-right tabular-nums">
            <span>
              <span className="text-muted-foreground">不含税金额</span> {formatAmount(total_excl_tax)}
            </span>
            <span className="text-muted-foreground text-xs">税额: {formatAmount(total_tax)}</span>
          </span>
        </li>
      ))}
    </ul>
  </Card>
)
