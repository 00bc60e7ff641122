/*
 * Lists the kept reconciliations, as a table or as cards, and reports which one the user wants to
 * see. It opens nothing itself: row, button and card all pass the record's id up through the same
 * callback. The mark for a record's status is defined here and shared with the detail sheet, so
 * both show a status alike. With no records yet, the empty state leads to the accounts tab, where
 * a reconciliation can be started.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { useNavigate } from 'react-router'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Card } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { ReconciliationStatusLabels } from '#domain/banking/labels.ts'
import type { ReconciliationRecord } from '#domain/banking/reconciliation/api.ts'
import { formatAccountAmount } from '../bank-data.ts'
import { useReconciliationRecords } from './reconciliation-data.ts'

/** Most agree in the end. A difference is a finding to look into, for nothing went wrong with the reconciliation. */
export const ReconciliationState = ({ status }: Pick<ReconciliationRecord, 'status'>) =>
  status === 'completed' ? (
    <span className="inline-flex items-center gap-1 text-muted-foreground">
      <CheckIcon aria-hidden weight="bold" className="text-success" />
      {ReconciliationStatusLabels[status]}
    </span>
  ) : (
    <StateBadge>{ReconciliationStatusLabels[status]}</StateBadge>
  )

/**
 * Kept outside the component, so the table gets the same array on each render. Where a column has
 * both, value holds the plain content and show what is drawn in its place.
 */
const columns: Column<ReconciliationRecord>[] = [
  { title: '银行账户', value: ({ bank_account_name }) => `${bank_account_name}对账` },
  {
    title: '对账期间',
    // Printed just as the record holds them, unlike the saved date below, which is a moment and
    // has to be turned into a day first.
    value: ({ period_start, period_end }) => `${period_start} 至 ${period_end}`,
    width: 'w-56 @max-3xl:w-50',
  },
  {
    title: '调节差额',
    // The bare decimal, without a currency sign; the formatted text is left to show.
    value: ({ difference }) => difference,
    // Formats in the currency of each record, since accounts in one list may differ in theirs.
    show: ({ difference, currency }) => (
      <span className="block md:text-right">
        <AmountText amount={formatAccountAmount(difference, currency)} />
      </span>
    ),
    isAmount: true,
    width: 'w-36 @max-3xl:w-30',
  },
  {
    title: '状态',
    // The label as plain text, the same words that the mark displays.
    value: ({ status }) => ReconciliationStatusLabels[status],
    // Spreading the record is enough, as the mark reads nothing but its status.
    show: (record) => <ReconciliationState {...record} />,
    width: 'w-28 @max-3xl:w-22',
  },
  {
    title: '保存日期',
    // A timestamp such as 2026-02-01T02:00:00Z, shortened to its day.
    value: ({ created_at }) => momentText(created_at, 'day'),
    width: 'w-28',
    isQuiet: true,
    isWideOnly: true,
  },
]

/**
 * The whole card is one button, so it holds no further controls inside. Its aria-label replaces
 * the inner text for screen readers and names account and period end, which tells several cards of
 * one account apart. The table expects a card height of 66, so a change to these lines of text
 * calls for a look at that number.
 */
const RecordCard = ({ record, onOpen }: { record: ReconciliationRecord; onOpen: () => void }) => (
  <button
    type="button"
    aria-label={`查看详情 ${record.bank_account_name} ${record.period_end}`}
    className="focus-ring grid w-full grid-cols-1 gap-1 rounded-button text-left"
    onClick={onOpen}
  >
    <span className="flex items-baseline gap-3">
      <span className="min-w-0 flex-1 truncate">{record.bank_account_name}对账</span>
      <AmountText amount={formatAccountAmount(record.difference, record.currency)} className="font-semibold" />
    </span>
    <span className="flex items-center gap-3 text-muted-foreground text-xs tabular-nums">
      <span className="min-w-0 flex-1">
        {record.period_start} 至 {record.period_end}
      </span>
      <ReconciliationState {...record} />
    </span>
  </button>
)

/**
 * The caller receives the id alone and has to fetch the details itself, because the list records
 * do not carry the outstanding entries.
 */
export function ReconciliationHistory({ onViewDetails }: { onViewDetails: (id: string) => void }) {
  const navigate = useNavigate()
  return (
    <Card role="region" aria-label="对账历史" aria-description="查看过去的对账记录和操作日志">
      <DataTable
        label="对账历史"
        what="对账记录"
        list={useReconciliationRecords()}
        columns={columns}
        keyOf={({ id }) => id}
        onOpen={({ id }) => onViewDetails(id)}
        actions={({ id, bank_account_name, period_end }) => (
          <RowAction aria-label={`查看详情 ${bank_account_name} ${period_end}`} onClick={() => onViewDetails(id)}>
            查看详情
          </RowAction>
        )}
        actionsWidth="w-24"
        card={(record) => <RecordCard record={record} onOpen={() => onViewDetails(record.id)} />}
        cardHeight={66}
        empty={{
          icon: ScalesIcon,
          title: '暂无对账记录',
          description: '银行对账用于核对企业账面银行余额与银行流水是否一致。请先导入银行流水并生成调节表。',
          action: { label: '开始对账', onClick: () => void navigate('/reconciliation?tab=accounts') },
        }}
      />
    </Card>
  )
}
