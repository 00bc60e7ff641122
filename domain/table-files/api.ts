import { mostAccounts } from '../bookkeeping/api.ts'
import { endpoint, reply, upload } from '../endpoint.ts'

/** One that holds anything, with its number as a spreadsheet program shows it. */
export interface TableRow {
  line: number
  cells: string[]
}

export interface TableSheet {
  name: string
  rows: TableRow[]
}

export interface TableFile {
  rows: TableRow[]
  /** False where the file has more rows than these. */
  is_whole: boolean
}

export const tableFilesApi = {
  /** The rows of a workbook's first sheet or a CSV file, which is the form's part `file`. Nothing of it is kept. */
  read: endpoint('POST /api/table-files/read', 'member', {
    isLogged: false,
    body: upload,
    // The largest chart of accounts below its heading.
    mostRows: mostAccounts + 1,
    reply: reply<TableFile>(),
  }),
}
