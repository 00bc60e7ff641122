import type { Whose } from '../core/fair-turns.ts'
import { refuse } from '../core/refusal.ts'
import { inOwnProcess } from './in-own-process.ts'

export interface CellChange {
  sheet: string
  /** "B5" */
  cell: string
  /** Null empties it. */
  value: string | number | null
}

/** Rows from the `first` on, of each sheet unless one is named. */
export interface CellsWanted {
  first: number
  most: number
  sheet?: string | undefined
}

export interface SheetCells {
  name: string
  rows: { number: number; cells: { column: number; text: string; hasFormula: boolean }[] }[]
  /** The row with which the rest begins. */
  next?: number
}

const usable = <Answer extends object>(answer: Answer | { problem: string }): Answer => {
  if ('problem' in answer) throw refuse(422, 'WORKBOOK_UNUSABLE', answer.problem)
  return answer
}

export const readCells = async (path: string, wanted: CellsWanted, whose: Whose): Promise<SheetCells[]> =>
  usable(await inOwnProcess<{ sheets: SheetCells[] }>({ path, ...wanted }, whose)).sheets

/** The workbook with other values in some of its cells, and what stood there; the file itself stays as it is. */
export const changeCells = async (
  path: string,
  changes: readonly CellChange[],
  whose: Whose,
): Promise<{ before: string[]; content: Uint8Array }> =>
  usable(await inOwnProcess<{ before: string[]; content: Uint8Array }>({ path, changes }, whose))
