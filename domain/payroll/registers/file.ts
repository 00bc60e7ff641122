import { z } from 'zod'
import { isMasked, lastFour, shownNumber } from '../../id-number.ts'
import type { TableFile } from '../../table-files/api.ts'
import { type CheckedRow, checkedRows, typedAmount, typedDay, typedMonth } from '../../table-files/checked-rows.ts'
import type { Columns } from '../../table-files/find-table.ts'
import type { LaborPerson } from '../labor-persons/api.ts'
import { idNumberColumns, nameColumns, unneededOfPeople } from '../person-columns.ts'
import type { Employee } from '../staff/api.ts'
import { payeeIn } from '../wages/file.ts'
import { type IncomeEntry, mostImported } from './api.ts'
import { incomeEntry } from './inputs.ts'
import type { IncomeField, IncomeRegister, IncomeValues } from './register.ts'

/** Tells people of one name apart; an entry of the staff has no number of its own. */
const numberOfStaff: IncomeField = { name: 'id_card_no', label: '身份证号(辅助匹配)', type: 'idNumber' }

const fieldsOf = ({ fields, file }: IncomeRegister): IncomeField[] =>
  (file?.fields ?? []).flatMap((name) => {
    const field = fields.find((one) => one.name === name) ?? []
    return name === 'employee_id' ? [field, numberOfStaff].flat() : field
  })

const titleOf = ({ label, isRequired, isAskedOf }: IncomeField) => `${label}${isRequired && !isAskedOf ? '*' : ''}`

const cellOf = ({ name, type, options }: IncomeField, entry: IncomeEntry): string => {
  const value = String(entry[name] ?? '')
  if (type === 'employee') return String(entry.employee_name ?? '')
  if (type === 'idNumber') return value && shownNumber(value)
  return options?.find((option) => option.value === value)?.label ?? value
}

/** What follows from an entry: written into its file, and passed over when that comes back. */
const toldColumns = ({ columns }: IncomeRegister, fields: readonly IncomeField[]) =>
  columns.filter(({ name }) => name !== 'employee_name' && fields.every((field) => field.name !== name))

/** A register's entries as a file: first what can be imported again, then what follows from it. */
export function incomeRows(register: IncomeRegister, entries: readonly IncomeEntry[]): string[][] {
  const fields = fieldsOf(register)
  const told = toldColumns(register, fields)
  const figureOf = (entry: IncomeEntry, { name, type }: (typeof told)[number]) =>
    type === 'rate' ? `${Math.round(Number(entry[name]) * 100)}%` : String(entry[name] ?? '')
  return [
    [...fields.map(titleOf), '// 只读', ...told.map(({ title }) => title)],
    ...entries.map((entry) => [
      ...fields.map((field) => cellOf(field, entry)),
      '',
      ...told.map((column) => figureOf(entry, column)),
    ]),
  ]
}

/** The same file, to be filled in. */
export const incomeTemplate = (register: IncomeRegister): string[][] => [fieldsOf(register).map(titleOf)]

/** Everybody whom a file can mean by a name and the end of a number. */
interface KnownPayees {
  staff: readonly Employee[]
  persons: readonly LaborPerson[]
}

const employeeIn = ({ staff }: KnownPayees, name: string, number: string): Employee | string =>
  staff.some((employee) => employee.name === name)
    ? payeeIn(staff, name, number)
    : `员工档案中没有“${name}”，请先核对姓名或新增员工`

/** Our own files show the end of a number only; who is in the directory keeps the whole of it. */
const numberIn = ({ persons }: KnownPayees, name: string, number: string): string => {
  const known = persons.find(
    (person) => person.name === name && person.id_card_no && lastFour(person.id_card_no) === lastFour(number),
  )
  return isMasked(number) ? (known?.id_card_no ?? number) : number
}

const typedIn = ({ type, options }: IncomeField, cell: string): string => {
  const text = cell.trim()
  if (type === 'amount') return text && typedAmount(text)
  if (type === 'day') return text && typedDay(text)
  if (type === 'month') return typedMonth(text)
  return options?.find(({ label, short }) => label === text || short === text)?.value ?? text
}

/** An entry, or what is wrong with it and with the name of its employee. */
const entryOrFaults = (register: IncomeRegister): z.ZodType<IncomeValues> =>
  z.record(z.string(), z.unknown()).transform((typed, context) => {
    const { employee_id: employee } = typed
    const isUnknown = typeof employee === 'string'
    if (isUnknown) context.addIssue({ code: 'custom', path: ['employee_id'], message: employee })
    const found = employee as Employee | undefined
    const checked = incomeEntry(register).safeParse({ ...typed, ...(found && { employee_id: found.id }) })
    for (const { path, message } of checked.error?.issues ?? [])
      if (!isUnknown || path[0] !== 'employee_id') context.addIssue({ code: 'custom', path: [...path], message })
    return checked.data ?? z.NEVER
  })

/** The entries in a file. */
export function incomesIn(register: IncomeRegister, file: TableFile, known: KnownPayees): CheckedRow<IncomeValues>[] {
  const fields = fieldsOf(register)
  const [payee = numberOfStaff] = fields
  const needed = fields.filter(({ isRequired, isAskedOf }) => isRequired && !isAskedOf).map(({ name }) => name)
  const columns: Columns<string> = Object.fromEntries([
    ...toldColumns(register, fields).map(({ name, title }) => [name, [title]]),
    ...fields.map((field) => [
      field.name,
      [
        field.label,
        ...(field.name === payee.name ? [...nameColumns] : []),
        ...(field.type === 'idNumber' ? idNumberColumns : []),
      ],
    ]),
  ])
  return checkedRows(file, {
    columns,
    required: [payee.name, ...needed.filter((name) => name !== payee.name)],
    unneeded: unneededOfPeople,
    schema: entryOrFaults(register),
    most: mostImported,
    entryOf: (cells) => {
      const name = cells[payee.name]?.trim() ?? ''
      const number = cells.id_card_no?.trim() ?? ''
      return {
        ...Object.fromEntries(fields.map((field) => [field.name, typedIn(field, cells[field.name] ?? '')])),
        ...(payee.type === 'employee'
          ? { employee_id: employeeIn(known, name, number) }
          : { id_card_no: numberIn(known, name, number) }),
      }
    },
  })
}
