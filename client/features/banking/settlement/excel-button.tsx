import { buildExportFileName, exportToExcel } from '#client/core/files/export-table.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { ExportButton } from '../export-button.tsx'

interface ExcelButtonProps {
  label: string
  /** Of the table, and of the file. */
  name: string
  /** What stands between title and table. */
  note?: string
  records: Record<string, string | number>[]
}

export function ExcelButton({ label, name, note, records }: ExcelButtonProps) {
  const companyName = useWorkspace().currentWorkspace?.name
  const save = () =>
    exportToExcel(records, { fileName: buildExportFileName(name), title: name, periodInfo: note, companyName })
  return <ExportButton label={label} name={name} size="sm" save={save} isEmpty={records.length === 0} />
}
