/*
 * Turns the sheets of an annual return into styled cells and live formulas for a spreadsheet file.
 * placesOf has to run first: it gives each name in the formulas an address, and amountSheet writes
 * its rows against that map, so both rely on the same offsets for headings and leading columns.
 * Beside its rows, amountSheet returns the results worked out here, keyed by cell address.
 * withResults later writes them into the finished XML next to the formulas.
 */
import type { CellObject, SheetData } from 'write-excel-file/node'
import { toDecimal } from '#domain/money.ts'
import { type AnnualFigures, isFormula } from '#domain/tax/annual/return.ts'
import { type AnnualCell, type AnnualSheet, cellName } from '#domain/tax/annual/sheet.ts'
import { spreadsheetFormula } from '#domain/tax/returns/spreadsheet-formula.ts'

export type Cell = CellObject | null

export const frame = { borderStyle: 'thin', alignVertical: 'center', wrap: true } as const
export const text = (value: string, style: Partial<CellObject> = {}): Cell =>
  ({ value, type: String, ...style }) as CellObject
export const heading = (value: string, height?: number): Cell =>
  text(value, {
    ...frame,
    align: 'center',
    fontWeight: 'bold',
    backgroundColor: '#F0F2F5',
    ...(height !== undefined && { height }),
  })
/**
 * The columns under the span are filled with null so that the row keeps one entry per column:
 * three columns give the cell and two nulls. The number must be at least 1, since an array of
 * length -1 throws.
 */
export const across = (cell: Cell, columns: number): Cell[] => [
  { ...cell, columnSpan: columns } as CellObject,
  ...Array<null>(columns - 1).fill(null),
]
/** Where people may type. */
export const entry = { ...frame, backgroundColor: '#FFFBEB' } as const

/**
 * Must equal the number of rows that amountSheet puts before the first line: title, unit, column
 * names and column numbers. If a row is added there but not here, formulas point one row too high.
 */
const rowsAbove = 4
/**
 * The line number and the name stand in A and B, so the first amount is in column C: 65 + 2 is the
 * code of that letter.
 */
const columnsBefore = 2
export const amountWidth = 18
/**
 * Divides the longest column name to find how many rows of text the heading needs. A name of 17
 * characters takes three, which makes the heading 54 high.
 */
const charactersAcross = 8

interface Place {
  sheet: string
  cell: string
}

/** Where each line and rate stands, by the name that formulas have for it. */
export const placesOf = (sheets: readonly AnnualSheet[]): ReadonlyMap<string, Place> =>
  new Map(
    sheets.flatMap(({ code, lines }) =>
      lines.flatMap(({ no, field, cells }, row) =>
        cells.map((_, column): [string, Place] => [
          field ?? cellName(code, no, column + 1),
          { sheet: code, cell: `${String.fromCharCode(65 + columnsBefore + column)}${rowsAbove + row + 1}` },
        ]),
      ),
    ),
  )

/**
 * A return together with its sheets. Formulas and blanks reach across sheets, so amountSheet needs
 * the whole year and not just the sheet it writes.
 */
export interface Filled extends AnnualFigures {
  sheets: readonly AnnualSheet[]
}

/** Cells that wait for people, in the names of formulas. */
const unknownsIn = ({ sheets }: Filled): string[] =>
  sheets.flatMap(({ code, lines }) =>
    lines.flatMap(({ no, field, cells }) =>
      cells.flatMap((cell, column) =>
        typeof cell === 'object' && 'mark' in cell && cell.mark === 'unknown'
          ? [field ?? cellName(code, no, column + 1)]
          : [],
      ),
    ),
  )

/** The rows of a sheet, and what its formulas give, by cell. */
export function amountSheet(sheet: AnnualSheet, year: Filled, places: ReadonlyMap<string, Place>) {
  const results = new Map<string, string>()
  // Gives the address as seen from this sheet: bare when the cell is on it, with the quoted sheet
  // name when it is elsewhere. An unknown name throws, so no formula is written with a broken
  // reference.
  const placeFor = (name: string): string => {
    const place = places.get(name)
    if (!place) throw new RangeError(`no cell is known as ${name}`)
    // A number such as A105000 would be read as a cell.
    return place.sheet === sheet.code ? place.cell : `'${place.sheet}'!${place.cell}`
  }
  const unknowns = unknownsIn(year).map(placeFor)

  // The formula test comes first because the later ones use the in operator, which throws on a
  // value that isn't an object. What is left after the closed mark is an amount that people may
  // type.
  function cellOf(cell: AnnualCell, name: string, isStrong: boolean): Cell {
    const style = { ...frame, format: '#,##0.00', ...(isStrong && { fontWeight: 'bold' as const }) }
    if (isFormula(cell)) {
      const figure = year.figureOf(name)
      const formula = spreadsheetFormula(cell, placeFor)
      results.set(places.get(name)?.cell ?? '', figure === undefined ? '' : toDecimal(figure))
      // Without a figure the cell shows blank as long as none of the waiting cells holds a number.
      // Once one is filled in, COUNT is no longer 0 and the formula itself takes over.
      const value = figure === undefined ? `IF(COUNT(${unknowns.join()})=0,"",${formula})` : formula
      return { value, type: 'Formula', ...style }
    }
    if ('rate' in cell) return { value: Number(cell.rate), type: Number, ...entry, format: '0.##%' }
    if ('text' in cell) return text(cell.text, { ...frame, align: 'center' })
    if (cell.mark === 'closed') return text('*', { ...frame, align: 'center', textColor: '#9CA3AF' })
    const figure = year.figureOf(name)
    // Zero is falsy, so a zero figure leaves the cell as blank as a missing one.
    return { ...(figure && { value: Number(toDecimal(figure)) }), type: Number, ...entry, format: '#,##0.00' }
  }

  const width = columnsBefore + sheet.columns.length
  const headingHeight = 18 * Math.ceil(Math.max(...sheet.columns.map(({ length }) => length)) / charactersAcross)
  const data: SheetData = [
    across(
      text(`${sheet.code}　${sheet.title}`, { fontSize: 14, fontWeight: 'bold', align: 'center', height: 28 }),
      width,
    ),
    across(text('金额单位：人民币元（列至角分）', { align: 'right' }), width),
    ['行次', '项目', ...sheet.columns].map((name) => heading(name, headingHeight)),
    ['', '', ...sheet.columns.map((_, column) => String(column + 1))].map((name) => heading(name)),
    ...sheet.lines.map(({ no, name, field, cells, look }) => [
      text(no, { ...frame, align: 'center' }),
      text(name, {
        ...frame,
        ...(look === 'strong' && { fontWeight: 'bold' }),
        ...(look === 'part' && { align: 'left', indent: 2 }),
      }),
      ...cells.map((cell, column) => cellOf(cell, field ?? cellName(sheet.code, no, column + 1), look === 'strong')),
    ]),
  ]
  return { data, results }
}

/** Previews in mail and on phones work nothing out: they show the result that stands beside a formula. */
export const withResults = (resultsOf: ReadonlyMap<string, ReadonlyMap<string, string>>) => ({
  files: {
    transform: {
      'xl/worksheets/sheet{id}.xml': {
        transform: (xml: string, { sheet = '' }: { sheet?: string }) =>
          xml.replace(/<c r="(\w+)"([^>]*)>(<f>.*?<\/f>)<\/c>/g, (_, cell: string, style: string, formula: string) => {
            // A formula without a result is marked as text with an empty value, because a numeric
            // cell can't hold an empty one. The pattern takes just cells in which nothing follows
            // the formula, so a value that is already there stays.
            const result = resultsOf.get(sheet)?.get(cell) ?? ''
            return `<c r="${cell}"${style}${result === '' ? ' t="str"' : ''}>${formula}<v>${result}</v></c>`
          }),
      },
    },
  },
})
