import { memo } from 'react'
import { AmountCell } from '#client/ui/amount-cell.tsx'
import { SelectAllCheckbox } from '#client/ui/batch-selection.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { cn } from '#client/ui/cn.ts'
import { moveAlongColumn } from '#client/ui/move-along-column.ts'
import { RowName } from '#client/ui/row-action.tsx'
import {
  isOnRowItself,
  Table,
  TableBody,
  TableCell,
  TableFooter,
  TableHead,
  TableHeader,
  TableRow,
} from '#client/ui/table.tsx'
import { useElementWidth } from '#client/ui/use-element-width.ts'
import { useVirtualRows } from '#client/ui/virtual-rows.ts'
import { type Cents, formatAmount, sumOf, toCents } from '#domain/money.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import type { PayrollRecord } from '#domain/payroll/wages/api.ts'
import { IncomeStatusBadge } from '../income-status.tsx'
import { useWageSum, type WageField } from './typed-wages.tsx'
import { DraftActions, isDraft, NotCreated, WageInput, type WagesProps, wageFields } from './wage-parts.tsx'

const rowHeight = 34

/** Narrower, what only explains the tax gives way; the record's details still tell it. */
const fullWidth = 944

const amounts: readonly { title: string; field: Amount; isWideOnly?: boolean }[] = [
  { title: '应发', field: 'gross_salary' },
  { title: '社保', field: 'social_insurance' },
  { title: '公积金', field: 'housing_fund' },
  { title: '专项附加', field: 'special_deduction', isWideOnly: true },
  { title: '本月应纳税所得', field: 'taxable_income', isWideOnly: true },
  { title: '代扣个税', field: 'income_tax' },
  { title: '实发', field: 'net_salary' },
]
type Amount =
  | 'gross_salary'
  | 'social_insurance'
  | 'housing_fund'
  | 'special_deduction'
  | 'taxable_income'
  | 'income_tax'
  | 'net_salary'
const amountsAt = (isWide: boolean) => amounts.filter(({ isWideOnly }) => isWide || !isWideOnly)

const Spacer = ({ height }: { height: number }) =>
  height > 0 && (
    <tr aria-hidden>
      <td style={{ height }} />
    </tr>
  )

/** Not the kit's table: below the records, the month's other wages are typed in the same columns. */
export function WageTable({ period, records, unpaid, specialDeductions, selection, mayManage, onAction }: WagesProps) {
  const count = records.length + unpaid.length
  const { element, width } = useElementWidth<HTMLDivElement>()
  const isWide = width >= fullWidth
  const { body, shown, before, after } = useVirtualRows<HTMLTableSectionElement>(count, rowHeight)
  return (
    <div ref={element}>
      <Table
        aria-label="工资单"
        aria-rowcount={count + 1}
        className="min-w-[42rem] table-fixed"
        onKeyDown={moveAlongColumn}
      >
        <TableHeader>
          <TableRow>
            <TableHead className="w-10">
              {mayManage && selection.selectableCount > 0 && (
                <SelectAllCheckbox label="全选草稿" selection={selection} />
              )}
            </TableHead>
            <TableHead>员工</TableHead>
            {amountsAt(isWide).map(({ title }) => (
              <TableHead key={title} className={cn('text-right', isWide ? 'w-28' : 'w-23')}>
                {title}
              </TableHead>
            ))}
            <TableHead className="w-19">状态</TableHead>
            <TableHead className="w-12">
              <span className="sr-only">操作</span>
            </TableHead>
          </TableRow>
        </TableHeader>
        <TableBody ref={body}>
          <Spacer height={before} />
          {shown.map((index) => {
            const record = records[index]
            if (record)
              return (
                <RecordRow
                  key={record.id}
                  position={index + 2}
                  record={record}
                  hasMonth={period === ''}
                  isWide={isWide}
                  isSelected={selection.selectedIds.has(record.id)}
                  mayManage={mayManage}
                  onSelect={selection.toggle}
                  onAction={onAction}
                />
              )
            const employee = unpaid[index - records.length]
            return (
              employee && (
                <EntryRow
                  key={`${period} ${employee.id}`}
                  position={index + 2}
                  period={period}
                  employee={employee}
                  isWide={isWide}
                  special={specialDeductions[employee.id] ?? '0.00'}
                  mayManage={mayManage}
                />
              )
            )
          })}
          <Spacer height={after} />
        </TableBody>
        <Totals {...{ period, records, unpaid, specialDeductions, isWide }} />
      </Table>
    </div>
  )
}

type TotalsProps = Pick<WagesProps, 'period' | 'records' | 'unpaid' | 'specialDeductions'> & { isWide: boolean }

/** Of records and of what is typed below them; tax and net pay are those of the records, since nobody knows the others. */
function Totals({ period, records, unpaid, specialDeductions, isWide }: TotalsProps) {
  const counted = records.filter(({ status }) => status !== 'void')
  const ids = unpaid.map(({ id }) => id)
  const recorded = (field: Amount) => sumOf(counted.map((record) => toCents(record[field])))
  const special = recorded('special_deduction') + sumOf(ids.map((id) => toCents(specialDeductions[id] ?? '0')))
  const [, , , , ...reckoned] = amounts
  return (
    <TableFooter>
      <TableRow>
        <TableCell />
        <TableCell isRowName>
          合计<span className="ml-2 font-normal text-muted-foreground text-xs">{counted.length + ids.length} 条</span>
        </TableCell>
        {wageFields.map(({ field }) => (
          <SumCell key={field} month={period} ids={ids} field={field} recorded={recorded(field)} />
        ))}
        {isWide && <AmountCell amount={formatAmount(special)} />}
        {reckoned
          .filter(({ isWideOnly }) => isWide || !isWideOnly)
          .map(({ field }) => (
            <AmountCell key={field} amount={counted.length > 0 ? formatAmount(recorded(field)) : ''} />
          ))}
        <TableCell colSpan={2} />
      </TableRow>
    </TableFooter>
  )
}

interface SumCellProps {
  month: string
  ids: readonly string[]
  field: WageField
  recorded: Cents
}

const SumCell = ({ month, ids, field, recorded }: SumCellProps) => (
  <AmountCell amount={formatAmount(recorded + useWageSum(month, ids, field))} />
)

interface RecordRowProps extends Pick<WagesProps, 'mayManage' | 'onAction'> {
  position: number
  isWide: boolean
  record: PayrollRecord
  /** Where the list holds several. */
  hasMonth: boolean
  isSelected: boolean
  onSelect: (id: string, tick: boolean) => void
}

const RecordRow = memo(function RecordRow({
  position,
  isWide,
  hasMonth,
  record,
  isSelected,
  mayManage,
  onSelect,
  onAction,
}: RecordRowProps) {
  const isOpen = mayManage && isDraft(record)
  return (
    <TableRow
      aria-rowindex={position}
      data-state={isSelected ? 'selected' : undefined}
      className="cursor-pointer"
      onClick={(event) => isOnRowItself(event) && onAction('view', record)}
    >
      <TableCell>
        {isOpen && (
          <Checkbox
            aria-label={`选择${record.employee_name}的工资单`}
            checked={isSelected}
            onCheckedChange={(tick) => onSelect(record.id, tick === true)}
          />
        )}
      </TableCell>
      <TableCell isRowName className="truncate" title={record.employee_name}>
        <RowName onClick={() => onAction('view', record)}>{record.employee_name}</RowName>
        {hasMonth && <span className="ml-2 text-muted-foreground text-xs tabular-nums">{record.period}</span>}
      </TableCell>
      {amountsAt(isWide).map(({ field }) => (
        <AmountCell key={field} amount={formatAmount(record[field])} />
      ))}
      <TableCell>
        <IncomeStatusBadge status={record.status} />
      </TableCell>
      <TableCell className="whitespace-nowrap px-1">
        {isOpen && <DraftActions record={record} onAction={onAction} />}
      </TableCell>
    </TableRow>
  )
})

interface EntryRowProps extends Pick<WagesProps, 'period' | 'mayManage'> {
  position: number
  isWide: boolean
  employee: Employee
  special: string
}

const EntryRow = memo(function EntryRow({ position, isWide, period, employee, special, mayManage }: EntryRowProps) {
  return (
    <TableRow aria-rowindex={position}>
      <TableCell />
      <TableCell isRowName className="truncate" title={employee.name}>
        {employee.name}
      </TableCell>
      {wageFields.map((props) => (
        <TableCell key={props.field} className="px-1 py-0">
          <WageInput {...props} period={period} employee={employee} disabled={!mayManage} className="h-7 px-2" />
        </TableCell>
      ))}
      {isWide && <AmountCell amount={formatAmount(special)} />}
      <TableCell colSpan={isWide ? 3 : 2} />
      <TableCell>
        <NotCreated />
      </TableCell>
      <TableCell />
    </TableRow>
  )
})
