import { type FormEvent, useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { useToday } from '#client/core/today.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { DateRangePresetSelect } from '#client/ui/date-range-preset-select.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import {
  parseStatementBalance,
  validateReconciliationInput,
} from '#domain/banking/reconciliation/reconciliation-input.ts'
import { ownWords } from '#domain/failures.ts'
import { toDecimal } from '#domain/money.ts'
import { formatAccountAmount, onlyAccountIn, useBankAccounts } from '../bank-data.ts'
import { BankReconciliationStatement } from './bank-reconciliation-statement.tsx'
import { type ReconciliationWish, useReconciliationStatement } from './reconciliation-data.ts'

/** The heads of its tables stay at the very edge of the dialog, not below its margin. */
const statementLook = 'max-w-4xl md:[&_thead]:-top-overlay'

/** Asks what the bank's statement says, and shows whether the books agree. */
export function CreateReconciliationDialog({ onClose }: { onClose: () => void }) {
  const [wish, setWish] = useState<ReconciliationWish | null>(null)
  const statement = useReconciliationStatement(wish)
  const isShown = wish !== null && statement.data !== undefined
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent className={isShown ? statementLook : 'sm:max-w-xl'}>
        {isShown ? (
          <BankReconciliationStatement
            data={statement.data}
            bankAccountId={wish.bankAccountId}
            onEdit={() => setWish(null)}
            onClose={onClose}
          />
        ) : (
          <WishForm
            isAsking={statement.isFetching}
            failure={wish && statement.error}
            // After a failure the same question is asked once more.
            onWish={(next) => (wish ? void statement.refetch() : setWish(next))}
            onEdit={() => setWish(null)}
            onClose={onClose}
          />
        )}
      </DialogContent>
    </Dialog>
  )
}

interface WishFormProps {
  isAsking: boolean
  failure: Error | null
  onWish: (wish: ReconciliationWish) => void
  /** What was asked before is void, so that nothing is asked again by itself. */
  onEdit: () => void
  onClose: () => void
}

const empty = { bankAccountId: '', startDate: '', endDate: '', balance: '' }

function WishForm({ isAsking, failure, onWish, onEdit, onClose }: WishFormProps) {
  const [form, setForm] = useState(empty)
  const [balanceProblem, setBalanceProblem] = useState('')
  const accounts = useBankAccounts()
  const { canReconcile } = usePermissions()
  const bookCurrency = useBookCurrency()
  const today = useToday()
  const bankAccountId = form.bankAccountId || onlyAccountIn(accounts.data)
  const account = accounts.data?.find(({ id }) => id === bankAccountId)
  const { startDate, endDate } = form
  const change = (changes: Partial<typeof empty>) => {
    setForm({ ...form, ...changes })
    if (changes.balance !== undefined) setBalanceProblem('')
    onEdit()
  }
  const balance = parseStatementBalance(form.balance)
  const isReady = account && startDate && endDate && balance !== undefined && canReconcile && !isAsking

  const generate = (event: FormEvent) => {
    event.preventDefault()
    const [problem] = validateReconciliationInput({
      bankAccountId,
      periodStart: startDate,
      periodEnd: endDate,
      bankStatementBalance: form.balance,
    })
    if (problem) {
      showWarning(problem.message)
      if (problem.code.startsWith('BALANCE')) setBalanceProblem(problem.message)
    } else if (isReady) {
      onWish({ bankAccountId: account.id, startDate, endDate, bankStatementBalance: toDecimal(balance) })
    }
  }

  return (
    <form onSubmit={generate} className="contents">
      <DialogHeader>
        <DialogTitle>创建银行余额调节表</DialogTitle>
        <DialogDescription>选择银行账户和对账期间，输入银行对账单余额，生成调节表</DialogDescription>
      </DialogHeader>
      <Field label="银行账户" hint={accounts.data?.length === 0 && '还没有银行账户，请先在“银行账户”中添加。'}>
        <Choice
          value={bankAccountId}
          options={(accounts.data ?? []).map(({ id, account_name, bank_name, account_number }) => ({
            value: id,
            label: `${account_name} - ${bank_name} (${account_number})`,
          }))}
          placeholder="选择银行账户"
          disabled={!accounts.data || isAsking}
          onChange={(id) => change({ bankAccountId: id })}
        />
      </Field>
      <div className="grid grid-cols-2 gap-3">
        <Field label="开始日期">
          <DayInput value={startDate} disabled={isAsking} onChange={(day) => change({ startDate: day })} />
        </Field>
        <Field label="结束日期">
          <DayInput value={endDate} disabled={isAsking} onChange={(day) => change({ endDate: day })} />
        </Field>
      </div>
      <div>
        <DateRangePresetSelect startDate={startDate} endDate={endDate} today={today} onChange={change} />
      </div>
      <Field
        label={`银行对账单余额（${account?.currency || bookCurrency}）`}
        error={balanceProblem}
        hint="从银行对账单或网银查询实际余额"
      >
        <AmountInput
          value={form.balance}
          disabled={isAsking}
          placeholder="请输入银行对账单余额"
          onChange={(text) => change({ balance: text })}
        />
      </Field>
      {account && <BookBalance account={account} currency={account.currency || bookCurrency} />}
      {failure && !isAsking && (
        <Alert variant="destructive" className="border">
          <AlertDescription>生成调节表失败：{ownWords(failure, '未知错误')}</AlertDescription>
        </Alert>
      )}
      <DialogFooter>
        <Button type="button" variant="outline" onClick={onClose}>
          取消
        </Button>
        <Button type="submit" disabled={!isReady}>
          {isAsking && <LoadingIndicator label="正在生成" />}
          生成调节表
        </Button>
      </DialogFooter>
    </form>
  )
}

const BookBalance = ({ account, currency }: { account: BankAccount; currency: string }) => (
  <div className="flex flex-wrap items-baseline justify-between gap-x-3 gap-y-1 rounded-card bg-muted/50 px-3 py-2 text-sm">
    <span className="text-muted-foreground">企业账面余额</span>
    <span className="font-semibold tabular-nums">{formatAccountAmount(account.book_balance, currency)}</span>
    <span className="w-full text-muted-foreground text-xs">
      最后同步: {momentText(account.last_sync_at, 'time', '未同步')}
    </span>
  </div>
)
