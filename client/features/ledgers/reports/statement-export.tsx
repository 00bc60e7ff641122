import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { useState } from 'react'
import { downloadBlob } from '#client/core/files/download.ts'
import { logManualAudit } from '#client/core/log-manual-audit.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#client/ui/dropdown-menu.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { ownWords } from '#domain/failures.ts'
import { isFiledForm, statementsApi } from '#domain/ledgers/statements/api.ts'
import type { Sheet } from './sheets.ts'

interface StatementExportProps {
  sheet: Sheet
  periodId: string
}

/** A statement as a workbook, as a sheet to print and sign, or on the form that tax authorities take. */
export function StatementExport({ sheet, periodId }: StatementExportProps) {
  const { canExport } = usePermissions()
  const [problem, setProblem] = useState('')
  const done = (told: string) => told
  const entity_description = `${sheet.name} ${sheet.header.period_end}`
  const onDone = () => void logManualAudit({ action: 'export', entity_type: 'report', entity_description })
  const workbook = useWork(async () => (await import('./statement-files.ts')).saveWorkbook(sheet), {
    action: '导出Excel',
    done,
    onDone,
  })
  const printout = useWork(async () => (await import('./statement-files.ts')).savePrintout(sheet), {
    action: '导出PDF',
    done,
    onDone,
  })
  const filing = useWork(
    async () => {
      setProblem('')
      const answer = await call(statementsApi.filingTemplate, { query: { period_id: periodId } })
      downloadBlob(await answer.blob(), `小企业财务报表报送_${sheet.header.period_end}.xlsx`)
    },
    {
      action: '导出报表',
      tellFailure: (error) => {
        setProblem(ownWords(error, '模板导出失败，请稍后重试'))
        return true
      },
    },
  )
  const isExporting = [workbook, printout, filing].some(({ isPending }) => isPending)
  return (
    <div className="grid justify-items-end gap-1">
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <Button type="button" size="sm" variant="outline" disabled={!canExport || isExporting}>
            {isExporting ? <LoadingIndicator label="正在导出" /> : <DownloadSimpleIcon aria-hidden />}
            {isExporting ? '导出中...' : '导出'}
          </Button>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem onSelect={() => workbook.mutate()}>Excel（企业口径）</DropdownMenuItem>
          <DropdownMenuItem onSelect={() => printout.mutate()}>PDF（打印／签章用）</DropdownMenuItem>
          {isFiledForm(sheet.header.report_code) && (
            <DropdownMenuItem onSelect={() => filing.mutate()}>
              <span>
                Excel（税局报送格式）
                <span className="block text-muted-foreground text-xs">会小企 01/02/03 表，按税局官方模板生成</span>
              </span>
            </DropdownMenuItem>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      {problem && (
        <p role="alert" className="text-destructive text-xs">
          导出失败：{problem}
        </p>
      )}
    </div>
  )
}
