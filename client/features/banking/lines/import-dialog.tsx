import { FileArrowUpIcon } from '@phosphor-icons/react/FileArrowUp'
import { useState } from 'react'
import { bankFamilies } from '#client/core/books.ts'
import { reportError, showSuccess, showWarning } from '#client/core/errors/report.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { notPossible } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { NativeSelect } from '#client/ui/native-select.tsx'
import { Progress } from '#client/ui/progress.tsx'
import { useFileDrop } from '#client/ui/use-file-drop.ts'
import { type BankStatementImport, bankTransactionsApi } from '#domain/banking/lines/api.ts'
import { bankStatementTemplate } from '#domain/banking/lines/bank-statement-template.ts'
import { ownWords } from '#domain/failures.ts'
import { formatBankAmount, onlyAccountIn, useBankAccounts } from '../bank-data.ts'
import { useRisingPercent } from '../use-rising-percent.ts'
import { ImportFailure, ImportOutcome } from './import-outcome.tsx'

interface ImportDialogProps {
  /** Where the import was asked for from an account. */
  accountId?: string | undefined
  onClose: () => void
}

const kinds = ['text/csv', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet']
const isTable = ({ type, name }: File): boolean => kinds.includes(type) || /\.(csv|xlsx)$/i.test(name)

/** Brings the lines of a bank's statement into one account. The service reads the file. */
export function ImportDialog({ accountId: given, onClose }: ImportDialogProps) {
  const accounts = useBankAccounts().data
  const [chosen, setChosen] = useState(given)
  const accountId = chosen ?? onlyAccountIn(accounts)
  const [file, setFile] = useState<File | null>(null)
  const [outcome, setOutcome] = useState<BankStatementImport | null>(null)
  const [failure, setFailure] = useState('')
  const importing = useImport()
  const account = accounts?.find(({ id }) => id === accountId)
  const isBusy = importing.isPending

  const choose = (picked: File | undefined) => {
    if (!picked || isBusy) return
    if (!isTable(picked)) return showWarning('只支持 CSV 或 XLSX 文件')
    setFile(picked)
    setOutcome(null)
    setFailure('')
  }
  const run = async () => {
    if (!file || !account) return showWarning('请选择文件和银行账户')
    setFailure('')
    try {
      setOutcome(await importing.mutateAsync({ file, accountId }))
    } catch (error) {
      setFailure(ownWords(error, '未知错误'))
    }
  }

  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="sm:max-w-xl">
        <DialogHeader>
          <DialogTitle>导入银行流水</DialogTitle>
          <DialogDescription>上传 CSV 或 XLSX 文件，批量导入银行流水数据</DialogDescription>
        </DialogHeader>
        <Field label="选择银行账户" hint={accounts?.length === 0 && '还没有银行账户，请先在“银行账户”中添加。'}>
          <NativeSelect value={accountId} disabled={isBusy} onChange={({ target }) => setChosen(target.value)}>
            <option value="">请选择银行账户</option>
            {accounts?.map(({ id, account_name, bank_name }) => (
              <option key={id} value={id}>
                {account_name} - {bank_name}
              </option>
            ))}
          </NativeSelect>
        </Field>
        <DropZone file={file} isBusy={isBusy} onFile={choose} />
        <TemplateRow />
        {isBusy && <ImportProgress />}
        {outcome && <ImportOutcome outcome={outcome} />}
        {failure && <ImportFailure reason={failure} />}
        {account && (
          <p className="flex items-baseline justify-between gap-3 text-sm">
            <span className="text-muted-foreground">当前账户余额</span>
            <span className="font-semibold tabular-nums">
              {formatBankAmount(account.current_balance, account.currency)}
            </span>
          </p>
        )}
        <DialogFooter>
          <Button type="button" variant="outline" disabled={isBusy} onClick={onClose}>
            {outcome ? '关闭' : '取消'}
          </Button>
          {!outcome && (
            <Button type="button" disabled={!file || !account || isBusy} onClick={() => void run()}>
              {isBusy && <LoadingIndicator label="正在导入" />}
              {isBusy ? '导入中...' : '开始导入'}
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

interface Asked {
  file: File
  accountId: string
}

/** Goes on when the dialog is closed meanwhile, and then only tells its end. */
const useImport = () =>
  useWork(
    ({ file, accountId }: Asked) => {
      const body = new FormData()
      body.set('bank_account_id', accountId)
      body.set('file', file)
      return call(bankTransactionsApi.import, { body, retry: false, timeoutMs: 180_000 })
    },
    {
      action: '导入银行流水',
      refreshes: bankFamilies,
      onDone: ({ imported, errors }) => {
        if (imported > 0) showSuccess(`成功导入 ${imported} 条银行流水`)
        if (errors.length > 0) reportError(notPossible(`${errors.length} 条记录导入失败`))
      },
    },
  )

interface DropZoneProps {
  file: File | null
  isBusy: boolean
  onFile: (file: File | undefined) => void
}

function DropZone({ file, isBusy, onFile }: DropZoneProps) {
  const { isOver, dropHandlers } = useFileDrop(([dropped]) => onFile(dropped))
  return (
    <FileButton
      label="选择银行流水文件"
      accept=".csv,.xlsx"
      disabled={isBusy}
      onFile={onFile}
      className={cn(
        'h-auto w-full flex-col gap-1 whitespace-normal border-dashed py-6 font-normal',
        isOver && 'border-primary bg-primary/6',
      )}
      {...dropHandlers}
    >
      <FileArrowUpIcon aria-hidden className="size-6 text-muted-foreground" />
      <span className="max-w-full break-all">{file ? file.name : '拖拽文件到此处，或点击选择文件'}</span>
      <span className="text-muted-foreground text-xs tabular-nums">
        {file ? `${(file.size / 1024).toFixed(2)} KB` : '支持 CSV、XLSX 格式'}
      </span>
    </FileButton>
  )
}

function TemplateRow() {
  const download = () => {
    downloadBlob(new Blob([bankStatementTemplate], { type: 'text/csv;charset=utf-8;' }), '银行流水导入模板.csv')
    showSuccess('模板下载成功')
  }
  return (
    <div className="flex items-center justify-between gap-3 rounded-card bg-muted/40 px-3 py-2 text-sm">
      <p>
        没有模板？<span className="text-muted-foreground">下载 CSV 导入模板</span>
      </p>
      <Button type="button" size="sm" variant="outline" onClick={download}>
        下载模板
      </Button>
    </div>
  )
}

function ImportProgress() {
  const percent = useRisingPercent(200)
  return (
    <div className="grid gap-1.5 text-sm">
      <div className="flex justify-between gap-3">
        <span>正在导入...</span>
        <span className="tabular-nums">{percent}%</span>
      </div>
      <Progress size="sm" value={percent} aria-label="导入进度" />
    </div>
  )
}
