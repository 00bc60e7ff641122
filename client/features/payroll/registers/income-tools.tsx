import { PlusIcon } from '@phosphor-icons/react/Plus'
import { showWarning } from '#client/core/errors/report.ts'
import { downloadQuotedCsv } from '#client/core/files/csv.ts'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { exportAct, importAct } from '#client/ui/file-acts.ts'
import { type FileAct, type PageAct, PageActions } from '#client/ui/page-actions.tsx'
import { type IncomeEntry, type IncomeFilterValues, incomeApis } from '#domain/payroll/registers/api.ts'
import { incomeRows } from '#domain/payroll/registers/file.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import { useExportIncome } from './entries.ts'

interface IncomeToolsProps {
  register: IncomeRegister
  filter: IncomeFilterValues
  entries: readonly IncomeEntry[]
  /** What only this register can do. */
  tools: readonly PageAct[]
  onAdd: () => void
  onImport: () => void
}

/** Files out and in, and the button for a new entry. */
export function IncomeTools({ register, filter, entries, tools, onAdd, onImport }: IncomeToolsProps) {
  const { texts, file, filters } = register
  const { may } = usePermissions()
  const today = useToday()
  const exporting = useExportIncome(register)
  const api = incomeApis[register.kind]
  const saveList = () => {
    if (entries.length === 0) showWarning('当前无记录可导出')
    else downloadQuotedCsv(incomeRows(register, entries), `${register.kind}_${today}.csv`)
  }
  const isWithoutMonth = filters.includes('recent_period') && !filter.period
  const actions: (PageAct | FileAct | false)[] = [
    may(api.export) &&
      exportAct(() => exporting.mutate({ filter, entries }), {
        label: '导出申报表',
        isDisabled: entries.length === 0 || isWithoutMonth || exporting.isPending,
      }),
    file?.leavesAs === 'list' && exportAct(saveList, { label: '导出 CSV' }),
    texts.importTitle !== undefined && may(api.import) && importAct(onImport, { label: '导入CSV' }),
  ]
  return (
    <PageActions
      actions={[...actions.filter((act) => act !== false), ...tools]}
      main={may(api.create) && { label: texts.add, icon: PlusIcon, run: onAdd }}
    />
  )
}
