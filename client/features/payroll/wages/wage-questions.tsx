import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { FactLine } from '#client/ui/fact.tsx'
import { Field } from '#client/ui/field.tsx'
import { lastOfMonth } from '#domain/dates.ts'
import { formatAmount, sumOf, toCents } from '#domain/money.ts'
import { type PayrollRecord, payrollRecordsApi } from '#domain/payroll/wages/api.ts'
import {
  useDeletePayrollRecord,
  useDeletePayrollRecords,
  usePostPayrollRecords,
  useVoidPayrollRecord,
} from './wages.ts'

/** What is to be done with which drafts, once it has been confirmed. */
export interface Question {
  action: 'post' | 'void' | 'remove' | 'removeAll'
  records: readonly PayrollRecord[]
}

const totals = [
  ['应发合计', 'gross_salary'],
  ['代扣个税', 'income_tax'],
  ['实发合计', 'net_salary'],
] as const

const totalsOf = (records: readonly PayrollRecord[]) =>
  totals.map(([label, field]) => [label, formatAmount(sumOf(records.map((record) => toCents(record[field]))))] as const)

interface DraftButtonsProps {
  period: string
  selected: readonly PayrollRecord[]
  ask: (question: Question) => void
}

/** The sums of the ticked drafts, and what can be done with them. */
export function DraftButtons({ period, selected, ask }: DraftButtonsProps) {
  const { may } = usePermissions()
  return (
    <>
      <dl className="flex flex-wrap items-center gap-x-3 tabular-nums md:mr-1">
        {totalsOf(selected).map(([label, total]) => (
          <div key={label} className="flex gap-1.5">
            <dt className="text-muted-foreground">{label}</dt>
            <dd className="font-semibold">{total}</dd>
          </div>
        ))}
      </dl>
      <Button type="button" size="sm" variant="outline" onClick={() => ask({ action: 'removeAll', records: selected })}>
        删除草稿 ({selected.length})
      </Button>
      {may(payrollRecordsApi.post) && (
        <Button
          type="button"
          size="sm"
          variant="outline"
          disabled={!period}
          onClick={() => ask({ action: 'post', records: selected })}
        >
          过账草稿 ({selected.length})
        </Button>
      )}
    </>
  )
}

interface WageQuestionProps {
  period: string
  question: Question
  onDone: () => void
  onClose: () => void
}

export function WageQuestion({ period, question: { action, records }, onDone, onClose }: WageQuestionProps) {
  const today = useToday()
  const [chosen, setDay] = useState<string>()
  const isOver = period !== '' && lastOfMonth(`${period}-01`) < today
  const day = chosen ?? (isOver ? lastOfMonth(`${period}-01`) : today)
  const posting = usePostPayrollRecords()
  const voiding = useVoidPayrollRecord()
  const removal = useDeletePayrollRecord()
  const removingAll = useDeletePayrollRecords()
  const [{ id = '', employee_name: name = '' } = {}] = records
  const count = records.length
  const questions = {
    post: {
      title: `确定过账 ${count} 条草稿工资单？`,
      text: (
        <div className="grid gap-3 text-left">
          <p>将生成一张工资发放凭证并记入个税申报。</p>
          <dl className="grid gap-1">
            {totalsOf(records).map(([label, total]) => (
              <FactLine key={label} name={label} className="text-foreground">
                {total}
              </FactLine>
            ))}
          </dl>
          <Field label="发放日期" hint="凭证记在这一天；个税仍按工资所属月份申报。">
            <DayInput value={day} onChange={setDay} className="text-foreground" />
          </Field>
        </div>
      ),
      word: '过账',
      run: () =>
        posting.mutateAsync({
          body: { period, payroll_ids: records.map((record) => record.id), payment_date: day },
        }),
    },
    void: {
      title: '确定作废该工资单？',
      text: `作废后，${name}本月不再出现在录入行中，只有导入 CSV 才能重新录入本月工资。如果只是填错了，请改为删除。`,
      word: '作废',
      run: () => voiding.mutateAsync({ params: { id } }),
    },
    remove: {
      title: '确定删除该工资单？',
      text: `删除后可以重新录入${name}本月的工资。`,
      word: '删除',
      run: () => removal.mutateAsync({ params: { id } }),
    },
    removeAll: {
      title: `确定删除 ${count} 条草稿工资单？`,
      text: '删除后可以重新录入这些员工本月的工资。',
      word: '删除',
      run: () => removingAll.mutateAsync(records),
    },
  }
  const { title, text, word, run } = questions[action]
  return (
    <ConfirmDialog
      title={title}
      action={word}
      variant={action === 'post' ? 'default' : 'destructive'}
      isReady={action !== 'post' || day !== ''}
      onConfirm={() => run().then(onDone)}
      onClose={onClose}
    >
      {text}
    </ConfirmDialog>
  )
}
