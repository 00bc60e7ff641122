import { useToday } from '#client/core/today.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { DayField } from '#client/ui/form-fields.tsx'
import { formatAmount, toCents, toDecimal } from '#domain/money.ts'
import type { IitFiling } from '#domain/payroll/filings/api.ts'
import { PayTax } from '#domain/payroll/filings/inputs.ts'
import { usePayIitFiling } from './iit-filings.ts'

const Payment = PayTax.pick({ payment_date: true })

export function PayTaxDialog({ filing, onClose }: { filing: IitFiling; onClose: () => void }) {
  const today = useToday()
  const paying = usePayIitFiling()
  const { id, period, unpaid_tax: unpaid, set_off_tax: setOff = '0' } = filing
  const amount = toDecimal(toCents(unpaid) - toCents(setOff))
  const isSettled = toCents(amount) === 0n
  return (
    <FormDialog
      title={`缴纳 ${period} 代扣个税`}
      schema={Payment}
      start={{ payment_date: today }}
      action={isSettled ? '确认抵减' : '确认缴款并生成凭证'}
      save={({ payment_date }) => paying.mutateAsync({ params: { id }, body: { payment_date, amount } })}
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <div className="col-span-full grid gap-1 rounded-card bg-muted p-3 text-sm">
            <p className="font-semibold tabular-nums">应缴金额：{formatAmount(amount)}</p>
            {toCents(setOff) > 0n && (
              <p className="text-muted-foreground text-xs tabular-nums">
                待缴 {formatAmount(unpaid)}，抵减其他月份多缴的 {formatAmount(setOff)}
              </p>
            )}
            {isSettled ? (
              <p className="text-muted-foreground text-xs">无需付款，不生成凭证</p>
            ) : (
              <>
                <p className="text-muted-foreground text-xs">系统将生成凭证：借 应交税费—代扣个税 / 贷 银行存款</p>
                <p className="text-muted-foreground text-xs">
                  已按银行流水登记过这笔缴款时，只关联已有凭证，不重复记账
                </p>
              </>
            )}
          </div>
          {!isSettled && <DayField control={control} name="payment_date" label="缴款日期" isRequired />}
        </>
      )}
    </FormDialog>
  )
}
