/*
 * Turns a chosen file into opening balance rows, or throws. Size is checked before any content is
 * read, then the ending of the name picks the way.
 */
import { readTable } from '#client/core/files/read-table.ts'
import { type OpeningBalanceImportRow, openingBalancesIn } from '#domain/ledgers/opening-import.ts'
import { checkXlsxArchive } from '#domain/ledgers/xlsx-archive.ts'

const largestFile = 2 * 1024 * 1024

/** Fails with the one sentence that tells what is wrong with the file. */
export async function readOpeningBalanceFile(file: File, currency: string): Promise<OpeningBalanceImportRow[]> {
  if (file.size > largestFile) throw new Error('导入文件过大。期初余额导入文件不能超过2MB。')
  // Takes the last dot onwards: '余额.2025.CSV' gives '.csv'. A name without a dot gives undefined
  // and ends at the unsupported format.
  const ending = /\.[^.]*$/.exec(file.name.toLowerCase())?.[0]
  if (ending === '.csv') return openingBalancesIn(await readTable(file), 'CSV', currency)
  if (ending === '.xls') throw new Error('不支持旧版Excel (.xls)。请另存为 .xlsx 或 CSV 后再上传。')
  if (ending !== '.xlsx') throw new Error('不支持的文件格式。请上传Excel (.xlsx)或CSV文件。')
  // Comes before readTable, so an archive that fails this check is never passed on.
  checkXlsxArchive(new Uint8Array(await file.arrayBuffer()))
  return openingBalancesIn(await readTable(file), 'Excel', currency)
}
