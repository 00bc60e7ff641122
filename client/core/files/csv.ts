import { downloadBlob } from './download.ts'

/** Spreadsheet programs would run a cell that begins like a formula. */
export const guardCsvCell = (text: string): string => (/^[=+\-@\t]/.test(text) ? `\t${text}` : text)

const isNumber = (text: string): boolean => /^-?\d+(\.\d+)?$/.test(text)

/** With the mark by which spreadsheet programs know that the file is in UTF-8. */
export async function downloadCsv(rows: readonly (readonly string[])[], fileName: string): Promise<void> {
  const { default: papaparse } = await import('papaparse')
  const guarded = rows.map((cells) => cells.map((text) => (isNumber(text) ? text : guardCsvCell(text))))
  downloadBlob(new Blob([`\uFEFF${papaparse.unparse(guarded)}`], { type: 'text/csv;charset=utf-8;' }), fileName)
}
