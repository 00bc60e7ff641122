import { type ReactNode, useMemo, useState } from 'react'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { RowName } from '#client/ui/row-action.tsx'
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { type Cents, formatAmount, formatFigure, sumOf, toCents, toDecimal } from '#domain/money.ts'
import type { EmployeeTaxDeduction, SpecialDeduction } from '#domain/payroll/deductions/api.ts'
import { type DeductionType, EmployeeTaxDeductionTypeLabels, sameType } from '#domain/payroll/deductions/types.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'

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
const labelOf = (type: DeductionType): string => shortLabels[type] ?? EmployeeTaxDeductionTypeLabels[type]
/** These give way first: few people have them, and the sum tells of them. */
const rareTypes: readonly DeductionType[] = ['infant_care', 'continuing_education']

interface Row {
  employee: Employee
  byType: ReadonlyMap<DeductionType, Cents>
}

const amountColumn = (title: string, value: (row: Row) => Cents): Column<Row> => ({
  title,
  value: (row) => toDecimal(value(row)),
  isAmount: true,
  isBlankAtZero: true,
  hasTotal: true,
  width: 'w-28 @max-5xl:w-24',
})
const totalOf = ({ byType }: Row): Cents => sumOf([...byType.values()])

const Name = ({ name, status }: Employee) => (
  <>
    {name}
    {status === 'terminated' && <span className="ml-2 font-normal text-muted-foreground text-xs">已离职</span>}
  </>
)

const columns: Column<Row>[] = [
  { title: '姓名', value: ({ employee }) => employee.name, show: ({ employee }) => <Name {...employee} /> },
  {
    title: '部门',
    value: ({ employee }) => employee.department || '-',
    isQuiet: true,
    isWideOnly: true,
    width: 'w-28',
  },
  ...monthlyTypes.map((type) => ({
    ...amountColumn(labelOf(type), ({ byType }) => byType.get(type) ?? 0n),
    isWideOnly: rareTypes.includes(type),
  })),
  amountColumn('每月合计', totalOf),
]

type Deduction = Pick<EmployeeTaxDeduction | SpecialDeduction, 'employee_id' | 'deduction_type' | 'monthly_amount'> & {
  status: string
}

function rowsOf(staff: readonly Employee[], deductions: readonly Deduction[]): Row[] {
  const found = new Map<string, Map<DeductionType, Cents>>()
  for (const { employee_id, deduction_type, monthly_amount, status } of deductions) {
    const type = sameType(deduction_type)
    if (status !== 'active' || !monthlyTypes.includes(type)) continue
    const byType = found.get(employee_id) ?? new Map<DeductionType, Cents>()
    found.set(employee_id, byType.set(type, (byType.get(type) ?? 0n) + toCents(monthly_amount)))
  }
  return staff.map((employee) => ({ employee, byType: found.get(employee.id) ?? new Map() }))
}

interface StaffDeductionsProps {
  note: ReactNode
  staff: Asked<readonly Employee[]>
  deductions: Asked<{ deductions: readonly Deduction[] }>
  empty: string
  /** What stands in a person's drawer. */
  children: (employee: Employee) => ReactNode
}

/** Everybody with what family, home and study deduct from their wages; a row opens what was entered for the person. */
export function StaffDeductions({ note, staff, deductions, empty, children }: StaffDeductionsProps) {
  const [chosen, choose] = useState<string>()
  const rows = useMemo(
    () => staff.data && deductions.data && rowsOf(staff.data, deductions.data.deductions),
    [staff.data, deductions.data],
  )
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
      <span className="font-semibold tabular-nums">{row.byType.size > 0 ? formatAmount(totalOf(row)) : '-'}</span>
    </p>
    <p className="truncate text-muted-foreground text-xs tabular-nums">
      {[...row.byType].map(([type, amount]) => `${labelOf(type)} ${formatFigure(amount)}`).join(' · ') || '未登记扣除'}
    </p>
  </div>
)
