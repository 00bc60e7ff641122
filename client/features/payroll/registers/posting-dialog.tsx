import { useState } from 'react'
import { ApiError } from '#client/core/request/api-error.ts'
import { useToday } from '#client/core/today.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { FactLine } from '#client/ui/fact.tsx'
import { Field } from '#client/ui/field.tsx'
import { formatAmount } from '#domain/money.ts'
import type { IncomeEntry } from '#domain/payroll/registers/api.ts'
import type { EntryLine, IncomeRegister } from '#domain/payroll/registers/register.ts'
import { usePostIncome } from './entries.ts'
import { lineIn, payeeOf, shownTax } from './texts.ts'

interface PostingDialogProps {
  register: IncomeRegister
  entry: IncomeEntry
  onClose: () => void
}

/** Asks before an entry gets its voucher and can't be changed any more. */
export function PostingDialog({ register, entry: listed, onClose }: PostingDialogProps) {
  const today = useToday()
  const posting = usePostIncome(register)
  const [figures, setFigures] = useState<Partial<IncomeEntry>>()
  const entry = { ...listed, ...figures } as IncomeEntry
  const [chosen, setDay] = useState<string>()
  const { posting: shown, texts } = register
  const day = chosen ?? today
  const lines = (told: readonly EntryLine[]) =>
    told.map(([label, name]) => (
      <FactLine key={label} name={label} className="text-foreground">
        {lineIn(register, name, entry)}
      </FactLine>
    ))
  /** The day and what was booked meanwhile can change the tax; then the question is asked anew, with the right figures. */
  const post = async () => {
    const body = { ...shownTax(register, entry), ...(shown?.asksForDay && { payment_date: day }) }
    try {
      return await posting.mutateAsync({ params: { id: entry.id }, body })
    } catch (error) {
      if (error instanceof ApiError && error.code === 'INCOME_TAX_CHANGED')
        setFigures(error.data?.figures as Partial<IncomeEntry>)
      throw error
    }
  }
  return (
    <ConfirmDialog
      title={shown?.title ?? '确认过账'}
      action="确认过账"
      busy="过账中..."
      variant="default"
      isReady={!shown?.asksForDay || day !== ''}
      onConfirm={post}
      onClose={onClose}
    >
      {shown ? (
        <div className="grid gap-3 text-left">
          <dl className="grid gap-1">{lines(shown.facts)}</dl>
          {shown.asksForDay && (
            <Field label="发放日期" hint="个税按发放当月申报；合并计税的年终奖按发放月份重新计算个税。">
              <DayInput value={day} onChange={setDay} className="text-foreground" />
            </Field>
          )}
          <div className="grid gap-1 rounded-card bg-muted p-3">
            <p>过账后将生成会计凭证：</p>
            <dl className="grid gap-1">{lines(shown.voucher)}</dl>
          </div>
        </div>
      ) : (
        <>
          确认过账 {payeeOf(register, entry)} 的{texts.entry}记录？
          {/* Contributions to a pension are nobody's income. */}
          {register.kind !== 'pension_deduction' && (
            <>
              代扣个税 <strong className="text-foreground">{formatAmount(shownTax(register, entry).income_tax)}</strong>
              。
            </>
          )}
          过账后将无法修改或删除。
        </>
      )}
    </ConfirmDialog>
  )
}
