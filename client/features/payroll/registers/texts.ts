import { maskIdCardNo } from '#domain/id-number.ts'
import { formatAmount, formatCount } from '#domain/money.ts'
import type { IncomeEntry } from '#domain/payroll/registers/api.ts'
import type { IncomeColumn, IncomeRegister } from '#domain/payroll/registers/register.ts'

/** What an entry says in a column, as people read it. */
export function textIn({ fields }: IncomeRegister, { name, type }: IncomeColumn, entry: IncomeEntry): string {
  const value = String(entry[name] ?? '')
  if (type === 'idNumber') return maskIdCardNo(value)
  if (type === 'years') return `${Number(value || '0').toFixed(2)}年`
  if (type === 'count') return formatCount(Number(value || '0'))
  if (type === 'rate') return `${Math.round(Number(value) * 100)}%`
  if (type === 'choice') {
    const option = fields.find((field) => field.name === name)?.options?.find((one) => one.value === value)
    return option?.short ?? option?.label ?? value
  }
  return value || (type === 'amount' ? '' : name === 'employee_name' ? '（未知）' : '—')
}

/** For lines of text, where an amount carries its sign. */
export function lineIn(register: IncomeRegister, name: string, entry: IncomeEntry): string {
  const column = register.columns.find((one) => one.name === name) ?? { title: '', name }
  const text = textIn(register, column, entry)
  return column.type === 'amount' ? formatAmount(text) : text
}

/** As it was shown, so that nobody withholds another sum than the one they have confirmed. */
export const shownTax = ({ names }: IncomeRegister, entry: IncomeEntry): { income_tax: string } => ({
  income_tax: String(entry[names.tax]),
})

export const payeeOf = (register: IncomeRegister, entry: IncomeEntry): string =>
  String(entry.employee_name ?? entry[register.names.payee] ?? '')
