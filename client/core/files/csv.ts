import { csvLine, csvMark, quotedCsv } from '#domain/table-files/csv.ts'
import { downloadBlob } from './download.ts'

type Rows = readonly (readonly string[])[]

const download = (parts: string[], fileName: string): void =>
  downloadBlob(new Blob([csvMark, ...parts], { type: 'text/csv;charset=utf-8;' }), fileName)

export const downloadCsv = (rows: Rows, fileName: string): void => download(rows.map(csvLine), fileName)

/** For lists of people, which are also read back by their import. */
export const downloadQuotedCsv = (rows: Rows, fileName: string): void => download([quotedCsv(rows)], fileName)
