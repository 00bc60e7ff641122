/*
 * Draws the cost items of a task as one folded line with counts, which opens to a table with a row
 * for each item. The task is the only input: its items fill the rows through `columns`, and its
 * reconciliation supplies the two counts of what is still missing. A task without items gets no
 * line at all.
 */
import { ToneBadge } from '#client/ui/badge.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import type { TaxCorrectionCostItem, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { TaxDeductionLabels } from '#domain/tax/corrections/workbook.ts'
import { formatTaxAmount } from './amounts.ts'
import { Folded, Note } from './parts.tsx'

/**
 * Only the supported deduction gets a label and the success tone. Any other code is shown as it
 * came, so a treatment without wording here stays visible instead of vanishing.
 */
const Deduction = ({ code }: { code: string }) =>
  code === 'deductible_supported' ? (
    <ToneBadge tone="success">{TaxDeductionLabels[code]}</ToneBadge>
  ) : (
    <ToneBadge>{code}</ToneBadge>
  )

const columns: Column<TaxCorrectionCostItem>[] = [
  { title: '日期/账户', value: ({ transaction_date: day }) => day, below: ({ account }) => account },
  {
    title: '金额',
    // The plain figure stands beside what people read: 1234.5 gives "1234.50" here and "¥1,234.50"
    // in `show`.
    value: ({ amount }) => amount.toFixed(2),
    show: ({ amount }) => formatTaxAmount(amount),
    isAmount: true,
  },
  { title: '分类', value: ({ classification }) => classification },
  { title: '会计口径', value: (item) => item.accounting_treatment },
  {
    title: '所得税口径',
    value: (item) => item.tax_deduction_treatment,
    show: (item) => <Deduction code={item.tax_deduction_treatment} />,
  },
  { title: '凭证', value: (item) => item.voucher_status },
  { title: '来源与依据', value: ({ source }) => source, below: (item) => item.classification_basis },
  { title: '后补任务', value: (item) => item.follow_up_task || '—' },
]

export function CostItems({ cost_items: items = [], cost_reconciliation: counts }: TaxCorrectionTask) {
  if (items.length === 0) return null
  // Taken from the reconciliation, not counted from the rows. Where it is missing both read 0 and
  // stay without the warning colour.
  const { missing_voucher_count: vouchers = 0, pending_evidence_count: evidence = 0 } = counts ?? {}
  return (
    <Folded
      name="成本与凭证分层"
      summary={
        <>
          <span>{items.length} 笔</span>
          <span className={vouchers > 0 ? 'text-warning' : undefined}>待补凭证 {vouchers}</span>
          <span className={evidence > 0 ? 'text-warning' : undefined}>待税务证据 {evidence}</span>
        </>
      }
    >
      <div className="px-table-cell-x py-2">
        <Note>会计入账口径与所得税扣除口径分别记录；银行支出不会被自动视为可扣除。</Note>
      </div>
      <DataTable
        label="成本与凭证分层"
        list={listed(items)}
        columns={columns}
        keyOf={({ id }) => id}
        empty=""
        hasManyColumns
      />
    </Folded>
  )
}
