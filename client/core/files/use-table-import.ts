import { dismissToast, toast } from '#client/ui/toaster.tsx'
import type { TableFile } from '#domain/table-files/api.ts'
import { type CheckedRow, FaultyTable } from '#domain/table-files/checked-rows.ts'
import { tellTally } from '../query/for-all.ts'
import { useWork, type Work } from '../query/use-write.ts'
import { readTable } from './read-table.ts'

interface TableImport<Row> {
  /** As its user would name it, for the message when it fails: "导入员工". */
  action: string
  /** All records of the file, or a `FaultyTable`. */
  rowsIn: (file: TableFile) => CheckedRow<Row>[]
  /** In a single request. Rows that the service refuses are named by their place, from 0. */
  send: (rows: Row[]) => Promise<{ created: number; failures: readonly { row: number; reason: string }[] }>
  refreshes: readonly string[]
}

const shownFaults = 5
const faultsToast = 'faulty-table'

function tellFaults(faults: readonly string[]): void {
  const more = faults.length > shownFaults ? [`另有 ${faults.length - shownFaults} 处需要修改`] : []
  toast('文件有误，没有导入任何数据', {
    id: faultsToast,
    variant: 'error',
    description: [...faults.slice(0, shownFaults), ...more].join('\n'),
    // People read it while they mend the file.
    duration: Number.POSITIVE_INFINITY,
  })
}

/** Imports a workbook or a CSV file. Nothing is sent while one of its cells is wrong. */
export function useTableImport<Row>({ action, rowsIn, send, refreshes }: TableImport<Row>): Work<File, unknown> {
  return useWork(
    async (file: File) => {
      dismissToast(faultsToast)
      const rows = rowsIn(await readTable(file))
      const { created, failures } = await send(rows.map(({ row }) => row))
      const reasons = failures.map(({ row, reason }) => `第 ${rows[row]?.line} 行：${reason}`)
      tellTally('导入', { succeeded: created, failures: reasons }, `导入完成：成功 ${created} 条`)
    },
    {
      action,
      refreshes,
      tellFailure: (error) => {
        if (error instanceof FaultyTable) tellFaults(error.faults)
        return error instanceof FaultyTable
      },
    },
  )
}
