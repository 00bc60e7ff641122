import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { buildExportFileName, exportToExcel } from '#client/core/files/export-table.ts'
import { logManualAudit } from '#client/core/log-manual-audit.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'

interface ExcelButtonProps {
  label: string
  /** Of the table, and of the file. */
  name: string
  /** What stands between title and table. */
  note?: string
  records: Record<string, string | number>[]
}

export function ExcelButton({ label, name, note, records }: ExcelButtonProps) {
  const { canExport } = usePermissions()
  const companyName = useWorkspace().currentWorkspace?.name
  const save = () =>
    exportToExcel(records, { fileName: buildExportFileName(name), title: name, periodInfo: note, companyName })
  const { mutate, isPending } = useWork(save, {
    action: '导出',
    done: '导出成功',
    onDone: () => void logManualAudit({ action: 'export', entity_type: 'report', entity_description: name }),
  })
  return (
    <Button
      type="button"
      size="sm"
      variant="outline"
      disabled={!canExport || isPending || records.length === 0}
      onClick={() => mutate()}
    >
      {isPending ? <LoadingIndicator label="正在导出" /> : <DownloadSimpleIcon aria-hidden />}
      {label}
    </Button>
  )
}
