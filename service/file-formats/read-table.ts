import type { TableFile, TableSheet } from '#domain/table-files/api.ts'
import type { Whose } from '../core/fair-turns.ts'
import { refuse } from '../core/refusal.ts'
import { inOwnProcess, type Task } from './in-own-process.ts'

interface Workbook extends Pick<TableFile, 'is_whole'> {
  sheets: TableSheet[]
}

/** The first rows of a workbook or a CSV file; `findTable` and its neighbours in `#domain/table-files/` make sense of them. */
export async function readTable(path: string, mostRows: number, whose: Whose): Promise<TableFile> {
  const { sheets, is_whole } = await read({ path, mostRows, everySheet: false }, whose)
  return { rows: sheets.flatMap(({ rows }) => rows), is_whole }
}

/** The same for what may stand in several sheets, such as one for each month. */
export const readSheets = (path: string, mostRows: number, whose: Whose): Promise<Workbook> =>
  read({ path, mostRows, everySheet: true }, whose)

async function read(task: Task, whose: Whose): Promise<Workbook> {
  const workbook = await inOwnProcess<Workbook>(task, whose)
  if ('problem' in workbook) throw refuse(422, 'FILE_UNREADABLE', workbook.problem)
  return workbook
}
