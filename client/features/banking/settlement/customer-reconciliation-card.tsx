import { MagicWandIcon } from '@phosphor-icons/react/MagicWand'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { useState } from 'react'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable, recordsOf } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import type { InvoiceDirection } from '#domain/banking/invoices/invoice.ts'
import type { CustomerReconciliationRow } from '#domain/banking/settlement/api.ts'
import { formatAmount } from '#domain/money.ts'
import { CollectionRateBadge, customerReconciliationStatus, formatRate } from './collection-rate.tsx'
import { ExcelButton } from './excel-button.tsx'
import { TonedAmount } from './shown-amount.tsx'
import { type ReconciledDays, SmartReconciliationWizard } from './smart-reconciliation-wizard.tsx'

const columns: Column<CustomerReconciliationRow>[] = [
  { title: '客户', value: ({ customer }) => customer },
  { title: '蓝字', value: ({ blue }) => blue, isAmount: true, isWideOnly: true, width: 'w-32 @max-3xl:w-30' },
  { title: '红字', value: ({ red }) => red, isAmount: true, isWideOnly: true, width: 'w-32 @max-3xl:w-30' },
  { title: '净应收', value: ({ net }) => net, isAmount: true, width: 'w-32 @max-3xl:w-30' },
  {
    title: '实收',
    value: ({ received }) => received,
    show: ({ received }) => <TonedAmount amount={received} tone="success" />,
    isAmount: true,
    width: 'w-32 @max-3xl:w-30',
  },
  {
    title: '未收',
    value: ({ unpaid }) => unpaid,
    show: ({ unpaid }) => <TonedAmount amount={unpaid} tone="destructive" />,
    isAmount: true,
    width: 'w-32 @max-3xl:w-30',
  },
  {
    title: '回款率',
    value: ({ rate }) => formatRate(rate),
    show: ({ rate }) => <CollectionRateBadge rate={rate} />,
    width: 'w-22',
  },
  {
    title: '状态',
    value: customerReconciliationStatus,
    show: (row) => <StateBadge>{customerReconciliationStatus(row)}</StateBadge>,
    width: 'w-24',
  },
]

/** A phone shows the figures as people compare them, three beside each other. */
function CustomerCard({ row }: { row: CustomerReconciliationRow }) {
  const [customer, ...figures] = columns.slice(0, -1)
  return (
    <>
      <span className="flex items-start justify-between gap-2">
        <span className="min-w-0 break-words font-medium">{customer?.value(row)}</span>
        {columns.at(-1)?.show?.(row)}
      </span>
      <dl className="mt-1.5 grid grid-cols-3 gap-x-2 gap-y-1.5 text-xs">
        {figures.map(({ title, value, show }) => (
          <div key={title} className="min-w-0">
            <dt className="text-muted-foreground">{title}</dt>
            <dd>{show?.(row) ?? <AmountText amount={formatAmount(value(row))} />}</dd>
          </div>
        ))}
      </dl>
    </>
  )
}

const labels: Readonly<Record<InvoiceDirection, string>> = { output: '销项发票', input: '进项发票' }

/** What is held against what, and to what end. */
const compared: Readonly<Record<InvoiceDirection, string>> = {
  output: '销项发票与银行收款逐笔比对，算出每个客户还欠多少',
  input: '进项发票与银行付款逐笔比对，算出还欠每个供应商多少',
}

const periodOf = (from: string, to: string): string => (from && to ? `${from} 至 ${to}` : '')

interface Found {
  rows: CustomerReconciliationRow[]
  period: string
}

interface CustomerReconciliationCardProps extends ReconciledDays {
  direction: InvoiceDirection
}

export function CustomerReconciliationCard({ direction, ...wanted }: CustomerReconciliationCardProps) {
  const [found, setFound] = useState<Found>()
  const { rows, period } = found ?? { rows: [], period: periodOf(wanted.days.startDate, wanted.days.endDate) }
  const [isOpen, setOpen] = useState(false)
  const label = `${labels[direction]}按客户汇总对账`
  return (
    <Card>
      <CardBar title="按客户汇总" note={[label, period].filter(Boolean).join(' · ')}>
        <ExcelButton label="导出Excel" name={label} note={period} records={recordsOf(rows, columns)} />
        <PageAction icon={MagicWandIcon} label="智能对账" onClick={() => setOpen(true)} />
      </CardBar>
      <DataTable
        label={label}
        list={listed(rows)}
        columns={columns}
        currency="CNY"
        card={(row) => <CustomerCard row={row} />}
        cardHeight={128}
        keyOf={({ customer }) => customer}
        empty={{
          icon: ScalesIcon,
          title: '尚未对账',
          description: `点击“智能对账”，${period && `将 ${period} 的`}${compared[direction]}。`,
        }}
      />
      <SmartReconciliationWizard
        open={isOpen}
        onOpenChange={setOpen}
        direction={direction}
        {...wanted}
        onComplete={({ customers: rows }, { date_from, date_to }) => {
          setFound({ rows, period: periodOf(date_from, date_to) })
          setOpen(false)
        }}
      />
    </Card>
  )
}
