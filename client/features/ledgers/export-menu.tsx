import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { useState } from 'react'
import { reportError } from '#client/core/errors/report.ts'
import { buildExportFileName, exportToExcel, exportToPDF } from '#client/core/files/export-table.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#client/ui/dropdown-menu.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { formatFigure } from '#domain/money.ts'

interface ExportMenuProps {
  /** Of the table, and of the file. */
  name: string
  period: string
  rows: Record<string, string | number>[]
}

const textOf = (value: string | number): string => (typeof value === 'number' ? formatFigure(value.toFixed(2)) : value)

/** Saves a table as it is shown. */
export function ExportMenu({ name, period, rows }: ExportMenuProps) {
  const { canExport } = usePermissions()
  const companyName = useWorkspace().currentWorkspace?.name
  const [isBusy, setBusy] = useState(false)
  const run = async (work: (options: { fileName: string; title: string; periodInfo: string }) => Promise<void>) => {
    setBusy(true)
    await work({ fileName: buildExportFileName(name), title: name, periodInfo: period }).catch((error: unknown) =>
      reportError(error, { action: '导出' }),
    )
    setBusy(false)
  }
  const toExcel = () => run((options) => exportToExcel(rows, { ...options, companyName }))
  const toPdf = () => {
    const cells = rows.map((row) => Object.values(row).map(textOf))
    return run((options) => exportToPDF(Object.keys(rows[0] ?? {}), cells, { ...options, companyName }))
  }
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button type="button" size="sm" variant="outline" disabled={!canExport || isBusy || rows.length === 0}>
          {isBusy ? <LoadingIndicator label="正在导出" /> : <DownloadSimpleIcon aria-hidden />}
          导出
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onSelect={() => void toExcel()}>Excel 工作簿</DropdownMenuItem>
        <DropdownMenuItem onSelect={() => void toPdf()}>PDF 文件</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
