import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { formatAmount, sumOf, toCents } from '#domain/money.ts'
import { type PayrollRecord, payrollRecordsApi } from '#domain/payroll/wages/api.ts'
import { PostingQuestion } from './posting-question.tsx'
import { useDeletePayrollRecord, useDeletePayrollRecords, useVoidPayrollRecord } from './wages.ts'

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
  const voiding = useVoidPayrollRecord()
  const removal = useDeletePayrollRecord()
  const removingAll = useDeletePayrollRecords()
  if (action === 'post') return <PostingQuestion {...{ period, records, onDone, onClose }} />
  const [{ id = '', employee_name: name = '' } = {}] = records
  const questions = {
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
      title: `确定删除 ${records.length} 条草稿工资单？`,
      text: '删除后可以重新录入这些员工本月的工资。',
      word: '删除',
      run: () => removingAll.mutateAsync(records),
    },
  }
  const { title, text, word, run } = questions[action]
  return (
    <ConfirmDialog title={title} action={word} onConfirm={() => run().then(onDone)} onClose={onClose}>
      {text}
    </ConfirmDialog>
  )
}
