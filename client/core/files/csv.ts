import { csvLine, csvMark } from '#domain/table-files/csv.ts'
import { downloadBlob } from './download.ts'

export const downloadCsv = (rows: readonly (readonly string[])[], fileName: string): void =>
  downloadBlob(new Blob([csvMark, ...rows.map(csvLine)], { type: 'text/csv;charset=utf-8;' }), fileName)
