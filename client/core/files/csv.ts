import { downloadBlob } from './download.ts'

/** Spreadsheet programs would run a cell that begins like a formula. */
export const guardCsvCell = (text: string): string => (/^[=+\-@\t]/.test(text) ? `\t${text}` : text)

const isNumber = (text: string): boolean => /^-?\d+(\.\d+)?$/.test(text)

const loadParser = () => import('papaparse').then((module) => module.default)

/** Spreadsheet programs in China save in GB 18030 unless they are told otherwise. */
async function textOf(file: Blob): Promise<string> {
  const bytes = await file.arrayBuffer()
  if (new Uint8Array(bytes).includes(0)) throw new NoCsvError('请选择 CSV 文件')
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('gb18030').decode(bytes)
  }
}

/** A workbook, a picture: no text at all. */
export class NoCsvError extends Error {}

/** Fields may be quoted, lines may end in any way; blank lines are dropped and every field is trimmed. */
export async function readCsv(file: Blob): Promise<string[][]> {
  const [{ parse }, text] = await Promise.all([loadParser(), textOf(file)])
  const { data } = parse<string[]>(text.replace(/^\uFEFF/, ''), { skipEmptyLines: 'greedy', delimiter: ',' })
  return data.map((fields) => fields.map((field) => field.trim()))
}

/** With the mark by which spreadsheet programs know that the file is in UTF-8. */
export async function downloadCsv(rows: readonly (readonly string[])[], fileName: string): Promise<void> {
  const { unparse } = await loadParser()
  const guarded = rows.map((cells) => cells.map((text) => (isNumber(text) ? text : guardCsvCell(text))))
  downloadBlob(new Blob([`\uFEFF${unparse(guarded)}`], { type: 'text/csv;charset=utf-8;' }), fileName)
}
