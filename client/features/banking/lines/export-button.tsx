import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { logManualAudit } from '#client/core/log-manual-audit.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import type { BankLineTexts } from './bank-line-texts.ts'
import { exportLines } from './export-lines.ts'

interface ExportButtonProps {
  lines: readonly BankTransaction[]
  scope: string
  texts: BankLineTexts
}

export function ExportButton({ lines, scope, texts }: ExportButtonProps) {
  const { canExport } = usePermissions()
  const { mutate, isPending } = useWork(() => exportLines(lines, scope, texts), {
    action: '导出',
    done: '导出成功',
    onDone: () =>
      void logManualAudit({ action: 'export', entity_type: 'report', entity_description: `待匹配流水 ${scope}` }),
  })
  return (
    <Button
      type="button"
      size="sm"
      variant="outline"
      disabled={!canExport || isPending || lines.length === 0}
      onClick={() => mutate()}
    >
      {isPending ? <LoadingIndicator label="正在导出" /> : <DownloadSimpleIcon aria-hidden />}
      导出
    </Button>
  )
}
