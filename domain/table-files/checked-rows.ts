import type { z } from 'zod'
import { monthOf, readMonth } from '../dates.ts'
import { toDecimal } from '../money.ts'
import type { TableFile } from './api.ts'
import { amountIn, dayIn } from './cells.ts'
import { type Columns, type Entry, findTable, isSignature, isSum, unknownColumns } from './find-table.ts'

/** Everything that is wrong in a file, a sentence for each cell, so that its user mends it once. */
export class FaultyTable extends Error {
  constructor(readonly faults: readonly string[]) {
    super(faults[0])
    this.name = 'FaultyTable'
  }
}

export interface CheckedRow<Row> {
  line: number
  row: Row
}

interface Reading<Field extends string, Row> {
  /** By the fields of the schema; the first name of each is what a fault calls it. */
  columns: Columns<Field>
  /** By which the table is found below titles. The first names whom a record is about. */
  required: readonly [NoInfer<Field>, ...NoInfer<Field>[]]
  /** Names of columns that files usually have and nothing is lost without, by letters and digits alone. */
  unneeded: RegExp
  entryOf: (cells: Readonly<Record<Field, string>>) => Record<string, unknown>
  schema: z.ZodType<Row>
  most: number
}

/** Totals, with or without a word that says so, and what else stands below a table. */
function isAside({ values, others }: Entry<string>, name: string): boolean {
  const cells = [...Object.values(values), ...others.values()].filter((cell) => cell.trim() !== '')
  if (cells.every(isSignature)) return true
  if (name) return isSum(name)
  return cells.length < 2 || cells.some(isSum) || cells.every((cell) => amountIn(cell) !== undefined)
}

/** The records of a file as their schema takes them. One wrong cell, or one that would be lost, and there are none. */
export function checkedRows<Field extends string, Row>(
  { rows, is_whole }: TableFile,
  { columns, required, unneeded, entryOf, schema, most }: Reading<Field, Row>,
): CheckedRow<Row>[] {
  const titleOf = (field: unknown) => columns[field as Field]?.[0]
  if (rows.length < 2) throw new FaultyTable(['文件至少需要表头和一行数据'])
  const entries = findTable(rows, columns, required)
  if (!entries)
    throw new FaultyTable([`没有找到表头，第一行需要有${required.map((field) => `“${titleOf(field)}”`).join('、')}`])
  const [key] = required
  const filled = entries.filter((entry) => !isAside(entry, entry.values[key].trim()))
  const records = filled.map(({ line, values }) => ({
    line,
    checked: values[key].trim() ? schema.safeParse(entryOf(values)) : undefined,
  }))
  if (!is_whole || records.length > most) throw new FaultyTable([`一次最多导入 ${most} 行，请分成几个文件`])
  const nameless = [{ path: [key], message: '没有填写；不需要导入时请删除该行' }]
  const faults = records.flatMap(({ line, checked }) =>
    (checked ? (checked.error?.issues ?? []) : nameless).map(({ path: [field], message }) => {
      const title = titleOf(field)
      return `第 ${line} 行${title ? `“${title}”` : ''}：${message}`
    }),
  )
  const unknown = unknownColumns(filled, unneeded)
  if (unknown.length + faults.length > 0) throw new FaultyTable([...unknown, ...faults])
  return records.flatMap(({ line, checked }) => (checked?.success ? { line, row: checked.data } : []))
}

/* Cells as a form would hold them. What can't be read stays, for its schema to refuse. */

export const typedAmount = (cell: string): string => {
  const amount = amountIn(cell.trim())
  return amount === undefined ? cell : toDecimal(amount)
}
export const typedDay = (cell: string): string => dayIn(cell) ?? cell.trim()

const shortMonths = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ')

/** Spreadsheets take "2026-09" for a day and write it as "2026/9/1" or "Sep-26". */
export function typedMonth(cell: string): string {
  const day = dayIn(cell)
  if (day) return monthOf(day)
  const [, name = '', year] = /^([A-Z][a-z]{2})-(\d{2})$/.exec(cell.trim()) ?? []
  const place = shortMonths.indexOf(name)
  return place < 0 ? (readMonth(cell) ?? cell.trim()) : `20${year}-${String(place + 1).padStart(2, '0')}`
}
