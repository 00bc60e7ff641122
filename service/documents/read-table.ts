import type { TableFile } from '#domain/table-files/api.ts'
import { refuse } from '../core/refusal.ts'
import { inOwnProcess } from './in-own-process.ts'

/** The first rows of a workbook or a CSV file; `findTable` and its neighbours in `#domain/table-files/` make sense of them. */
export async function readTable(path: string, mostRows: number): Promise<TableFile> {
  const table = await inOwnProcess<TableFile>({ path, mostRows })
  if ('problem' in table) throw refuse(422, 'FILE_UNREADABLE', table.problem)
  return table
}
