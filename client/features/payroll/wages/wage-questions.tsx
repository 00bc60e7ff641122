import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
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
        {totals.map(([label, field]) => (
          <div key={field} className="flex gap-1.5">
            <dt className="text-muted-foreground">{label}</dt>
            <dd className="font-semibold">{formatAmount(sumOf(selected.map((record) => toCents(record[field]))))}</dd>
          </div>
        ))}
      </dl>
      <Button
        type="button"
        size="sm"
        variant="destructive"
        onClick={() => ask({ action: 'removeAll', records: selected })}
      >
        删除草稿 ({selected.length})
      </Button>
      {may(payrollRecordsApi.post) && (
        <Button type="button" size="sm" disabled={!period} onClick={() => ask({ action: 'post', records: selected })}>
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
  const posting = usePostPayrollRecords()
  const voiding = useVoidPayrollRecord()
  const removal = useDeletePayrollRecord()
  const removingAll = useDeletePayrollRecords()
  const [{ id = '', employee_name: name = '' } = {}] = records
  const count = records.length
  const questions = {
    post: {
      title: `确定过账 ${count} 条草稿工资单？`,
      text: '将生成一张工资发放凭证并记入个税申报。',
      word: '过账',
      run: () => posting.mutateAsync({ body: { period, payroll_ids: records.map((record) => record.id) } }),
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
      onConfirm={() => run().then(onDone)}
      onClose={onClose}
    >
      {text}
    </ConfirmDialog>
  )
}
