import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { useState } from 'react'
import { downloadQuotedCsv } from '#client/core/files/csv.ts'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { incomeTemplate } from '#domain/payroll/registers/file.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import { useImportIncome } from './entries.ts'

/** Takes a whole file of entries, or nothing of it. */
export function ImportDialog({ register, onClose }: { register: IncomeRegister; onClose: () => void }) {
  const [file, setFile] = useState<File>()
  const importing = useImportIncome(register)
  const { isPending } = importing
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && !isPending && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{register.texts.importTitle}</DialogTitle>
          <DialogDescription>请选择要导入的CSV文件。第一行应为表头，编码为UTF-8。</DialogDescription>
        </DialogHeader>
        <div className="flex flex-wrap items-center gap-2 text-sm">
          <FileButton label="选择 CSV 文件" accept=".csv,text/csv,.xlsx" disabled={isPending} onFile={setFile}>
            {file ? '重新选择' : '选择文件'}
          </FileButton>
          <span className="min-w-0 flex-1 truncate text-muted-foreground">{file?.name ?? '尚未选择文件'}</span>
          <Button
            type="button"
            variant="ghost"
            onClick={() => downloadQuotedCsv(incomeTemplate(register), `${register.file?.name}导入模板.csv`)}
          >
            <DownloadSimpleIcon aria-hidden />
            下载模板
          </Button>
        </div>
        <DialogFooter>
          <Button type="button" variant="outline" disabled={isPending} onClick={onClose}>
            取消
          </Button>
          <Button
            type="button"
            disabled={isPending || !file}
            onClick={() => file && importing.mutate(file, { onSuccess: onClose })}
          >
            {isPending ? '导入中...' : '开始导入'}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
