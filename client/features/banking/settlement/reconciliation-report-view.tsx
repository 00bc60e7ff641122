import type { ReactNode } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Column, DataTable, figureColumn, recordsOf } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { momentText } from '#client/ui/moment.tsx'
import type { ReconciliationReport } from '#domain/banking/settlement/api.ts'
import { formatAmount } from '#domain/money.ts'
import { ExcelButton } from './excel-button.tsx'
import { type Figure, factOf, TonedAmount } from './shown-amount.tsx'
import { ReportLabels } from './use-reconciliation-reports.ts'

type ReportOf<Type> = Extract<ReconciliationReport, { report_type: Type }>
type ViewProps<Type> = { report: ReportOf<Type> }

/** The view goes by what has come, not by what is chosen for the next time. */
export function ReconciliationReportView({ report }: { report: ReconciliationReport }) {
  switch (report.report_type) {
    case 'input_invoice_reconciliation':
      return <InputInvoiceReconciliationView report={report} />
    case 'unpaid_invoices':
      return <UnpaidInvoicesView report={report} />
    case 'personal_advance_analysis':
      return <PersonalAdvanceAnalysisView report={report} />
    case 'supplier_payment_summary':
      return <SupplierPaymentSummaryView report={report} />
    default:
      return null
  }
}

interface ReportCardProps<Row> {
  report: ReconciliationReport
  note: string
  figures?: readonly Figure[]
  action?: ReactNode
  children?: ReactNode
  rows: readonly Row[]
  columns: readonly Column<Row>[]
  keyOf: (row: Row) => string
  empty: string
}

const ReportCard = <Row,>({ report, note, figures, action, children, rows, empty, ...table }: ReportCardProps<Row>) => (
  <Card>
    <CardBar title={ReportLabels[report.report_type]} note={note} facts={figures?.map(factOf)}>
      {action}
    </CardBar>
    {children}
    <DataTable label={ReportLabels[report.report_type]} list={listed(rows)} currency="CNY" empty={empty} {...table} />
  </Card>
)

const byId = ({ id }: { id: string }): string => id
const bySupplier = ({ supplier }: { supplier: string }): string => supplier

interface InvoiceRow {
  invoice_number: string
  issue_date: string
  seller_name: string
}
const invoiceColumns: Column<InvoiceRow>[] = [
  { title: '发票号码', value: ({ invoice_number }) => invoice_number, width: 'w-48' },
  { title: '开票日期', value: ({ issue_date }) => issue_date, isQuiet: true, width: 'w-28' },
  { title: '供应商', value: ({ seller_name }) => seller_name },
]

type ReconciledInvoice = ReportOf<'input_invoice_reconciliation'>['invoices'][number]
const isPaid = ({ payment_status }: ReconciledInvoice): boolean => payment_status === 'paid'
const reconciledColumns: Column<ReconciledInvoice>[] = [
  ...invoiceColumns,
  { title: '含税金额', value: ({ amount_incl_tax }) => amount_incl_tax, isAmount: true, width: 'w-36' },
  {
    title: '状态',
    value: (invoice) => (isPaid(invoice) ? '已付款' : '未付款'),
    show: (invoice) => (
      <ToneBadge tone={isPaid(invoice) ? 'success' : 'warning'}>{isPaid(invoice) ? '已付款' : '未付款'}</ToneBadge>
    ),
    width: 'w-24',
  },
]

export function InputInvoiceReconciliationView({ report }: ViewProps<'input_invoice_reconciliation'>) {
  const { summary, invoices, generated_at, date_from, date_to } = report
  const generated = `生成时间: ${momentText(generated_at, 'time')}`
  const figures: Figure[] = [
    { label: '总发票数', value: summary.total_invoices },
    { label: '已付款', value: summary.paid_invoices, tone: 'success' },
    { label: '未付款', value: summary.unpaid_invoices, tone: 'warning' },
    { label: '付款率', value: summary.payment_rate },
  ]
  const issued = date_from || date_to ? `开票日期: ${date_from ?? ''} 至 ${date_to ?? ''}` : '开票日期: 全部'
  const told = [issued, generated, ...figures.map(({ label, value }) => `${label} ${value}`)].join('　')
  return (
    <ReportCard
      report={report}
      note={generated}
      action={
        <ExcelButton
          label="导出 Excel"
          name={ReportLabels.input_invoice_reconciliation}
          note={told}
          records={recordsOf(invoices, reconciledColumns)}
        />
      }
      rows={invoices}
      columns={reconciledColumns}
      keyOf={byId}
      figures={figures}
      empty="这段时间没有进项发票。"
    />
  )
}

type UnpaidInvoice = ReportOf<'unpaid_invoices'>['invoices'][number]
const unpaidColumns: Column<UnpaidInvoice>[] = [
  // Where room is scarce, the days since then say it too.
  ...invoiceColumns.map((column) => ({ ...column, isWideOnly: column.title === '开票日期' })),
  {
    title: '金额',
    value: ({ amount_incl_tax }) => amount_incl_tax,
    // The total above counts what is open.
    show: ({ amount_incl_tax, unpaid_amount }) =>
      unpaid_amount === amount_incl_tax ? undefined : (
        <span className="block text-right tabular-nums max-md:text-left">
          <span className="mr-2 text-muted-foreground text-xs">未付 {formatAmount(unpaid_amount)}</span>
          {formatAmount(amount_incl_tax)}
        </span>
      ),
    isAmount: true,
    width: 'w-60 @max-3xl:w-52',
  },
  {
    title: '逾期天数',
    value: ({ days_overdue }) => `${days_overdue} 天`,
    show: ({ days_overdue }) => (
      <span className={cn('tabular-nums', days_overdue > 30 && 'font-bold text-destructive')}>{days_overdue} 天</span>
    ),
    width: 'w-24',
  },
]

export const UnpaidInvoicesView = ({ report }: ViewProps<'unpaid_invoices'>) => (
  <ReportCard
    report={report}
    note={`共 ${report.summary.total_unpaid_count} 张，合计 ${formatAmount(report.summary.total_unpaid_amount)}`}
    rows={report.invoices}
    columns={unpaidColumns}
    keyOf={byId}
    empty="这段时间的进项发票都已付款。"
  />
)

const advanceColumns: Column<ReportOf<'personal_advance_analysis'>['top_suppliers'][number]>[] = [
  { title: '供应商', value: ({ supplier }) => supplier },
  figureColumn({ title: '发票数', value: ({ count }) => count, width: 'w-28' }),
  { title: '垫付金额', value: ({ total }) => total, isAmount: true, width: 'w-44' },
]

export const PersonalAdvanceAnalysisView = ({ report }: ViewProps<'personal_advance_analysis'>) => (
  <ReportCard
    report={report}
    note="疑似个人垫付的发票分析"
    rows={report.top_suppliers}
    columns={advanceColumns}
    keyOf={bySupplier}
    figures={[
      { label: '垫付发票数', value: report.summary.total_advances },
      { label: '垫付总额', value: formatAmount(report.summary.total_amount) },
      { label: '可扣除成本', value: formatAmount(report.summary.deductible_cost), tone: 'primary' },
      { label: '预计节税', value: formatAmount(report.summary.estimated_tax_saving), tone: 'success' },
    ]}
    empty="这段时间没有疑似个人垫付的发票。"
  >
    {report.top_suppliers.length > 0 && (
      <h3 className="border-b px-table-cell-x py-1.5 text-muted-foreground text-xs">供应商排行 Top 10</h3>
    )}
  </ReportCard>
)

const supplierColumns: Column<ReportOf<'supplier_payment_summary'>['suppliers'][number]>[] = [
  { title: '供应商', value: ({ supplier }) => supplier },
  figureColumn({ title: '发票数', value: ({ invoice_count }) => invoice_count, width: 'w-20' }),
  { title: '总金额', value: ({ total_amount }) => total_amount, isAmount: true, width: 'w-36' },
  {
    title: '已付',
    value: ({ paid_amount }) => paid_amount,
    show: ({ paid_amount }) => <TonedAmount amount={paid_amount} tone="success" />,
    isAmount: true,
    width: 'w-36',
  },
  {
    title: '未付',
    value: ({ unpaid_amount }) => unpaid_amount,
    show: ({ unpaid_amount }) => <TonedAmount amount={unpaid_amount} tone="warning" />,
    isAmount: true,
    width: 'w-36',
  },
  {
    title: '付款率',
    value: ({ payment_rate }) => payment_rate,
    show: ({ payment_rate }) => <strong className="tabular-nums">{payment_rate}</strong>,
    width: 'w-24',
  },
]

export const SupplierPaymentSummaryView = ({ report }: ViewProps<'supplier_payment_summary'>) => (
  <ReportCard
    report={report}
    note={`共 ${report.summary.total_suppliers} 个供应商`}
    rows={report.suppliers}
    columns={supplierColumns}
    keyOf={bySupplier}
    empty="这段时间没有进项发票。"
  />
)
