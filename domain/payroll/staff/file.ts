/*
 * Writes employees as rows of a table and reads tables, its own or foreign ones, back into entries
 * for import. One record of headings drives both directions: its keys give the fields and their
 * order for writing, and its texts, joined by other usual names, find the columns when reading.
 * Reading only tidies the cells here; checkedRows gets the schema that judges them.
 */
import { shownNumber } from '../../id-number.ts'
import type { TableFile } from '../../table-files/api.ts'
import { type CheckedRow, checkedRows, typedAmount, typedDay } from '../../table-files/checked-rows.ts'
import type { Columns } from '../../table-files/find-table.ts'
import { departmentColumns, idNumberColumns, nameColumns } from '../person-columns.ts'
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

/**
 * The order of the keys is the order of the columns. The star and the brackets are hints for
 * whoever fills in the file.
 */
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

/**
 * These are shortened on writing and go through typedAmount on reading; a new amount belongs here
 * too.
 */
const amounts: readonly string[] = [
  'monthly_special_deduction',
  'opening_cumulative_taxable',
  'opening_cumulative_tax',
] satisfies Field[]

const cellOf = (employee: Employee, field: Field): string => {
  // The full number never reaches the file; a missing one leaves the cell empty.
  if (field === 'id_card_no') return employee.id_card_no ? shownNumber(employee.id_card_no) : ''
  // Only null and undefined become empty, so a false in is_cumulative is still written as "false".
  const value = employee[field] ?? ''
  // "1500.00" is written as "1500". A missing amount gives "0", since Number('') is 0.
  return amounts.includes(field) ? String(Number(value)) : String(value)
}

/**
 * Without staff the heading still comes out alone, as an empty form.
 */
export const employeeRows = (staff: readonly Employee[]): string[][] => [
  fields.map((field) => EmployeeCsvHeaders[field]),
  ...staff.map((employee) => fields.map((field) => cellOf(employee, field))),
]

/** As other programs and people's own lists name them. */
const otherNames: Partial<Record<Field, readonly string[]>> = {
  name: nameColumns,
  id_card_no: idNumberColumns,
  department: departmentColumns,
  position: ['职务', '岗位', '职位名称', '岗位名称'],
  hire_date: ['入职时间', '入职日', '入司日期', '入司时间', '到岗日期', '任职受雇从业日期'],
  leave_date: ['离职时间', '离职日'],
  monthly_special_deduction: ['专项附加扣除', '专项附加扣除（月）', '每月专项附加扣除'],
  status: ['在职状态', '员工状态', '是否在职'],
  remark: ['说明'],
}

/** Our own file has neither; those of others do. */
const columns: Columns<Field | 'id_card_type' | 'mobile_phone'> = {
  // "状态" or "状态(active/terminated)".
  ...(Object.fromEntries(
    fields.map((field) => {
      const header = EmployeeCsvHeaders[field]
      // Removes the first star or bracket, so "姓名*" is also found as "姓名" and
      // "状态(active/terminated)" as "状态".
      return [field, [header.replace(/\*|\(.*\)/, ''), header, ...(otherNames[field] ?? [])]]
    }),
  ) as unknown as Columns<Field>),
  id_card_type: ['证件类型'],
  mobile_phone: ['手机号码', '手机号', '手机', '联系电话', '联系方式', '移动电话', '电话', '电话号码'],
}

/** What the number tells, and what the register doesn't keep. */
const unneeded =
  /^(序号|编号|工号|员工编号|性别|出生.*|生日|年龄|民族|籍贯|户籍.*|户口.*|政治面貌|婚姻.*|婚否|学历|学位|毕业.*|专业|.*地址|.*住址|.*邮箱|.*银行.*|开户.*|.*卡号|.*账号|紧急联系.*|合同.*|试用.*|转正.*|工龄|司龄)$/

/**
 * "否" answers the heading "是否在职". The whole cell must match, so any other word, or none, means
 * active.
 */
const hasLeft = /^(terminated|已?离职|否)$/

/** The people in a file of our own or of another program. */
export const employeesIn = (file: TableFile): CheckedRow<ImportedEmployee>[] =>
  checkedRows(file, {
    columns,
    required: ['name', 'hire_date'],
    schema: ImportedEmployee,
    most: mostImported,
    unneeded,
    entryOf: (cells) => {
      const { hire_date, leave_date, id_card_type } = cells
      // The cells come first so that the tidied values below replace them. An empty hire date or
      // kind of card becomes undefined: the schema then reports the date as missing and leaves out
      // the card, where '' would fail its list of kinds. An empty leave date needs no such step,
      // as the schema takes it for none. An empty is_cumulative counts as true.
      return {
        ...cells,
        id_card_type: id_card_type.trim() || undefined,
        hire_date: typedDay(hire_date) || undefined,
        leave_date: typedDay(leave_date),
        ...Object.fromEntries(amounts.map((field) => [field, typedAmount(cells[field as Field])])),
        is_cumulative: cells.is_cumulative.trim().toLowerCase() !== 'false',
        status: hasLeft.test(cells.status.trim()) ? 'terminated' : 'active',
      }
    },
  })
