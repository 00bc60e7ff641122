/*
 * Uploads a ZIP of invoices and shows what became of them. The dialog moves through its states by
 * what it holds: a chosen `file` enables the start, the pending write shows `ImportProgress`, and
 * a `result` replaces the whole choice with `ImportResult`. If the dialog is gone when the answer
 * comes, `tellOfEnd` gives the counts in a toast instead.
 */
import { FileZipIcon } from '@phosphor-icons/react/FileZip'
import { InfoIcon } from '@phosphor-icons/react/Info'
import { useEffect, useRef, useState } from 'react'
import { invoiceFamilies } from '#client/core/books.ts'
import { refresh } from '#client/core/cache/client.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Progress } from '#client/ui/progress.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { businessVatInvoicesApi, type VatInvoiceImportResult } from '#domain/banking/invoices/api.ts'
import { useRisingPercent } from '../use-rising-percent.ts'
import { ImportResult } from './import-result.tsx'

const notes = [
  'ZIP 压缩包内包含发票 XML 文件（电子发票标准格式）',
  '系统将自动识别发票类型（专用/普通/电子）',
  '根据企业税号自动判断销项/进项',
  '重复发票将自动跳过',
]

/**
 * Counts 1024 × 1024 bytes to the megabyte, so a file of 1,572,864 bytes reads 1.50.
 */
const megabytes = ({ size }: File): string => (size / 1024 / 1024).toFixed(2)

/**
 * Success needs at least one stored invoice and no failure. Five stored and two duplicates count
 * as success; three duplicates with nothing stored are a warning.
 */
function tellOfEnd({ success, duplicates, failed }: VatInvoiceImportResult): void {
  toast('发票导入完成', {
    variant: success.length > 0 && failed.length === 0 ? 'success' : 'warning',
    description: `成功导入 ${success.length} 张，重复跳过 ${duplicates.length} 张，导入失败 ${failed.length} 个`,
  })
}

/** Whether somebody still sees this, for answers that come after it was closed. */
function useIsShown() {
  // A ref and not state: the callback must read the value of the moment the answer comes, and a
  // change needs no new render.
  const isShown = useRef(false)
  useEffect(() => {
    // Set here and not just as the first value, because React's strict mode runs the cleanup and
    // the effect once more in development; without this line it would stay false.
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  return isShown
}

/** Render it while it is open: it begins afresh each time. The import goes on when it is closed. */
export function VatInvoiceImportDialog({ onClose }: { onClose: () => void }) {
  const [file, setFile] = useState<File | null>(null)
  const [result, setResult] = useState<VatInvoiceImportResult | null>(null)
  const isShown = useIsShown()
  const importing = useWrite(businessVatInvoicesApi.batchImport, {
    action: '导入发票',
    refreshes: invoiceFamilies,
    onDone: (answer) => {
      // State set after closing would show nowhere, and the user would never learn the outcome.
      if (isShown.current) setResult(answer)
      else tellOfEnd(answer)
    },
  })
  const { isPending } = importing

  const choose = (chosen: File) => {
    // The picker's `accept` is only a hint to the browser, so the name is checked again, in any
    // case of letters. A refused file leaves the earlier choice in place.
    if (chosen.name.toLowerCase().endsWith('.zip')) setFile(chosen)
    else toast('文件格式错误', { variant: 'error', description: '仅支持 ZIP 格式文件' })
  }
  // Allows the service three minutes. Nobody awaits this promise, so the catch also takes up the
  // rejection.
  const start = () => {
    // The button is disabled without a file; this narrows the type for `body.set`.
    if (!file) return
    const body = new FormData()
    body.set('file', file)
    // After a lost answer the service may have stored invoices all the same.
    importing.mutateAsync({ body, timeoutMs: 180_000 }).catch(() => refresh(invoiceFamilies))
  }
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent className="sm:max-w-2xl">
        <DialogHeader>
          <DialogTitle>批量导入发票</DialogTitle>
          <DialogDescription>上传包含发票 XML 文件的 ZIP 压缩包，系统将自动解析并录入发票信息</DialogDescription>
        </DialogHeader>
        {result ? (
          <ImportResult result={result} onClose={onClose} />
        ) : (
          <>
            <div className="grid gap-1.5">
              <div className="flex flex-wrap items-center gap-2">
                <FileButton label="选择 ZIP 压缩包" accept=".zip" disabled={isPending} onFile={choose}>
                  <FileZipIcon aria-hidden />
                  {file ? '重新选择' : '选择 ZIP 文件'}
                </FileButton>
                <Button type="button" disabled={!file || isPending} onClick={start}>
                  {isPending && <LoadingIndicator label="正在导入" />}
                  {isPending ? '导入中...' : '开始导入'}
                </Button>
              </div>
              {file && (
                <p className="break-all text-muted-foreground text-sm">
                  已选择: {file.name} ({megabytes(file)} MB)
                </p>
              )}
            </div>
            {isPending && <ImportProgress />}
            <Alert role="note">
              <InfoIcon aria-hidden />
              <AlertTitle>支持格式说明：</AlertTitle>
              <AlertDescription>
                <ul className="list-disc pl-4 text-muted-foreground">
                  {notes.map((note) => (
                    <li key={note}>{note}</li>
                  ))}
                </ul>
              </AlertDescription>
            </Alert>
          </>
        )}
      </DialogContent>
    </Dialog>
  )
}

/**
 * Mounted only while the import is pending, so each run begins with a new percentage. The hook is
 * given nothing about the import, so the figure is no measure of the invoices already read.
 */
function ImportProgress() {
  const percent = useRisingPercent(500)
  return (
    <div className="grid gap-1.5">
      <Progress size="md" value={percent} />
      <p className="text-muted-foreground text-sm tabular-nums">正在解析发票... {percent}%</p>
    </div>
  )
}
