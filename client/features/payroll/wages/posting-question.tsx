import { useState } from 'react'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { FactLine } from '#client/ui/fact.tsx'
import { Field } from '#client/ui/field.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { lastOfMonth } from '#domain/dates.ts'
import { classifyError, describeFailure } from '#domain/failures.ts'
import { formatAmount } from '#domain/money.ts'
import type { PayrollRecord, WagePayment } from '#domain/payroll/wages/api.ts'
import { usePostPayrollRecords, useWagePayment } from './wages.ts'

interface PostingQuestionProps {
  period: string
  records: readonly PayrollRecord[]
  onDone: () => void
  onClose: () => void
}

/** Asks before wages are booked: the day of payment decides under which month their tax is declared, and how much it is. */
export function PostingQuestion({ period, records, onDone, onClose }: PostingQuestionProps) {
  const [chosen, choose] = useState<string>()
  const drafts = { period, payroll_ids: records.map(({ id }) => id) }
  const payment = useWagePayment({ ...drafts, ...(chosen && { payment_date: chosen }) })
  const posting = usePostPayrollRecords()
  const day = chosen ?? payment.data?.payment_date ?? ''
  const { data, error } = payment
  const fault =
    chosen && !data && error && classifyError(error) === 'VALIDATION' ? describeFailure(error).text : undefined
  const isAnswered = payment.data?.payment_date === day && !payment.isPlaceholderData
  const post = () =>
    posting.mutateAsync({ body: { ...drafts, payment_date: day, income_tax: payment.data?.income_tax } })
  return (
    <ConfirmDialog
      title={`确定过账 ${records.length} 条草稿工资单？`}
      action="过账"
      variant="default"
      isReady={isAnswered}
      onConfirm={() => post().then(onDone)}
      onClose={onClose}
    >
      <div className="grid gap-3 text-left">
        {/* It stays where a day is refused, so that another one can be chosen. */}
        {(data || chosen !== undefined) && (
          <Field label="发放日期" error={fault} hint="个税按发放当月申报；日期可以晚于今天，便于当月结账。">
            <DayInput value={day} onChange={choose} className="text-foreground" />
          </Field>
        )}
        {!fault && (
          <ListState list={payment} what="工资单" loading={<Skeleton className="h-44" />}>
            {(told) => (
              <>
                <dl className="grid gap-1" aria-busy={!isAnswered}>
                  {factsOf(told).map(([name, fact]) => (
                    <FactLine key={name} name={name} className="text-foreground">
                      {fact}
                    </FactLine>
                  ))}
                </dl>
                <p>{bookingOf(period, told)}</p>
                {told.without_opening.length > 0 && (
                  <p className="rounded-card border border-warning/40 bg-warning/6 p-3">
                    {namesIn(told.without_opening)}
                    本年此前已在职，但没有期初累计数，个税将从本次发放起算。此前已在其他系统发过工资的，请先在员工档案中填写“期初累计应纳税所得”和“期初累计已预扣个税”。
                  </p>
                )}
              </>
            )}
          </ListState>
        )}
      </div>
    </ConfirmDialog>
  )
}

const factsOf = ({ gross_salary, income_tax, net_salary, tax_month }: WagePayment) =>
  [
    ['应发合计', formatAmount(gross_salary)],
    ['代扣个税', formatAmount(income_tax)],
    ['实发合计', formatAmount(net_salary)],
    ['个税所属期', tax_month],
  ] as const

const namesIn = (names: readonly string[]): string =>
  names.length > 3 ? `${names.slice(0, 3).join('、')}等 ${names.length} 人` : names.join('、')

const short = (day: string): string => momentText(day, 'writtenDayOfYear')

function bookingOf(period: string, { cost, payment_date }: WagePayment): string {
  const day = short(payment_date)
  switch (cost) {
    case 'with payment':
      return '将生成一张工资发放凭证并记入个税申报。'
    case 'in its month':
      return `将生成两张凭证：${short(lastOfMonth(`${period}-01`))}计提工资，${day}发放工资，并记入个税申报。`
    case 'month closed':
      return `${period} 已结账，工资成本与发放一起记在${day}，并记入个税申报。`
    case 'in former books':
      return `${period} 的工资已在建账前计提，只生成${day}的发放凭证，并记入个税申报。`
  }
}
