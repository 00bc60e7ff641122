import { type TableFile, tableFilesApi } from '#domain/table-files/api.ts'
import { call } from '../request/call.ts'

/** The rows of a workbook or a CSV file. The service reads them, apart from everything that a hostile file could harm. */
export async function readTable(file: File): Promise<TableFile> {
  const body = new FormData()
  body.set('file', file)
  return call(tableFilesApi.read, { body, timeoutMs: 60_000 })
}
