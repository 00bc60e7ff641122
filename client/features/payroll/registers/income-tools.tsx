import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { FileCsvIcon } from '@phosphor-icons/react/FileCsv'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { showWarning } from '#client/core/errors/report.ts'
import { downloadQuotedCsv } from '#client/core/files/csv.ts'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { PageAction } from '#client/ui/page-action.tsx'
import { type IncomeEntry, type IncomeFilterValues, incomeContracts } from '#domain/payroll/registers/api.ts'
import { incomeRows } from '#domain/payroll/registers/file.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import { useExportIncome } from './entries.ts'

interface IncomeToolsProps {
  register: IncomeRegister
  filter: IncomeFilterValues
  entries: readonly IncomeEntry[]
  onAdd: () => void
  onImport: () => void
}

/** Files out and in, and the button for a new entry. */
export function IncomeTools({ register, filter, entries, onAdd, onImport }: IncomeToolsProps) {
  const { texts, file, filters } = register
  const { may } = usePermissions()
  const today = useToday()
  const exporting = useExportIncome(register)
  const contract = incomeContracts[register.kind]
  const saveList = () => {
    if (entries.length === 0) showWarning('当前无记录可导出')
    else downloadQuotedCsv(incomeRows(register, entries), `${register.kind}_${today}.csv`)
  }
  const isWithoutMonth = filters.includes('recent_period') && !filter.period
  return (
    <>
      {may(contract.export) && (
        <PageAction
          icon={DownloadSimpleIcon}
          label="导出申报表"
          variant="outline"
          disabled={entries.length === 0 || isWithoutMonth || exporting.isPending}
          onClick={() => exporting.mutate({ filter, entries })}
        />
      )}
      {file?.leavesAs === 'list' && (
        <PageAction icon={FileCsvIcon} label="导出 CSV" variant="outline" onClick={saveList} />
      )}
      {texts.importTitle && may(contract.import) && (
        <PageAction icon={UploadSimpleIcon} label="导入CSV" variant="outline" onClick={onImport} />
      )}
      {may(contract.create) && <PageAction icon={PlusIcon} label={texts.add} onClick={onAdd} />}
    </>
  )
}
