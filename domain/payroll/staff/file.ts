import { shownNumber } from '../../id-number.ts'
import type { TableFile } from '../../table-files/api.ts'
import { type CheckedRow, checkedRows, typedAmount, typedDay } from '../../table-files/checked-rows.ts'
import type { Columns } from '../../table-files/find-table.ts'
import type { Employee } from './api.ts'
import { ImportedEmployee, mostImported } from './inputs.ts'

type Field =
  | 'name'
  | 'id_card_no'
  | 'department'
  | 'position'
  | 'hire_date'
  | 'leave_date'
  | 'monthly_special_deduction'
  | 'is_cumulative'
  | 'opening_cumulative_taxable'
  | 'opening_cumulative_tax'
  | 'status'
  | 'remark'

export const EmployeeCsvHeaders: Readonly<Record<Field, string>> = {
  name: '姓名*',
  id_card_no: '身份证号',
  department: '部门',
  position: '职位',
  hire_date: '入职日期*',
  leave_date: '离职日期',
  monthly_special_deduction: '专项附加扣除/月',
  is_cumulative: '累计预扣(true/false)',
  opening_cumulative_taxable: '期初累计应纳税所得',
  opening_cumulative_tax: '期初累计已预扣个税',
  status: '状态(active/terminated)',
  remark: '备注',
}
const fields = Object.keys(EmployeeCsvHeaders) as Field[]

const amounts: readonly string[] = [
  'monthly_special_deduction',
  'opening_cumulative_taxable',
  'opening_cumulative_tax',
] satisfies Field[]

const cellOf = (employee: Employee, field: Field): string => {
  if (field === 'id_card_no') return employee.id_card_no ? shownNumber(employee.id_card_no) : ''
  const value = employee[field] ?? ''
  return amounts.includes(field) ? String(Number(value)) : String(value)
}

export const employeeRows = (staff: readonly Employee[]): string[][] => [
  fields.map((field) => EmployeeCsvHeaders[field]),
  ...staff.map((employee) => fields.map((field) => cellOf(employee, field))),
]

/** "状态" or "状态(active/terminated)". */
const columns = Object.fromEntries(
  fields.map((field) => {
    const header = EmployeeCsvHeaders[field]
    return [field, [header.replace(/\*|\(.*\)/, ''), header]]
  }),
) as unknown as Columns<Field>

/** The people in a file of our own or of another program; a row without a name is none. */
export const employeesIn = (file: TableFile): CheckedRow<ImportedEmployee>[] =>
  checkedRows(file, {
    columns,
    required: ['name', 'hire_date'],
    schema: ImportedEmployee,
    most: mostImported,
    entryOf: (cells) => {
      const { name, hire_date, leave_date } = cells
      if (name.trim() === '') return undefined
      return {
        ...cells,
        hire_date: typedDay(hire_date) || undefined,
        leave_date: typedDay(leave_date),
        ...Object.fromEntries(amounts.map((field) => [field, typedAmount(cells[field as Field])])),
        is_cumulative: cells.is_cumulative.trim().toLowerCase() !== 'false',
        status: cells.status.trim() === 'terminated' ? 'terminated' : 'active',
      }
    },
  })
