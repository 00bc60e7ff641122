import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { buildExportFileName, exportToExcel, exportToPDF } from '#client/core/files/export-table.ts'
import { logManualAudit } from '#client/core/log-manual-audit.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#client/ui/dropdown-menu.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { formatFigure } from '#domain/money.ts'

type Rows = Record<string, string | number>[]

interface ExportMenuProps {
  /** Of the table, and of the file. */
  name: string
  period: string
  /** As a function where the screen shows only a part of them. */
  rows: Rows | (() => Promise<Rows>)
}

const textOf = (value: string | number = ''): string =>
  typeof value === 'number' ? formatFigure(value.toFixed(2)) : value

/** Saves a table as it is shown, but whole. */
export function ExportMenu({ name, period, rows: given }: ExportMenuProps) {
  const { canExport } = usePermissions()
  const companyName = useWorkspace().currentWorkspace?.name
  const save = async (kind: 'excel' | 'pdf') => {
    const rows = typeof given === 'function' ? await given() : given
    const options = { fileName: buildExportFileName(name), title: name, periodInfo: period, companyName }
    if (kind === 'excel') return exportToExcel(rows, options)
    const headers = Object.keys(rows[0] ?? {})
    const cells = rows.map((row) => headers.map((header) => textOf(row[header])))
    return exportToPDF(headers, cells, { ...options, orientation: headers.length > 7 ? 'landscape' : 'portrait' })
  }
  const { mutate, isPending } = useWork(save, {
    action: '导出',
    onDone: () =>
      void logManualAudit({ action: 'export', entity_type: 'report', entity_description: `${name} ${period}` }),
  })
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button
          type="button"
          size="sm"
          variant="outline"
          disabled={!canExport || isPending || (given.length === 0 && typeof given !== 'function')}
        >
          {isPending ? <LoadingIndicator label="正在导出" /> : <DownloadSimpleIcon aria-hidden />}
          导出
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onSelect={() => mutate('excel')}>Excel 工作簿</DropdownMenuItem>
        <DropdownMenuItem onSelect={() => mutate('pdf')}>PDF 文件</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
