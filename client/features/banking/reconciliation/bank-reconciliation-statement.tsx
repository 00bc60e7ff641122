import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { XCircleIcon } from '@phosphor-icons/react/XCircle'
import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { ReconciliationStatement } from '#domain/banking/reconciliation/api.ts'
import { formatAccountAmount } from '../bank-data.ts'
import { ExportButton } from '../export-button.tsx'
import { exportReconciliation } from './export-reconciliation.ts'
import { OutstandingEntriesTables } from './outstanding-entries-tables.tsx'
import { useSaveReconciliation } from './reconciliation-data.ts'
import { ReconciliationTable } from './reconciliation-table.tsx'

interface BankReconciliationStatementProps {
  data: ReconciliationStatement
  bankAccountId: string
  onEdit: () => void
  onClose: () => void
}

/** Whether books and bank agree, and what explains the gap. Stands in a dialog. */
export function BankReconciliationStatement({
  data,
  bankAccountId,
  onEdit,
  onClose,
}: BankReconciliationStatementProps) {
  const [isUnfolded, setUnfolded] = useState(false)
  const saving = useSaveReconciliation()
  const save = () =>
    saving.mutate({
      body: {
        bank_account_id: bankAccountId,
        period_start: data.reconciliationStartDate,
        period_end: data.reconciliationEndDate,
        bank_statement_balance: data.bankStatementBalance,
        book_balance: data.bookBalance,
        adjusted_book_balance: data.adjustedBookBalance,
        adjusted_bank_balance: data.adjustedBankBalance,
      },
    })
  const exportButton = (label: string) => (
    <ExportButton
      label={label}
      name={`银行余额调节表 ${data.bankAccountName}`}
      save={() => exportReconciliation(data)}
    />
  )
  const saveButton = (
    <Button type="button" disabled={!data.isBalanced || saving.isPending} onClick={save}>
      {saving.isPending && <LoadingIndicator label="正在保存" />}
      {saving.isPending ? '保存中...' : '保存调节记录'}
    </Button>
  )
  return (
    <>
      <div className="flex flex-wrap items-start justify-between gap-3 sm:pr-8">
        <DialogHeader className="max-sm:w-full sm:pr-0">
          <DialogTitle>银行余额调节表</DialogTitle>
          <DialogDescription>
            {data.bankAccountName} | 对账期间: {data.reconciliationStartDate} 至 {data.reconciliationEndDate}
          </DialogDescription>
        </DialogHeader>
        <div className="flex flex-wrap gap-2">
          <Button type="button" variant="outline" onClick={onEdit}>
            重新生成
          </Button>
          {exportButton('导出')}
          {saveButton}
        </div>
      </div>
      <Outcome statement={data} />
      <Card className="max-md:[&>[data-mobile-table]]:rounded-none max-md:[&>[data-mobile-table]]:border-0">
        <CardBar title="银行余额调节表" />
        <ReconciliationTable statement={data} />
      </Card>
      <Card>
        <CardBar title="未达账项明细" note="查看所有未达账项的详细列表" className={cn(!isUnfolded && 'border-b-0')}>
          <Button
            type="button"
            size="sm"
            variant="outline"
            aria-expanded={isUnfolded}
            onClick={() => setUnfolded(!isUnfolded)}
          >
            {isUnfolded ? '收起' : '展开详情'}
          </Button>
        </CardBar>
        {isUnfolded && (
          <div className="grid gap-3 p-3">
            <OutstandingEntriesTables outstandingEntries={data.outstandingEntries} currency={data.currency} />
          </div>
        )}
      </Card>
      <DialogFooter>
        <Button type="button" variant="outline" className="sm:mr-auto" onClick={onClose}>
          关闭
        </Button>
        {exportButton('导出调节表')}
        {saveButton}
      </DialogFooter>
    </>
  )
}

function Outcome({ statement: { isBalanced, difference, currency, ignored } }: { statement: ReconciliationStatement }) {
  const OutcomeIcon = isBalanced ? CheckCircleIcon : XCircleIcon
  return (
    <p
      role="status"
      className={cn(
        'flex items-center gap-2 rounded-alert p-alert font-medium',
        isBalanced ? 'bg-success/10 text-success' : 'bg-destructive/10 text-destructive',
      )}
    >
      <OutcomeIcon aria-hidden weight="fill" className="size-5 shrink-0" />
      {isBalanced
        ? '调节成功！调节后余额一致'
        : `调节失败！差额: ${formatAccountAmount(difference.replace('-', ''), currency)}`}
      {ignored && <span className="font-normal">有银行流水已被忽略，见“差异分析”；应当记账的请先恢复。</span>}
    </p>
  )
}
