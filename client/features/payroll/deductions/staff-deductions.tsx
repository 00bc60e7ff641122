import { type ReactNode, useMemo, useState } from 'react'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { RowName } from '#client/ui/row-action.tsx'
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { groupBy } from '#domain/groups.ts'
import { type Cents, formatAmount, formatFigure, sumOf, toCents, toDecimal } from '#domain/money.ts'
import type { DeductionInForce } from '#domain/payroll/deductions/api.ts'
import {
  type DeductionType,
  type deductionPlaces,
  EmployeeTaxDeductionTypeLabels,
} from '#domain/payroll/deductions/types.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { useDeductionsInForce } from './deductions.ts'
import { KeptElsewhere } from './kept-elsewhere.tsx'

/** Illness isn't among them: it counts once the year is over. */
const monthlyTypes: readonly DeductionType[] = [
  'infant_care',
  'children_education',
  'continuing_education',
  'housing_loan',
  'housing_rent',
  'elderly_support',
]
const shortLabels: Partial<Record<DeductionType, string>> = { infant_care: '婴幼儿照护', housing_loan: '住房贷款' }
const labelOf = (type: DeductionType | null): string =>
  type ? (shortLabels[type] ?? EmployeeTaxDeductionTypeLabels[type]) : '档案登记'
/** These give way first: few people have them, and the sum tells of them. */
const rareTypes: readonly DeductionType[] = ['infant_care', 'continuing_education']

interface Row {
  employee: Employee
  parts: readonly DeductionInForce[]
}

const amountColumn = (title: string, value: (row: Row) => Cents): Column<Row> => ({
  title,
  value: (row) => toDecimal(value(row)),
  isAmount: true,
  isBlankAtZero: true,
  hasTotal: true,
  width: 'w-28 @max-5xl:w-24',
})
const amountOf = ({ monthly_amount }: DeductionInForce): Cents => toCents(monthly_amount)
const totalOf = ({ parts }: Row): Cents => sumOf(parts.map(amountOf))
const sumOfType = ({ parts }: Row, type: DeductionType | null): Cents =>
  sumOf(parts.filter(({ deduction_type }) => deduction_type === type).map(amountOf))

const Name = ({ name, status }: Employee) => (
  <>
    {name}
    {status === 'terminated' && <span className="ml-2 font-normal text-muted-foreground text-xs">已离职</span>}
  </>
)

/** Few companies still have the register's one figure. */
const columnsFor = (rows: readonly Row[] = []): Column<Row>[] => [
  { title: '姓名', value: ({ employee }) => employee.name, show: ({ employee }) => <Name {...employee} /> },
  {
    title: '部门',
    value: ({ employee }) => employee.department || '-',
    isQuiet: true,
    isWideOnly: true,
    width: 'w-28',
  },
  ...monthlyTypes.map((type) => ({
    ...amountColumn(labelOf(type), (row) => sumOfType(row, type)),
    isWideOnly: rareTypes.includes(type),
  })),
  ...(rows.some((row) => sumOfType(row, null) > 0n) ? [amountColumn('档案登记', (row) => sumOfType(row, null))] : []),
  amountColumn('每月合计', totalOf),
]

const rowsOf = (staff: readonly Employee[], deductions: readonly DeductionInForce[]): Row[] => {
  const found = groupBy(deductions, ({ employee_id }) => employee_id)
  return staff.map((employee) => ({ employee, parts: found.get(employee.id) ?? [] }))
}

interface StaffDeductionsProps {
  note: ReactNode
  staff: Asked<readonly Employee[]>
  /** The screen's own place, whose parts need no word about where they are kept. */
  here: keyof typeof deductionPlaces
  empty: string
  /** What stands in a person's drawer. */
  children: (employee: Employee) => ReactNode
}

/** Everybody with what family, home and study deduct from their wages; a row opens what was entered for the person. */
export function StaffDeductions({ note, staff, here, empty, children }: StaffDeductionsProps) {
  const deductions = useDeductionsInForce()
  const [chosen, choose] = useState<string>()
  const rows = useMemo(
    () => staff.data && deductions.data && rowsOf(staff.data, deductions.data.deductions),
    [staff.data, deductions.data],
  )
  const columns = useMemo(() => columnsFor(rows), [rows])
  const employee = staff.data?.find(({ id }) => id === chosen)
  const failed = staff.error ? staff : deductions
  return (
    <Card className="mouse:@container">
      <CardBar
        title="专项附加扣除管理"
        note={note}
        facts={
          rows && [
            { name: '员工', value: rows.length },
            { name: '享受扣除', value: rows.filter((row) => totalOf(row) > 0n).length },
          ]
        }
      />
      <DataTable
        label="专项附加扣除"
        what="专项附加扣除"
        list={{ data: rows, error: failed.error, refetch: failed.refetch }}
        columns={columns}
        currency="CNY"
        keyOf={(row) => row.employee.id}
        onOpen={(row) => choose(row.employee.id)}
        card={(row) => <PersonCard row={row} onOpen={() => choose(row.employee.id)} />}
        cardHeight={68}
        empty={{ title: '还没有员工', description: empty }}
      />
      {employee && (
        <Sheet open onOpenChange={(isOpen) => !isOpen && choose(undefined)}>
          <SheetContent className="max-sm:w-full sm:max-w-3xl">
            <SheetHeader>
              <SheetTitle>{employee.name}</SheetTitle>
              <SheetDescription>{employee.department || '无部门'} · 专项附加扣除</SheetDescription>
            </SheetHeader>
            <KeptElsewhere employeeId={employee.id} here={here} />
            {children(employee)}
          </SheetContent>
        </Sheet>
      )}
    </Card>
  )
}

const PersonCard = ({ row, onOpen }: { row: Row; onOpen: () => void }) => (
  <div className="grid gap-1">
    <p className="flex items-baseline justify-between gap-3">
      <RowName onClick={onOpen}>
        <Name {...row.employee} />
      </RowName>
      <span className="font-semibold tabular-nums">{row.parts.length > 0 ? formatAmount(totalOf(row)) : '-'}</span>
    </p>
    <p className="truncate text-muted-foreground text-xs tabular-nums">
      {row.parts.map((part) => `${labelOf(part.deduction_type)} ${formatFigure(part.monthly_amount)}`).join(' · ') ||
        '未登记扣除'}
    </p>
  </div>
)
