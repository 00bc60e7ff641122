/*
 * Runs the caller's `save` on a click and then notes the export in the audit log. A missing
 * permission, a run still under way and an empty list each disable the button, so a second click
 * cannot start the same export twice.
 */
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { logManualAudit } from '#client/core/log-manual-audit.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button, type ButtonProps } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'

interface ExportButtonProps extends Pick<ButtonProps, 'size'> {
  label: string
  /** Of what is exported, in the company's log. */
  name: string
  save: () => Promise<void>
  isEmpty?: boolean
}

export function ExportButton({ label, name, save, isEmpty = false, size }: ExportButtonProps) {
  const { canExport } = usePermissions()
  const { mutate, isPending } = useWork(save, {
    action: '导出',
    done: '导出成功',
    // The `void` leaves the log's promise unawaited, so nothing here waits for the entry.
    onDone: () => void logManualAudit({ action: 'export', entity_type: 'report', entity_description: name }),
  })
  return (
    <Button
      type="button"
      size={size}
      variant="outline"
      disabled={!canExport || isPending || isEmpty}
      onClick={() => mutate()}
    >
      {isPending ? <LoadingIndicator label="正在导出" /> : <DownloadSimpleIcon aria-hidden />}
      {label}
    </Button>
  )
}
