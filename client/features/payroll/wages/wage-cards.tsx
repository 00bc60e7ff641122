import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { RowName } from '#client/ui/row-action.tsx'
import { formatAmount } from '#domain/money.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import type { PayrollRecord } from '#domain/payroll/wages/api.ts'
import { IncomeStatusBadge } from '../income-status.tsx'
import { DraftActions, isDraft, NotCreated, WageInput, type WagesProps, wageFields } from './wage-parts.tsx'

type Row = { id: string; record: PayrollRecord } | { id: string; employee: Employee }

/** Of every row, so that a long list knows where each stands: 76 pixels inside. */
const cardHeight = 97

const nameOf = (row: Row): string => ('record' in row ? row.record.employee_name : row.employee.name)
const columns: Column<Row>[] = [{ title: '员工', value: nameOf }]

const shownAmounts = [
  ['应发', 'gross_salary'],
  ['代扣个税', 'income_tax'],
  ['实发', 'net_salary'],
] as const
const isCounted = (row: Row) => 'record' in row && row.record.status !== 'void'
/** The sums of a month are known once everybody has a record. */
const withTotals = [
  ...columns,
  ...shownAmounts.map(
    ([title, field]): Column<Row> => ({
      title,
      value: (row) => ('record' in row ? row.record[field] : ''),
      isAmount: true,
      hasTotal: isCounted,
    }),
  ),
]

/** The same on a phone. */
export function WageCards({ period, records, unpaid, selection, mayManage, onAction }: WagesProps) {
  const rows: Row[] = [
    ...records.map((record) => ({ id: record.id, record })),
    ...unpaid.map((employee) => ({ id: employee.id, employee })),
  ]
  return (
    <DataTable
      label="工资单"
      list={listed(rows)}
      columns={unpaid.length > 0 ? columns : withTotals}
      currency="CNY"
      keyOf={({ id }) => id}
      empty=""
      cardHeight={cardHeight}
      selection={
        mayManage
          ? {
              rows: selection,
              labelOf: (row) => `选择${nameOf(row)}的工资单`,
              isSelectable: (row) => 'record' in row && isDraft(row.record),
            }
          : undefined
      }
      card={(row) =>
        'record' in row ? (
          <RecordCard record={row.record} hasMonth={period === ''} mayManage={mayManage} onAction={onAction} />
        ) : (
          <div className="grid h-19 gap-2">
            <p className="flex items-center justify-between gap-3 font-medium">
              {row.employee.name}
              <NotCreated />
            </p>
            <div className="grid grid-cols-3 gap-2">
              {wageFields.map((props) => (
                <WageInput
                  key={props.field}
                  {...props}
                  placeholder={props.label}
                  period={period}
                  employee={row.employee}
                  disabled={!mayManage}
                />
              ))}
            </div>
          </div>
        )
      }
    />
  )
}

const RecordCard = ({
  record,
  hasMonth,
  mayManage,
  onAction,
}: { record: PayrollRecord; hasMonth: boolean } & Pick<WagesProps, 'mayManage' | 'onAction'>) => (
  <div className="grid h-19 content-between">
    <p className="flex items-center justify-between gap-3 font-medium">
      <RowName onClick={() => onAction('view', record)}>{record.employee_name}</RowName>
      {hasMonth && <span className="mr-auto text-muted-foreground text-xs tabular-nums">{record.period}</span>}
      <span className="-my-3 flex items-center gap-1 font-normal">
        <IncomeStatusBadge status={record.status} />
        {mayManage && isDraft(record) && <DraftActions record={record} onAction={onAction} />}
      </span>
    </p>
    <dl className="grid grid-cols-3 gap-2 tabular-nums">
      {shownAmounts.map(([title, field]) => (
        <div key={title}>
          <dt className="text-muted-foreground text-xs">{title}</dt>
          <dd>{formatAmount(record[field])}</dd>
        </div>
      ))}
    </dl>
  </div>
)
