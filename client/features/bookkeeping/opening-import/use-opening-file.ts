/*
 * Holds one chosen file through its stages: chosen, being read, then rows or a problem. Choosing
 * and reading are separate steps, and each starts from the empty state, so rows of one file never
 * stand beside the name of another. A ref remembers which reading still counts.
 */
import { useRef, useState } from 'react'
import { reportError } from '#client/core/errors/report.ts'
import { notPossible } from '#client/core/request/api-error.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { toast } from '#client/ui/toaster.tsx'
import { ownWords } from '#domain/failures.ts'
import type { OpeningBalanceImportRow } from '#domain/ledgers/opening-import.ts'
import { readOpeningBalanceFile } from './read-opening-balance-file.ts'

interface Chosen {
  file: File | null
  /** Null until the file has been read. */
  rows: OpeningBalanceImportRow[] | null
  problem: string
  isReading: boolean
}

const nothing: Chosen = { file: null, rows: null, problem: '', isReading: false }
const readableTypes = ['application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', 'text/csv']
const isReadable = ({ type, name }: File): boolean => readableTypes.includes(type) || /\.(xlsx|csv)$/i.test(name)

/** The file that somebody has chosen, and what was found in it. */
export function useOpeningFile() {
  const currency = useBookCurrency()
  const [chosen, setChosen] = useState(nothing)
  // A ref rather than state: a reading that has just ended must see the present value, not that of
  // the render it began in.
  const underWay = useRef<File | null>(null)
  const tell = (problem: string) => setChosen((present) => ({ ...present, problem }))

  /** What is still being read then belongs to nobody. */
  const begin = (file: File | null) => {
    underWay.current = null
    setChosen({ ...nothing, file })
  }

  async function read(file: File) {
    underWay.current = file
    setChosen({ ...nothing, file, isReading: true })
    const outcome = await readOpeningBalanceFile(file, currency).then(
      (rows) => ({ rows, problem: '' }),
      (error: unknown) => ({ rows: null, problem: ownWords(error, '文件解析失败') }),
    )
    // Another file was chosen or the form cleared meanwhile, so this outcome is dropped without a
    // message.
    if (underWay.current !== file) return
    setChosen({ file, ...outcome, isReading: false })
    if (outcome.rows) toast(`文件解析成功,共${outcome.rows.length}条记录`, { variant: 'success' })
    else reportError(notPossible(outcome.problem))
  }

  return {
    ...chosen,
    // An unsuitable file only sets the problem; the file chosen before and its rows stay.
    choose: (file: File) => (isReadable(file) ? begin(file) : tell('请选择有效的 .xlsx 或 CSV 文件')),
    read,
    tell,
    clear: () => begin(null),
  }
}
