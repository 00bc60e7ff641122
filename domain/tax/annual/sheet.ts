import { type Operand, sum } from '../returns/formula.ts'

/* The sheets of the annual return as tables, from which its figures, its preview and its workbook are made. */

interface Mark {
  mark: 'open' | 'closed' | 'unknown'
}
/** Takes a figure of the books or of people. */
export const open: Mark = { mark: 'open' }
/** The form has a star there. */
export const closed: Mark = { mark: 'closed' }
/** Only people can tell, and what follows from it stays empty until they do. */
export const unknown: Mark = { mark: 'unknown' }

/** What follows from other cells, a rate that the form prints, or a few words. */
export type AnnualCell = Operand | { rate: string } | { text: string } | Mark

export interface AnnualLine {
  no: string
  name: string
  /** By column. */
  cells: readonly AnnualCell[]
  /** Its name in other formulas, where lines change their number from form to form. */
  field?: string
  look?: 'strong' | 'part'
}

export interface AnnualSheet {
  code: string
  title: string
  /** Of what stands beside number and name. */
  columns: readonly string[]
  lines: readonly AnnualLine[]
}

/** How formulas name a cell, columns counted from 1. */
export const cellName = (code: string, line: string | number, column: string | number = 1): string =>
  `${code}.${line}.${column}`

/** Official names print the sum that a line is: "合计（1+2+3+…+25）". */
export function summedLines(name: string): string[] {
  const [, printed = ''] = /（([\d.]+(?:\+(?:[\d.]+|…))+)）$/.exec(name) ?? []
  const lines = printed ? printed.split('+') : []
  return lines.flatMap((line, place) => {
    if (line !== '…') return [line]
    const [before, after] = [Number(lines[place - 1]), Number(lines[place + 1])]
    return Array.from({ length: after - before - 1 }, (_, index) => String(before + index + 1))
  })
}

interface SheetText {
  code: string
  title: string
  columns: readonly string[]
  /** A row each: number, official name, and the columns that aren't starred where some are. */
  lines: string
  /** What a line has in a column, where that isn't the sum in its name or left open. */
  cells?: Readonly<Record<string, AnnualCell>>
}

export function sheetOf({ code, title, columns, lines, cells = {} }: SheetText): AnnualSheet {
  const rows = lines
    .trim()
    .split('\n')
    .map((row) => {
      const [no = '', name = '', columnsOpen] = row.split('|')
      return { no, name, columnsOpen, summed: summedLines(name) }
    })
  const isClosed = (line: string, column: string): boolean => {
    const isOpenIn = rows.find(({ no }) => no === line)?.columnsOpen
    return isOpenIn !== undefined && !isOpenIn.includes(column)
  }
  const cellIn = ({ no, summed }: (typeof rows)[number], column: string): AnnualCell => {
    const given = cells[`${no}.${column}`]
    if (given !== undefined) return given
    if (isClosed(no, column)) return closed
    const parts = summed.filter((line) => !isClosed(line, column))
    return parts.length > 0 ? sum(parts.map((line) => cellName(code, line, column))) : open
  }
  return {
    code,
    title,
    columns,
    lines: rows.map((row) => ({
      no: row.no,
      name: row.name,
      cells: columns.map((_, index) => cellIn(row, String(index + 1))),
      ...(row.summed.length > 0 && { look: 'strong' as const }),
    })),
  }
}
